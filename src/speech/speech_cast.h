// Who reads a book: the narrator, and the voices of its roles.
#pragma once

#include "model/book.h"
#include "model/role_rule.h"
#include "model/tts_voice.h"
#include "speech/speech_engine.h"
#include "speech/text_splitting.h"

#include <QHash>

namespace reader {

struct Speaker {
    TtsVoice voice;
    std::shared_ptr<SpeechEngine> engine;
};

struct SpeechCast {
    Speaker narrator;
    QList<RoleRule> rules;
    // By the voices' ids. A role whose voice is gone is the narrator's.
    QHash<QString, Speaker> roles;

    bool isCustom() const { return narrator.voice.api != TtsApi::system; }
    const Speaker& speakerOf(const TextFragment& fragment) const;

    // Fails with an Error when there is no voice at all.
    static Task<SpeechCast> of(BookPtr book);
};

}
