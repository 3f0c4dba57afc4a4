// The desktop's own voice, bare: it lives on a thread of its own, since each of its calls may hang.
#pragma once

#include "model/tts_voice.h"

#include <QObject>

namespace reader {

class SpeechDevice : public QObject {
    Q_OBJECT

public:
    struct Words {
        TtsVoice voice;
        QString text;
        // Factors; 1 is the voice's own.
        double speed = 1;
        double pitch = 1;
    };

    virtual QList<TtsVoice> voices() = 0;
    virtual void say(const Words& words) = 0;
    virtual void stop() = 0;

    // Makes one, on the thread where it will live. Tests put in their own.
    static std::function<std::unique_ptr<SpeechDevice>()> make;

signals:
    void speaking();
    // After the last word, and also after a stop.
    void silent();
};

}
