#include "books/text_processing.h"

#include "base/events.h"
#include "books/book_exp.h"
#include "books/book_on_read.h"
#include "books/simple_open_cc.h"
#include "model/book_names.h"
#include "script/js_engine.h"
#include "settings/prefs_read_control.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/dbm.h"
#include "store/replace_rule_dbm.h"

#include <QElapsedTimer>

namespace reader {

using namespace std::chrono_literals;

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

QString resultOf(const QString& script, const QString& matched, std::chrono::milliseconds time)
{
    return textOf(JsEngine::shared().eval(script, {{QStringLiteral("result"), Json(matched)}}, time)).value_or(script);
}

QString replaceMatches(const ReplaceRule& rule, const QString& text)
{
    // Lists from elsewhere may leave it at 0.
    const qint64 limit = rule.timeoutMillisecond > 0 ? rule.timeoutMillisecond : ReplaceRule().timeoutMillisecond;
    QElapsedTimer timer;
    timer.start();
    const auto timeLeft = [&] { return std::chrono::milliseconds(limit - timer.elapsed()); };
    const Regex pattern(rule.pattern, rule.pattern.endsWith(u'$') ? Regex::Multiline : Regex::NoFlag);
    const bool isScript = rule.replacement.startsWith(kScriptMark);
    bool limitReached = false;
    // More would fill the memory.
    constexpr qsizetype kMostMatches = 1'000'000;
    const auto matches = pattern.matchAll(text, &limitReached, kMostMatches);
    QString result = text;
    // From the last one on, which scripts that count can tell.
    for (auto match = matches.rbegin(); match != matches.rend() && !limitReached && timeLeft() >= 0ms; ++match) {
        if (match->length() == 0)
            continue;
        const QString replacement = isScript
            ? resultOf(rule.replacement.sliced(kScriptMark.size()), match->text(), timeLeft() + 1ms)
            : withGroups(rule.replacement, *match);
        result.replace(match->start(), match->length(), replacement);
    }
    return limitReached || timeLeft() < 0ms ? text : result;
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
    co_return co_await runOnPool([rules, texts, mode = PrefsReadControl::openCC()]() mutable {
        for (QString& text : texts) {
            text = convert(mode, text);
            for (const ReplaceRule& rule : rules)
                text = ReplaceRuleOnRead::apply(rule, text);
            text = BookExp::newline().replace(text, u"\n"_qs);
        }
        return texts;
    });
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
    rules.removeIf([scopes = BookNames::scopes(*book)](const ReplaceRule& rule) { return !rule.scoped(scopes); });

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
