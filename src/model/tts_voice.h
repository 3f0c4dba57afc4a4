// One voice of a speech provider, of any engine kind. Equal to every voice with the same id and kind.
#pragma once

#include "base/json.h"
#include "model/tts_api.h"

#include <QDateTime>

#include <memory>

namespace reader {

class TtsSource;

struct TtsVoice {
    QString id;
    QString name;
    TtsApi api = TtsApi::system;
    QString url;
    qint64 customOrder = 0;
    QString contentType;
    QString concurrentRate = "0";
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
};

}
