// The desktop's speech in Qt's types alone. Filled by a module: src/modules/desktop_speech.cpp.
#pragma once

#include <QLocale>
#include <QtPlugin>

#include <functional>
#include <memory>

namespace reader {

class DesktopSpeech {
public:
    struct Voice {
        QLocale locale;
        QString name;
    };

    virtual ~DesktopSpeech() = default;
    virtual QList<Voice> voices() = 0;
    // By its place in the list.
    virtual void choose(qsizetype voice) = 0;
    // Rate and pitch go from -1 to 1; 0 is the voice's own.
    virtual void say(const QString& text, double rate, double pitch) = 0;
    virtual void stop() = 0;
};

class DesktopSpeechMaker {
public:
    virtual ~DesktopSpeechMaker() = default;
    // It lives on the calling thread, and tells when it begins to speak and when it is silent.
    virtual std::unique_ptr<DesktopSpeech> make(std::function<void(bool isSpeaking)> tell) const = 0;
};

}

Q_DECLARE_INTERFACE(reader::DesktopSpeechMaker, "reader.DesktopSpeech")
