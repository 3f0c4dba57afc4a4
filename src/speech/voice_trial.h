// Lets the user hear a voice before it reads.
#pragma once

#include "model/tts_voice.h"
#include "speech/audio_player.h"

namespace reader {

class VoiceTrial : public QObject {
    Q_OBJECT

public:
    // Ends when the words have been said or others are; fails with an Error when the voice can't.
    Task<> speak(TtsVoice voice);
    void stop();
    // Empty when none speaks.
    QString voice() const { return m_voice; }

signals:
    void changed();

private:
    struct Run;
    Task<> play(std::shared_ptr<Run> run, TtsVoice voice);

    QString m_voice;
    std::shared_ptr<Run> m_run;
    AudioPlayer m_player;
};

}
