#include "books/text_processing.h"

#include "base/events.h"
#include "books/book_exp.h"
#include "books/simple_open_cc.h"
#include "script/js_engine.h"
#include "settings/prefs_read_control.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/dbm.h"
#include "store/replace_rule_dbm.h"

#include <QElapsedTimer>

namespace reader {

namespace {

const QString kScriptMark = QStringLiteral("@js:");

QString convert(const QString& mode, const QString& text)
{
    if (mode.contains(u"s2"))
        return SimpleOpenCC::simplifiedToTraditional(text);
    return mode.contains(u"2s") ? SimpleOpenCC::traditionalToSimplified(text) : text;
}

// "$12" before "$1". A group that took no part stays as it is written.
QString withGroups(QString replacement, const Regex::Match& match)
{
    for (int group = match.groupCount(); group >= 0 && replacement.contains(u'$'); --group) {
        if (match.hasGroup(group))
            replacement.replace('$' + QString::number(group), match.text(group));
    }
    return replacement;
}

QString resultOf(const QString& script, const QString& matched)
{
    return textOf(JsEngine::shared().eval(script, {{QStringLiteral("result"), Json(matched.toStdString())}})).value_or(script);
}

QString replaceMatches(const ReplaceRule& rule, const QString& text)
{
    const Regex pattern(rule.pattern, rule.pattern.endsWith(u'$') ? Regex::Multiline : Regex::NoFlag);
    const bool isScript = rule.replacement.startsWith(kScriptMark);
    QString result = text;
    // From the last one on, which scripts that count can tell.
    bool limitReached = false;
    const auto matches = pattern.matchAll(text, &limitReached);
    if (limitReached)
        return text;
    for (auto match = matches.rbegin(); match != matches.rend(); ++match) {
        if (match->length() == 0)
            continue;
        const QString replacement = isScript ? resultOf(rule.replacement.sliced(kScriptMark.size()), match->text())
                                             : withGroups(rule.replacement, *match);
        result.replace(match->start(), match->length(), replacement);
    }
    return result;
}

// A text that took too long stays as it was.
QString applyInTime(const ReplaceRule& rule, const QString& text)
{
    QElapsedTimer timer;
    timer.start();
    const QString result = ReplaceRuleOnRead::apply(rule, text);
    return timer.elapsed() <= rule.timeoutMillisecond ? result : text;
}

bool isScript(const ReplaceRule& rule) { return rule.isRegex && rule.replacement.startsWith(kScriptMark); }

// A script can't be stopped from here: the text goes on without it.
Task<QString> applyScript(ReplaceRule rule, QString text)
{
    const auto run = [](ReplaceRule rule, QString text) -> Task<QString> {
        co_return co_await runOnPool([=] { return ReplaceRuleOnRead::apply(rule, text); });
    };
    try {
        co_return co_await withTimeout(run(rule, text), std::chrono::milliseconds(rule.timeoutMillisecond));
    } catch (const TimeoutError&) {
        co_return QString(text);
    }
}

template <typename Change> Deferred<QStringList> changeAll(QStringList texts, Change change)
{
    return runOnPool([texts = std::move(texts), change = std::move(change)]() mutable {
        for (QString& text : texts)
            text = change(text);
        return texts;
    });
}

QList<ReplaceRule> rulesFor(const Book& book, bool ReplaceRule::* scope)
{
    QList<ReplaceRule> rules = book.enabledRules.value_or(QList<ReplaceRule>());
    rules.removeIf([&](const ReplaceRule& rule) { return !(rule.*scope); });
    return rules;
}

}

QString ReplaceRuleOnRead::apply(const ReplaceRule& rule, const QString& text)
{
    if (rule.isRegex)
        return replaceMatches(rule, text);
    // An empty pattern would put its replacement between all characters.
    return rule.pattern.isEmpty() ? text : QString(text).replace(rule.pattern, rule.replacement);
}

Task<QStringList> dealTexts(QList<ReplaceRule> rules, QStringList texts)
{
    co_await SimpleOpenCC::init();
    QString mode = PrefsReadControl::openCC();
    for (auto rule = rules.cbegin();; ++rule) {
        // All up to the next script takes one way to the pool.
        const auto script = std::find_if(rule, rules.cend(), isScript);
        const bool isLast = script == rules.cend();
        texts = co_await changeAll(texts, [mode, rules = QList<ReplaceRule>(rule, script), isLast](QString text) {
            text = convert(mode, text);
            for (const ReplaceRule& rule : rules)
                text = applyInTime(rule, text);
            return isLast ? BookExp::newline().replace(text, u"\n"_qs) : text;
        });
        if (isLast)
            break;
        for (QString& text : texts)
            text = co_await applyScript(*script, text);
        rule = script;
        mode.clear();
    }
    co_return texts;
}

Task<QString> dealText(QList<ReplaceRule> rules, QString text)
{
    const QStringList texts = co_await dealTexts(std::move(rules), {text});
    co_return QString(texts.first());
}

QList<ReplaceRule> BookOnRead::titleRules(const Book& book) { return rulesFor(book, &ReplaceRule::scopeTitle); }

QList<ReplaceRule> BookOnRead::contentRules(const Book& book) { return rulesFor(book, &ReplaceRule::scopeContent); }

Task<> BookOnRead::getEnabledRules(BookPtr book)
{
    if (book->enabledRules)
        co_return;
    const QString mode = PrefsReadControl::openCC();
    QList<ReplaceRule> rules = co_await Dbm::replaceRule().gets();
    rules.removeIf(
        [&](const ReplaceRule& rule) { return !rule.scoped({book->name, book->bookUrl, book->origin, book->originName}); });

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
        co_await Dbm::content().removePure(book->bookUrl);
        for (const ChapterPtr& chapter : book->chapters) {
            chapter->pureTitle.reset();
            chapter->pureContent.reset();
        }
        book->replaceRuleIds = replaceRuleIds;
        book->opencc = mode;
        co_await Dbm::book().updateExtra(book);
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
