// Makes a voice of a speech service, or changes the one that it is opened with.
#pragma once

#include "model/tts_voice.h"
#include "ui/forms/form_logic.h"

#include <qqmlregistration.h>

namespace reader {

// As the form shows it.
struct EditedVoice : TtsVoice {
    Q_GADGET
    QML_ANONYMOUS
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString url MEMBER url)
    Q_PROPERTY(QString header MEMBER header)
    Q_PROPERTY(QString locale MEMBER locale)
    Q_PROPERTY(QString body MEMBER jsLib)
    Q_PROPERTY(QString path MEMBER status)
    Q_PROPERTY(QString reply MEMBER voiceType)

public:
    EditedVoice(TtsVoice voice = {}) : TtsVoice(std::move(voice)) { }
};

class VoiceEditLogic : public FormLogic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::EditedVoice voice READ voice WRITE setVoice NOTIFY voiceChanged)
    Q_PROPERTY(bool isNew READ isNew CONSTANT)
    // Otherwise it belongs to an account, and has a request of its own.
    Q_PROPERTY(bool isHttp READ isHttp CONSTANT)
    Q_PROPERTY(QString tips READ tips CONSTANT)
    Q_PROPERTY(bool isTrying READ isTrying NOTIFY trialChanged)

public:
    const EditedVoice& voice() const { return m_voice; }
    void setVoice(const EditedVoice& voice);
    bool isNew() const { return m_voice.id.isEmpty(); }
    bool isHttp() const { return m_voice.api == TtsApi::http; }
    QString tips() const;
    bool isTrying() const;
    // Speaks with the voice as it is typed; a second call ends that.
    Q_INVOKABLE void tryVoice();

signals:
    void voiceChanged();
    void trialChanged();

protected:
    void onInit() override;
    void onClose() override;
    Task<bool> save() override;

private:
    TtsVoice typed() const;

    EditedVoice m_voice;
};

}
