// An account at a speech engine.
#pragma once

#include "base/json.h"
#include "model/tts_api.h"
#include "model/tts_voice.h"

#include <QHash>
#include <QProperty>

#include <memory>

namespace reader {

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

class TtsProvider;
using TtsProviderPtr = std::shared_ptr<TtsProvider>;

}
