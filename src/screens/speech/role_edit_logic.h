// Makes a role of read-aloud, or changes the one that it is opened with. Its parameter "book" names the book that is heard.
#pragma once

#include "model/role_rule.h"
#include "model/tts_voice.h"
#include "ui/forms/form_logic.h"

#include <qqmlregistration.h>

namespace reader {

// As the form shows it.
struct EditedRole : RoleRule {
    Q_GADGET
    QML_ANONYMOUS
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString group MEMBER group)
    Q_PROPERTY(QString regex MEMBER regex)
    Q_PROPERTY(QString scope MEMBER scope)
    Q_PROPERTY(QString systemSpeaker MEMBER speakerName)
    Q_PROPERTY(QString otherSpeaker MEMBER customSpeakerName)

public:
    EditedRole(RoleRule role = {}) : RoleRule(std::move(role)) { }
};

class RoleEditLogic : public FormLogic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::EditedRole role READ role WRITE setRole NOTIFY roleChanged)
    Q_PROPERTY(bool isNew READ isNew CONSTANT)
    Q_PROPERTY(QString book READ book CONSTANT)

public:
    const EditedRole& role() const { return m_role; }
    void setRole(const EditedRole& role);
    bool isNew() const { return m_role.id.isEmpty(); }
    QString book() const { return parameter(u"book"_qs).value_or(QString()); }

    // The system's voices and all others have a place of their own each.
    Q_INVOKABLE void chooseSpeaker(bool isSystem);
    Q_INVOKABLE void clearSpeaker(bool isSystem);
    // Whether the pattern can be used.
    Q_INVOKABLE static bool isPattern(const QString& text);

signals:
    void roleChanged();

protected:
    void onInit() override;
    Task<bool> save() override;

private:
    PageTask<> chooseTask(bool isSystem);

    EditedRole m_role;
};

}
