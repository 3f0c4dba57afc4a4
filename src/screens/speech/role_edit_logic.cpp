/*
 * Edits a copy of a role and stores it as a new one or over the old one. An empty id marks a new
 * role, so save gives the id to the stored copy alone. A change of voice builds a whole role and
 * passes it through setRole, as the form does.
 */
#include "screens/speech/role_edit_logic.h"

#include "base/regex.h"
#include "store/dbm.h"
#include "store/role_rule_dbm.h"
#include "ui/navigation/navigator.h"

#include <QUuid>

namespace reader {

void RoleEditLogic::onInit()
{
    m_role = argument<RoleRule>().value_or(RoleRule());
    if (isNew())
        m_role.scope = book();
}

void RoleEditLogic::setRole(const EditedRole& role)
{
    m_role = role;
    emit roleChanged();
    touch();
}

void RoleEditLogic::chooseSpeaker(bool isSystem) { start(chooseTask(isSystem), QStringLiteral("choosing a role's voice")); }

PageTask<> RoleEditLogic::chooseTask(bool isSystem)
{
    // The parameter "speaker" makes the page of voices offer either the system's or all others.
    const QVariant chosen = co_await Navigator::shared().open(
        u"/speech/voice"_qs, QVariant::fromValue(RoleRule(m_role)), {{u"speaker"_qs, isSystem ? u"system"_qs : u"other"_qs}});
    // Closed without a choice, the page hands back no voice, and the role stays as it is.
    if (chosen.metaType() != QMetaType::fromType<TtsVoice>())
        co_return;
    const auto voice = chosen.value<TtsVoice>();
    // Copied after the wait, so that changes made meanwhile are kept. The voice's own api decides
    // which pair of fields it fills.
    EditedRole role = m_role;
    (voice.api == TtsApi::system ? role.speakerId : role.customSpeakerId) = voice.id;
    (voice.api == TtsApi::system ? role.speakerName : role.customSpeakerName) = voice.showName();
    setRole(role);
}

void RoleEditLogic::clearSpeaker(bool isSystem)
{
    EditedRole role = m_role;
    (isSystem ? role.speakerId : role.customSpeakerId).clear();
    (isSystem ? role.speakerName : role.customSpeakerName).clear();
    setRole(role);
}

bool RoleEditLogic::isPattern(const QString& text) { return !text.isEmpty() && Regex(text).isValid(); }

Task<bool> RoleEditLogic::save()
{
    RoleRule role = m_role;
    if (!isNew()) {
        co_await Dbm::roleRule().update(role);
        co_return true;
    }
    // Two books may have a hero of the same name.
    role.id = QUuid::createUuid().toString(QUuid::Id128);
    co_await Dbm::roleRule().add(role);
    co_return true;
}

}
