// What a speech engine offers to its provider. The speech library makes the engines.
#pragma once

#include "base/task.h"
#include "model/tts_voice.h"

#include <QList>

#include <functional>
#include <memory>

namespace reader {

class TtsProvider;

class TtsImpl {
public:
    virtual ~TtsImpl() = default;

    // The engine's voices, loaded at need.
    virtual Task<QList<TtsVoice>> getVoices() = 0;
    // As they were last loaded.
    QList<TtsVoice> voices;

    // Set by the speech library at start-up; until then no provider has an engine.
    static inline std::function<std::shared_ptr<TtsImpl>(TtsProvider&)> make;
};

}
