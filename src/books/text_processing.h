// What happens to a chapter's title and text before they are shown: Chinese conversion, the user's replace rules, line
// breaks.
#pragma once

#include "model/book.h"

namespace reader {

// Converts as the preference `openCC` says, applies the rules in their order, and makes each run of line breaks one.
// A failing rule leaves the text as it was; one that takes too long or multiplies the text does, too, and the user is told.
Task<QString> dealText(QList<ReplaceRule> rules, QString text);
Task<QStringList> dealTexts(QList<ReplaceRule> rules, QStringList texts);
// Former versions converted character by character and stored "皇後". Each book's texts are made anew when it is opened next;
// that is noted once, before any book is open.
Task<> renewConvertedTexts();

namespace ReplaceRuleOnRead {

// Any thread. None when the rule takes longer than it may, or would make the text longer than that.
std::optional<QString> apply(const ReplaceRule& rule, const QString& text, qsizetype longest);

}

}
