/*
 * Speaks texts with the speech engine of Qt and reports when speech starts and ends. The module
 * makes one QtSpeech per caller, and each has its own engine. voices() fills the table that
 * choose() looks up, so it has to run first; say() then uses the chosen voice.
 */
#include "speech/desktop_speech.h"

#include <QTextToSpeech>
#include <QVoice>

namespace reader {

namespace {

class QtSpeech : public DesktopSpeech {
public:
    explicit QtSpeech(const std::function<void(bool)>& tell)
    {
        QObject::connect(&m_speech, &QTextToSpeech::stateChanged, &m_speech, [tell](QTextToSpeech::State state) {
            // Speaking tells true and Ready tells false; other states, such as an error, are not
            // passed on.
            if (state == QTextToSpeech::Speaking || state == QTextToSpeech::Ready)
                tell(state == QTextToSpeech::Speaking);
        });
    }

    QList<Voice> voices() override
    {
        QList<Voice> voices;
        m_voices.clear();
        for (const QLocale& locale : m_speech.availableLocales()) {
            // The engine lists voices only for its current locale, so each locale is set in turn.
            // Afterwards the last one stays set until choose() is called.
            m_speech.setLocale(locale);
            for (const QVoice& voice : m_speech.availableVoices()) {
                // Both lists grow together, so that an index into the returned list also fits
                // m_voices.
                m_voices.append({locale, voice});
                voices.append({locale, voice.name()});
            }
        }
        return voices;
    }

    void choose(qsizetype voice) override
    {
        // The locale goes first, because changing it makes the engine pick a voice of its own.
        m_speech.setLocale(m_voices[voice].first);
        m_speech.setVoice(m_voices[voice].second);
    }

    void say(const QString& text, double rate, double pitch) override
    {
        m_speech.setRate(rate);
        m_speech.setPitch(pitch);
        m_speech.say(text);
    }

    // Never pause(): every program would stay mute, the screen reader too.
    void stop() override { m_speech.stop(QTextToSpeech::BoundaryHint::Immediate); }

private:
    QTextToSpeech m_speech;
    QList<std::pair<QLocale, QVoice>> m_voices;
};

}

class DesktopSpeechModule : public QObject, public DesktopSpeechMaker {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID "reader.DesktopSpeech")
    Q_INTERFACES(reader::DesktopSpeechMaker)

public:
    std::unique_ptr<DesktopSpeech> make(std::function<void(bool)> tell) const override
    {
        return std::make_unique<QtSpeech>(tell);
    }
};

}

#include "desktop_speech.moc"
