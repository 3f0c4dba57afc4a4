// The voices of the speech services that the user has: to hear, to choose, to add and to change. Opened with a role, for the one
// that speaks it; the page then gives the voice back. The parameter "speaker" says which of a role's voices is wanted: "system",
// or "other".
#pragma once

#include "model/role_rule.h"
#include "settings/language_name.h"
#include "speech/tts_provider_ext.h"
#include "ui/lists/list_editor.h"
#include "ui/navigation/logic.h"

#include "base/reload.h"

#include <qqmlregistration.h>

namespace reader {

class VoicesLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::ListEditor* editor READ editor CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    Q_PROPERTY(QList<reader::Action> menu READ menu NOTIFY changed)
    // The services by name, and the voices' groups of the one that is shown.
    Q_PROPERTY(QStringList providers READ providers NOTIFY changed)
    Q_PROPERTY(int provider READ provider WRITE setProvider NOTIFY changed)
    Q_PROPERTY(QStringList groups READ groups NOTIFY changed)
    Q_PROPERTY(int group READ group WRITE setGroup NOTIFY changed)
    // What there is to say about the voices: there are better ones, or something is missing. And what can be done about it.
    Q_PROPERTY(QString tips READ tips NOTIFY changed)
    Q_PROPERTY(QList<reader::Action> remedy READ remedy NOTIFY changed)
    // The id of the voice that reads, or speaks the role.
    Q_PROPERTY(QString chosen READ chosen NOTIFY changed)
    // Of the role, if one was given.
    Q_PROPERTY(QString role READ role CONSTANT)

public:
    ListEditor* editor() { return &m_editor; }
    Reload* reload() { return &m_reload; }
    Actions menu();
    QStringList providers() const;
    int provider() const { return m_provider; }
    void setProvider(int provider);
    QStringList groups() const;
    int group() const;
    void setGroup(int group);
    QString tips() const;
    Actions remedy();
    const QString& chosen() const { return m_chosen; }
    QString role() const { return m_role ? m_role->name : QString(); }

    Q_INVOKABLE void choose(const QString& id);
    // Speaks with the voice; a second call ends that.
    Q_INVOKABLE void tryVoice(const QString& id);
    Q_INVOKABLE QList<reader::Action> actions(const QString& id);
    Q_INVOKABLE void addVoice();

signals:
    void changed();

protected:
    void onInit() override;
    void onReady() override;
    void onClose() override;

private:
    bool isSystem() const { return shown() && shown()->api == TtsApi::system; }
    bool isOffered(const TtsProviderPtr& provider) const;
    void editAccount();
    Task<> removeAccount(TtsProviderPtr account);
    TtsProviderPtr shown() const { return m_providers.value(m_provider); }
    const TtsVoice* voice(const QString& id) const;
    PageTask<> load();
    void showVoices();
    // The groups as they are stored: "zh-CN".
    QStringList languages() const;
    PageTask<> edit(QString route, QVariant argument);
    Task<> remove(QStringList ids);

    std::optional<RoleRule> m_role;
    QList<TtsProviderPtr> m_providers;
    int m_provider = -1;
    TtsProviderExt::Need m_need = TtsProviderExt::Need::nothing;
    QString m_chosen;
    RecordList<TtsVoice, &TtsVoice::id> m_voices {{"voiceId", &TtsVoice::id}, {"name", &TtsVoice::showName},
        {"language", [](const TtsVoice& voice) { return languageName(voice.locale); }}, {"editable", &TtsVoice::canEdit}};
    ListEditor m_editor {
        m_voices, [this] {
            const bool any = m_voices.selectedCount() > 0;
            const auto canEdit = std::ranges::all_of(m_voices.selected(), &TtsVoice::canEdit);
            return Actions {{"common_delete", "delete", [this] { return remove(m_voices.selectedKeys()); }, any && canEdit},
                {"common_export", "upload", [this] { return exportVoices(m_voices.selected()); }, any && canEdit}};
        }};
    static Task<> exportVoices(QList<TtsVoice> voices);
    Reload m_reload {this, &VoicesLogic::load, QStringLiteral("loading the voices")};
};

}
