// One voice of a speech provider, of any engine kind. Equal to every voice with the same id and kind.
#pragma once

#include "base/json.h"
#include "base/task.h"
#include "model/tts_api.h"
#include "model/tts_source.h"

#include <QDateTime>

#include <memory>
#include <optional>

namespace reader {

struct TtsVoice {
    QString id;
    QString name;
    TtsApi api = TtsApi::system;
    // For HTTP voices the request's template, for compatible ones the provider's address.
    QString url;
    qint64 customOrder = 0;
    QString contentType;
    QString concurrentRate = QStringLiteral("0");
    QString loginUrl;
    QString loginUi;
    QString header;
    // The script library of an HTTP voice, the request body of a compatible one.
    QString jsLib;
    qint64 enabledCookieJar = 0;
    QString loginCheckJs;
    // Milliseconds since 1970.
    qint64 lastUpdateTime = QDateTime::currentMSecsSinceEpoch();
    QString quality;
    // The vendor's own id of the voice.
    QString identifier;
    QString displayName;
    QString localName;
    QString shortName;
    QString gender;
    // One or more locales, separated by commas.
    QString locale;
    QString sampleRateHertz;
    // "custom" for a voice that the user saved; for compatible kinds the kind of reply.
    QString voiceType;
    // For compatible kinds the path of the audio in the reply.
    QString status;

    // In JSON, but not stored.
    QString description;
    QString language;
    QString style;
    qint64 person = 0;

    // In memory only. Copies of a voice share it.
    std::shared_ptr<TtsSource> source = std::make_shared<TtsSource>();

    static TtsVoice ofApi(TtsApi api);
    // From an object or a text that holds one; everything else reads as an empty object. Throws when a text key
    // holds something else.
    static TtsVoice fromJson(const Json& json);
    // The voice kept in the preferences; without one, the system's first Chinese voice, or its first one.
    static Task<TtsVoice> fromString(QString text);
    // One entry of the vendors' lists of voices.
    static TtsVoice fromEdgeJson(const Json& map);
    static TtsVoice fromXunfeiJson(const Json& json, TtsApi api);
    static TtsVoice fromEngineJson(const Json& json, TtsApi api);

    // Texts only; empty ones are left out.
    Json toJson() const;
    QString toJsonString() const { return toText(toJson()); }
    QString toString() const { return toJsonString(); }

    // Turns the id into letters and digits; one that is made of these already stays.
    void fillId();
    TtsVoice copyWith(const QString& url, std::optional<TtsApi> api = {}, const std::optional<QString>& id = {},
        const std::optional<QString>& identifier = {}, const std::optional<QString>& locale = {},
        const std::optional<QString>& name = {}) const;
    QString showName() const;
    bool canEdit() const;

    bool operator==(const TtsVoice& other) const { return id == other.id && api == other.api; }
};

size_t qHash(const TtsVoice& voice, size_t seed = 0);

}
