// What happens to a chapter's title and text before they are shown: Chinese conversion, the user's replace rules, line
// breaks.
#pragma once

#include "model/book.h"

namespace reader {

// Converts as the preference `openCC` says, applies the rules in their order, and makes each run of line breaks one.
// A failing rule leaves the text as it was.
Task<QString> dealText(QList<ReplaceRule> rules, QString text);
Task<QStringList> dealTexts(QList<ReplaceRule> rules, QStringList texts);

namespace ReplaceRuleOnRead {

// Any thread. A rule that takes longer than it may leaves the text as it was.
QString apply(const ReplaceRule& rule, const QString& text);

}

namespace BookOnRead {

// Works out `enabledRules` when they are missing. When rules or conversion are others than those of the stored texts,
// these are forgotten.
Task<> getEnabledRules(BookPtr book);
// Those of the book's enabled rules that are for its titles, and for its texts.
QList<ReplaceRule> titleRules(const Book& book);
QList<ReplaceRule> contentRules(const Book& book);

// Fills in `pureName` and each chapter's `pureTitle` where they are missing.
Task<> pureChapterTitles(BookPtr book);

}

}
