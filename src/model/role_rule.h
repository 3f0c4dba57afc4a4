// A role in read-aloud: the pattern that finds it beside a line of dialogue, and the voices that speak it.
#pragma once

#include "base/json.h"

#include <QList>

namespace reader {

struct RoleRule {
    QString id;
    bool activate = true;
    QString group;
    bool isAbstract = false;
    bool matchAfter = true;
    bool matchBefore = true;
    QString message;
    QString name;
    QString regex;
    // The voice of the system's engine, and that of every other engine.
    QString speakerId;
    QString speakerName;
    QString customSpeakerId;
    QString customSpeakerName;
    // The book that the rule is for; empty for every book.
    QString scope;
    QString reversed;

    // Throws when a text key holds something else.
    static RoleRule fromJson(const Json& map);
    Json toJson() const;
    QString toString() const;

    static const RoleRule& maleTeenager();
    static const RoleRule& femaleTeenager();
    static const RoleRule& maleYouth();
    static const RoleRule& femaleYouth();
    static const RoleRule& maleOld();
    static const RoleRule& femaleOld();
    static const RoleRule& maleRole();
    static const RoleRule& femaleRole();
    // The eight above, which fill an empty table.
    static QList<RoleRule> defaults();
};

}
