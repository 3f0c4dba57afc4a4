// Cuts a chapter into what is spoken at a time: sentences, and in them lines of dialogue with the voice of their speaker.
//
// On values, so that the pool can do it.
#pragma once

#include "model/role_rule.h"

#include <QList>
#include <QString>

namespace reader {

struct TextFragment {
    QString text;
    // In the chapter's text, in UTF-16 units; the end is excluded.
    qsizetype start = 0;
    qsizetype end = 0;
    bool isTalk = false;
    // Of the rule that found the speaker: what it found, its group, its id and its voice. Empty for the narrator.
    QString role;
    QString gender;
    QString roleId;
    QString speakerId;
};

namespace TextSplitting {

// All that can be said of the text, in order; what has neither letter nor digit is left out. The rules' voices are those of
// the system's engine, or with `isCustom` those of the others. Rules whose patterns are broken or run on for ever find
// nobody.
QList<TextFragment> splitIntoRoleFragments(const QString& text, const QList<RoleRule>& rules, bool isCustom);

}

}
