#include "books/text_processing.h"

#include "base/events.h"
#include "base/screen.h"
#include "books/book_exp.h"
#include "books/book_on_read.h"
#include "books/simple_open_cc.h"
#include "script/js_engine.h"
#include "settings/prefs_read_control.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/dbm.h"
#include "store/replace_rule_dbm.h"

#include <QElapsedTimer>
#include <QSet>

#include <set>

namespace reader {

using namespace std::chrono_literals;

namespace {

const QString kScriptMark = QStringLiteral("@js:");

// None when the text would become longer than it may.
std::optional<QString> replaced(QString text, const QString& part, const QString& replacement, qsizetype longest)
{
    const qsizetype growth = replacement.size() - part.size();
    if (growth > 0 && text.size() + text.count(part) * growth > longest)
        return std::nullopt;
    return text.replace(part, replacement);
}

// "$12" before "$1". A group that took no part stays as it is written.
std::optional<QString> withGroups(const QString& replacement, const Regex::Match& match, qsizetype longest)
{
    std::optional<QString> result = replacement;
    for (int group = match.groupCount(); group >= 0 && result && result->contains(u'$'); --group) {
        if (match.hasGroup(group))
            result = replaced(*result, '$' + QString::number(group), match.text(group), longest);
    }
    return result;
}

QString resultOf(const QString& script, const QString& matched, std::chrono::milliseconds time)
{
    return textOf(JsEngine::shared().eval(script, {{QStringLiteral("result"), Json(matched)}}, time)).value_or(script);
}

// Lists from elsewhere may leave it at 0, or name years.
qint64 timeOf(const ReplaceRule& rule)
{
    constexpr qint64 kLongest = 60'000;
    return rule.timeoutMillisecond > 0 ? std::min(rule.timeoutMillisecond, kLongest) : ReplaceRule().timeoutMillisecond;
}

std::optional<QString> replaceMatches(const ReplaceRule& rule, const QString& text, qsizetype longest)
{
    const qint64 limit = timeOf(rule);
    QElapsedTimer timer;
    timer.start();
    const auto timeLeft = [&] { return std::chrono::milliseconds(limit - timer.elapsed()); };
    const Regex pattern(rule.pattern, rule.pattern.endsWith(u'$') ? Regex::Multiline : Regex::NoFlag);
    const bool isScript = rule.replacement.startsWith(kScriptMark);
    bool limitReached = false;
    // More matches would fill the memory, and so would many groups in each.
    const qsizetype mostMatches = std::min<qsizetype>(1'000'000, 4'000'000 / (1 + rule.pattern.count(u'(')));
    const auto matches = pattern.matchAll(text, &limitReached, mostMatches);
    QString result = text;
    // Replaces from the last match on, which scripts that count can tell.
    for (auto match = matches.rbegin(); match != matches.rend() && !limitReached && timeLeft() >= 0ms; ++match) {
        if (match->length() == 0)
            continue;
        const std::optional<QString> replacement = isScript
            ? resultOf(rule.replacement.sliced(kScriptMark.size()), match->text(), timeLeft() + 1ms)
            : withGroups(rule.replacement, *match, longest);
        limitReached = !replacement || result.size() - match->length() + replacement->size() > longest;
        if (!limitReached)
            result.replace(match->start(), match->length(), *replacement);
    }
    return limitReached || timeLeft() < 0ms ? std::nullopt : std::optional(result);
}

// Applies a list of rules to one text after another. The rules may be anybody's, and each text counts thousands of times in a
// table of contents: there is an end to what all texts together may grow, and to the time that a rule gets for them.
class RuleRun {
public:
    explicit RuleRun(const QList<ReplaceRule>& rules) : m_rules(rules), m_times(rules.size(), 0) { }

    QString apply(QString text)
    {
        for (qsizetype i = 0; i < m_rules.size(); ++i) {
            constexpr qint64 kTimes = 10;
            if (m_times[i] > kTimes * timeOf(m_rules[i]))
                continue;
            QElapsedTimer timer;
            timer.start();
            const auto result = ReplaceRuleOnRead::apply(m_rules[i], text, text.size() + m_room);
            m_times[i] += timer.nsecsElapsed() / 1'000'000.;
            if (!result || m_times[i] > kTimes * timeOf(m_rules[i]))
                m_stopped.insert(i);
            if (!result)
                continue;
            m_room -= std::max<qsizetype>(result->size() - text.size(), 0);
            text = *result;
        }
        return text;
    }
    // The rules that left a text as it was.
    QList<ReplaceRule> stopped() const
    {
        QList<ReplaceRule> rules;
        for (const qsizetype i : m_stopped)
            rules += m_rules[i];
        return rules;
    }

private:
    const QList<ReplaceRule> m_rules;
    // In milliseconds.
    QList<double> m_times;
    std::set<qsizetype> m_stopped;
    qsizetype m_room = 2'000'000;
};

// Tells it once for each rule as it is: the next chapter, or the next try, would say the same.
void tellStopped(const ReplaceRule& rule)
{
    static QSet<QString> told;
    constexpr qsizetype kLongestName = 50;
    const QString text = rule.toString();
    if (told.contains(text))
        return;
    told.insert(text);
    const QString name = (rule.name.isEmpty() ? rule.pattern : rule.name).simplified().left(kLongestName);
    Screen::shared().toast(Trans::tr("mine_replaceRule_stopped", {{"m", name}}), ToastKind::error, 8s);
}

QList<ReplaceRule> rulesFor(const Book& book, bool ReplaceRule::* scope)
{
    QList<ReplaceRule> rules = book.enabledRules.value_or(QList<ReplaceRule>());
    rules.removeIf([&](const ReplaceRule& rule) { return !(rule.*scope); });
    return rules;
}

}

std::optional<QString> ReplaceRuleOnRead::apply(const ReplaceRule& rule, const QString& text, qsizetype longest)
{
    if (rule.isRegex)
        return replaceMatches(rule, text, longest);
    // An empty pattern would put its replacement between all characters.
    return rule.pattern.isEmpty() ? text : replaced(text, rule.pattern, rule.replacement, longest);
}

Task<QStringList> dealTexts(QList<ReplaceRule> rules, QStringList texts)
{
    co_await SimpleOpenCC::init();
    const auto [result, stopped] = co_await runOnPool([rules, texts, mode = PrefsReadControl::openCC()]() mutable {
        RuleRun run(rules);
        for (QString& text : texts)
            text = BookExp::newline().replace(run.apply(SimpleOpenCC::convert(mode, text)), u"\n"_qs);
        return std::pair(texts, run.stopped());
    });
    for (const ReplaceRule& rule : stopped)
        tellStopped(rule);
    co_return QStringList(result);
}

Task<QString> dealText(QList<ReplaceRule> rules, QString text)
{
    const QStringList texts = co_await dealTexts(std::move(rules), {text});
    co_return QString(texts.first());
}

Task<> renewConvertedTexts()
{
    if (PrefsReadControl::convertsWords())
        co_return;
    co_await Dbm::book().forgetConversions();
    PrefsReadControl::convertsWords.set();
}

QList<ReplaceRule> BookOnRead::titleRules(const Book& book) { return rulesFor(book, &ReplaceRule::scopeTitle); }

QList<ReplaceRule> BookOnRead::contentRules(const Book& book) { return rulesFor(book, &ReplaceRule::scopeContent); }

Task<> BookOnRead::getEnabledRules(BookPtr book)
{
    if (book->enabledRules)
        co_return;
    const QString mode = PrefsReadControl::openCC();
    QList<ReplaceRule> rules = co_await Dbm::replaceRule().gets();
    const QStringList scopes = co_await Dbm::book().scopesOf(*book);
    rules.removeIf([&](const ReplaceRule& rule) { return !rule.scoped(scopes); });

    QList<qint64> ids;
    for (const ReplaceRule& rule : rules)
        ids.append(rule.id);
    std::ranges::sort(ids);
    QStringList texts;
    for (const qint64 id : ids)
        texts.append(QString::number(id));
    const QString replaceRuleIds = '[' + texts.join(u", ") + ']';
    if (replaceRuleIds != book->replaceRuleIds || mode != book->opencc) {
        // The marks come last: whoever finds them finds no text of the old rules any more.
        bool isForgotten = true;
        try {
            co_await Dbm::content().removePure(book->bookUrl);
        } catch (...) {
            printFailure(QStringLiteral("forgetting processed texts"), std::current_exception());
            isForgotten = false;
        }
        // Another caller has been faster, and texts may be processed by now.
        if (book->enabledRules)
            co_return;
        for (const ChapterPtr& chapter : book->chapters) {
            chapter->pureTitle.reset();
            chapter->pureContent.reset();
        }
        book->replaceRuleIds = replaceRuleIds;
        book->opencc = mode;
        try {
            if (isForgotten)
                co_await Dbm::book().update(
                    book->bookUrl, store::partOf<&BookFields::replaceRuleIds, &BookFields::opencc>(*book));
        } catch (...) {
            // On a full disk the book can be read all the same.
            printFailure(QStringLiteral("marking the rules of a book"), std::current_exception());
        }
    }
    book->enabledRules = rules;
}

Task<> BookOnRead::pureChapterTitles(BookPtr book)
{
    co_await getEnabledRules(book);
    if (!book->pureName)
        book->pureName = co_await dealText({}, book->name);
    QList<ChapterPtr> chapters = book->chapters;
    chapters.removeIf([](const ChapterPtr& chapter) { return chapter->pureTitle.has_value(); });
    QStringList titles;
    for (const ChapterPtr& chapter : chapters)
        titles.append(chapter->title);
    titles = co_await dealTexts(titleRules(*book), titles);
    for (qsizetype i = 0; i < chapters.size(); ++i)
        chapters[i]->pureTitle = titles[i];
}

}
