/*
 * Takes the rule from the page's argument, or starts an empty one, and stores it on saving. For a
 * selected text the pattern is made at once, and setPattern swaps it between the loose form and
 * the literal text. The timeout stays as typed until saving.
 */
#include "screens/rules/rule_edit_logic.h"

#include "base/screen.h"
#include "base/string_ext.h"
#include "model/book.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/replace_rule_dbm.h"

namespace reader {

namespace {

// Finds the text by its beginning and its end.
QString fuzzyPattern(const QString& text)
{
    constexpr int shown = 5;
    const QString words = StringExt::trim(text);
    const QString blanks = QStringLiteral("\\s+");
    const bool isBlank = words.isEmpty() && !text.isEmpty();
    const qsizetype start = text.indexOf(words);
    QString pattern = start > 0 || isBlank ? blanks : QString();
    // Up to ten characters are matched whole. Of a longer text five remain at each end:
    // "extraordinary", with 13, gives extra[\s\S]{0,13}inary. The full length as the limit leaves
    // room for small differences in between.
    if (words.size() > 2 * shown) {
        // Half a character matches nothing.
        const bool splitsFirst = words[shown - 1].isHighSurrogate();
        const bool splitsLast = words[words.size() - shown].isLowSurrogate();
        pattern += Regex::escape(words.first(shown - splitsFirst)) + u"[\\s\\S]{0,"_qs + QString::number(words.size()) + '}'
            + Regex::escape(words.last(shown - splitsLast));
    } else {
        pattern += Regex::escape(words);
    }
    // If the trimmed words end before the text does, blanks followed them.
    return start + words.size() < text.size() || isBlank ? pattern + blanks : pattern;
}

}

std::optional<qint64> EditedRule::milliseconds() const
{
    bool isNumber = false;
    const qint64 number = timeout.toLongLong(&isNumber);
    return isNumber ? std::optional(number) : std::nullopt;
}

void RuleEditLogic::onInit()
{
    m_rule = argument<ReplaceRule>().value_or(ReplaceRule());
    if (isFromSelection())
        setPattern(true);
}

QString RuleEditLogic::bookName() const { return m_rule.book ? m_rule.book->name : QString(); }

QString RuleEditLogic::sourceName() const { return m_rule.book ? m_rule.book->originName : QString(); }

void RuleEditLogic::setRule(const EditedRule& rule)
{
    m_rule = rule;
    emit ruleChanged();
    touch();
}

void RuleEditLogic::setPattern(bool fuzzy)
{
    // The literal text needs isRegex off, or its special characters would work as a pattern.
    m_rule.pattern = fuzzy ? fuzzyPattern(selectedText()) : selectedText();
    m_rule.isRegex = fuzzy;
    emit ruleChanged();
}

Task<bool> RuleEditLogic::save()
{
    // The copy drops the typed timeout and gets the parsed number instead. If that can't be read,
    // nothing is stored.
    ReplaceRule rule = m_rule;
    const auto timeout = m_rule.milliseconds();
    if (!timeout) {
        Screen::shared().toast(Trans::tr("form_inputError"), ToastKind::error);
        co_return false;
    }
    rule.timeoutMillisecond = *timeout;
    if (rule.id < 0)
        co_await Dbm::replaceRule().add(rule);
    else
        co_await Dbm::replaceRule().update(rule);
    co_return true;
}

}
