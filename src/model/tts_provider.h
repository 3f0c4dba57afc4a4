// An account at a speech engine: its credentials, and the engine's voices by group. Its texts hold keys: never log them.
#pragma once

#include "base/json.h"
#include "base/task.h"
#include "model/tts_api.h"
#include "model/tts_voice.h"

#include <QHash>
#include <QList>
#include <QMap>
#include <QProperty>
#include <QStringList>

#include <memory>

namespace reader {

class TtsImpl;

struct TtsProviderFields {
    TtsApi api = TtsApi::system;
    QString appId;
    QString appKey;
    QString appSecret;
    // For the compatible kinds the provider's name.
    QString region;
    QString apiUrl;
    // The voice group last shown.
    QString reserved;
};

// The credentials that a provider's form can ask for.
enum class ApiRequire { id, key, secret, region, url, name };

struct ApiField {
    ApiRequire field;
    QString label;
};

class TtsProvider;
using TtsProviderPtr = std::shared_ptr<TtsProvider>;

class TtsProvider : public TtsProviderFields {
public:
    explicit TtsProvider(TtsProviderFields fields) : TtsProviderFields(std::move(fields)) { }

    static TtsProviderPtr withApi(TtsApi api) { return std::make_shared<TtsProvider>(TtsProviderFields {api}); }
    // Throws when a key holds anything but a text.
    static TtsProviderPtr fromJson(const Json& map);
    Json toJson() const;
    QString toString() const { return toText(toJson()); }

    // One provider for each kind, shared by the whole program for as long as it runs.
    static const QMap<TtsApi, TtsProviderPtr>& mapping();
    static TtsProviderPtr byApi(TtsApi api);
    // The providers that users may choose.
    static QList<TtsProviderPtr> supports();

    bool isCompatible() const { return api == TtsApi::openaiCompatible || api == TtsApi::anthropicCompatible; }
    bool isCompatibleConfigured() const { return isCompatible() && !appKey.isEmpty() && !apiUrl.isEmpty(); }
    QList<ApiField> requires_() const;
    QString showName() const;
    // The group to show, which it also notes in `reserved`.
    QString showGroup();
    bool needVocoder();
    // The engine's voices; none while it isn't built.
    QList<TtsVoice> voices() const;

    // In memory only. The engine is built at the first need.
    std::shared_ptr<TtsImpl> impl;
    QStringList groups;
    QHash<QString, QList<TtsVoice>> groupVoices;
    QProperty<bool> loading {false};
    // Lets a second caller wait for the load under way.
    SharedLoad<> load;
};

namespace TtsProviderExt {
// Chinese groups first.
void sortGroups(TtsProvider& provider);
// Groups the voices by locale; from two groups on, one with all voices comes first.
void groupVoices(TtsProvider& provider, const QList<TtsVoice>& voices);
// For the offline engine each model's folder is a group.
void loadOnnxGroups(TtsProvider& provider);
}

}
