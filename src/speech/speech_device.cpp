#include "speech/speech_device.h"

#include <QHash>
#include <QProcess>
#include <QTextToSpeech>
#include <QVoice>

#include <clocale>
#include <cmath>
#include <locale.h>

namespace reader {

namespace {

// Qt doesn't know the code "cmn", and lists Mandarin under no language.
QString localeOf(const QLocale& locale, const QString& name)
{
    if (locale != QLocale::c())
        return locale.bcp47Name();
    return name.contains(u"Mandarin") ? u"zh-CN"_qs : name.contains(u"Chinese") ? u"zh"_qs : QString();
}

// Each voice comes once more for every one of a hundred variants. Some languages have only men among their plain ones.
bool isWorthListing(const QString& name)
{
    const qsizetype plus = name.indexOf(u'+');
    return plus < 0 || (name.size() == plus + 8 && name.sliced(plus).startsWith(u"+female") && name.back().isDigit());
}

// The server, which the first voice starts, ends at once in a language that isn't installed.
void startServer()
{
    const locale_t locale = newlocale(LC_ALL_MASK, "", nullptr);
    if (locale)
        return freelocale(locale);
    QProcess server;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(u"LC_ALL"_qs, u"C.UTF-8"_qs);
    server.setProcessEnvironment(environment);
    server.start(u"speech-dispatcher"_qs, {u"--spawn"_qs});
    server.waitForFinished(5000);
}

class QtDevice : public SpeechDevice {
public:
    QtDevice()
    {
        startServer();
        m_speech = std::make_unique<QTextToSpeech>();
        connect(m_speech.get(), &QTextToSpeech::stateChanged, this, [this](QTextToSpeech::State state) {
            if (state == QTextToSpeech::Speaking)
                emit speaking();
            else if (state == QTextToSpeech::Ready)
                emit silent();
        });
    }

    QList<TtsVoice> voices() override
    {
        QList<TtsVoice> voices;
        for (const QLocale& locale : m_speech->availableLocales()) {
            m_speech->setLocale(locale);
            for (const QVoice& known : m_speech->availableVoices()) {
                if (!isWorthListing(known.name()))
                    continue;
                TtsVoice voice = TtsVoice::ofApi(TtsApi::system);
                voice.name = known.name();
                voice.identifier = locale.name() + '/' + known.name();
                voice.displayName = QString(known.name()).replace(u"+female"_qs, u" ♀ "_qs);
                voice.locale = localeOf(locale, known.name());
                voice.fillId();
                m_voices.insert(voice.id, {locale, known});
                voices += voice;
            }
        }
        return voices;
    }

    void say(const Words& words) override
    {
        if (const auto voice = m_voices.constFind(words.voice.id); voice != m_voices.cend() && words.voice.id != m_current) {
            m_speech->setLocale(voice->first);
            m_speech->setVoice(voice->second);
            m_current = words.voice.id;
        }
        // Neither is a factor: with the usual engine these are double and half the speed.
        const double octaves = std::log2(std::max(words.speed, 0.1));
        m_speech->setRate(std::clamp(octaves * (octaves > 0 ? 0.73 : 0.94), -1., 1.));
        m_speech->setPitch(std::clamp(std::log2(std::max(words.pitch, 0.1)), -1., 1.));
        m_speech->say(words.text);
    }

    // Never pause(): every program would stay mute, the screen reader too.
    void stop() override { m_speech->stop(QTextToSpeech::BoundaryHint::Immediate); }

private:
    std::unique_ptr<QTextToSpeech> m_speech;
    QHash<QString, std::pair<QLocale, QVoice>> m_voices;
    QString m_current;
};

}

std::function<std::unique_ptr<SpeechDevice>()> SpeechDevice::make = [] { return std::make_unique<QtDevice>(); };

}
