// The user's account at a speech service that speaks a common protocol.
#pragma once

#include "model/tts_provider.h"
#include "ui/forms/form_logic.h"

#include <qqmlregistration.h>

namespace reader {

// As the form shows it.
struct EditedProvider : TtsProviderFields {
    // The form's name, url and key are kept in region, apiUrl and appKey.
    Q_GADGET
    QML_ANONYMOUS
    Q_PROPERTY(QString name MEMBER region)
    Q_PROPERTY(QString url MEMBER apiUrl)
    Q_PROPERTY(QString key MEMBER appKey)
    Q_PROPERTY(bool isAnthropic READ isAnthropic WRITE setAnthropic)

public:
    bool isAnthropic() const { return api == TtsApi::anthropicCompatible; }
    // Switching off always gives openaiCompatible, whatever api was set before.
    void setAnthropic(bool isAnthropic) { api = isAnthropic ? TtsApi::anthropicCompatible : TtsApi::openaiCompatible; }
};

class ProviderEditLogic : public FormLogic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::EditedProvider provider READ provider WRITE setProvider NOTIFY providerChanged)
    Q_PROPERTY(bool isNew READ isNew CONSTANT)
    Q_PROPERTY(QString tips READ tips NOTIFY providerChanged)

public:
    const EditedProvider& provider() const { return m_provider; }
    void setProvider(const EditedProvider& provider);
    // Rests on m_old, which is set in onInit and not after, so the answer holds while the page is
    // open.
    bool isNew() const { return !m_old; }
    QString tips() const;

signals:
    // Stands for tips too, since their text depends on the api in the provider.
    void providerChanged();

protected:
    void onInit() override;
    Task<bool> save() override;

private:
    // Null for a new account.
    TtsProviderPtr m_old;
    // Holds the text as typed; save trims a copy of it.
    EditedProvider m_provider;
};

}
