#include "speech/speech_device.h"

#include "base/module.h"
#include "speech/desktop_speech.h"

#include <QHash>
#include <QLibrary>
#include <QProcess>

#include <algorithm>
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

// espeak-ng 1.51, which Debian 12 has, reads Chinese out as English, "mei four" for 妹, unless Latin letters count as Pinyin. Its
// variants forget that after their first words.
bool spellsChinese()
{
    using Info = const char* (*)(const char** folder);
    const auto info = reinterpret_cast<Info>(QLibrary::resolve(u"espeak-ng"_qs, 1, "espeak_Info"));
    return info && QByteArray(info(nullptr)).startsWith("1.51");
}

// The voice of that place, or the one that speaks in its stead. Later versions speak alike with both.
qsizetype speakerOf(const QList<DesktopSpeech::Voice>& voices, qsizetype place)
{
    const QString better = QString(voices[place].name).replace(u"latin as English"_qs, u"latin as Pinyin"_qs);
    const auto found = std::ranges::find(voices, better, &DesktopSpeech::Voice::name);
    return found == voices.end() ? place : found - voices.begin();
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

class DesktopDevice : public SpeechDevice {
public:
    DesktopDevice()
    {
        startServer();
        m_speech = loadModule<DesktopSpeechMaker>(u"desktop_speech"_qs).make([this](bool isSpeaking) {
            if (isSpeaking)
                emit speaking();
            else
                emit silent();
        });
    }

    QList<TtsVoice> voices() override
    {
        QList<TtsVoice> voices;
        const QList<DesktopSpeech::Voice> known = m_speech->voices();
        const bool isSpelling = spellsChinese();
        for (qsizetype i = 0; i < known.size(); ++i) {
            const auto& [locale, name] = known[i];
            if (!isWorthListing(name) || (isSpelling && name.contains(u"Mandarin") && name.contains(u'+')))
                continue;
            TtsVoice voice = TtsVoice::ofApi(TtsApi::system);
            voice.name = name;
            voice.identifier = locale.name() + '/' + name;
            voice.displayName = QString(name).replace(u"+female"_qs, u" ♀ "_qs);
            voice.locale = localeOf(locale, name);
            voice.fillId();
            m_voices.insert(voice.id, speakerOf(known, i));
            voices += voice;
        }
        return voices;
    }

    void say(const Words& words) override
    {
        if (const auto voice = m_voices.constFind(words.voice.id); voice != m_voices.cend() && words.voice.id != m_current) {
            m_speech->choose(*voice);
            m_current = words.voice.id;
        }
        // Rate and pitch are no factors there: with the usual engine these are double and half the speed in Chinese.
        const double octaves = std::log2(std::max(words.speed, 0.1));
        m_speech->say(words.text, std::clamp(octaves * (octaves > 0 ? 0.5 : 0.94), -1., 1.),
            std::clamp(std::log2(std::max(words.pitch, 0.1)), -1., 1.));
    }

    void stop() override { m_speech->stop(); }

private:
    std::unique_ptr<DesktopSpeech> m_speech;
    // The voices' places in the desktop's list, by their ids.
    QHash<QString, qsizetype> m_voices;
    QString m_current;
};

}

std::function<std::unique_ptr<SpeechDevice>()> SpeechDevice::make = [] { return std::make_unique<DesktopDevice>(); };

}
