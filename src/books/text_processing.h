// What happens to a chapter's title and text before they are shown: Chinese conversion, the user's replace rules, line
// breaks.
#pragma once

#include "model/book.h"

namespace reader {

// Converts as the preference `openCC` says, applies the rules in their order, and makes each run of line breaks one.
// A failing rule leaves the text as it was.
Task<QString> dealText(QList<ReplaceRule> rules, QString text);
Task<QStringList> dealTexts(QList<ReplaceRule> rules, QStringList texts);
// Former versions converted character by character and stored "皇後". Each book's texts are made anew when it is opened next;
// that is noted once, before any book is open.
Task<> renewConvertedTexts();

namespace ReplaceRuleOnRead {

// Any thread. A rule that takes longer than it may leaves the text as it was.
QString apply(const ReplaceRule& rule, const QString& text);

}

}
