/*
 * Sends text through the speech providers' engines to a test site and checks both the sound that
 * comes back and the requests that went out. An account from account() becomes a voice in
 * voiceOf(), and spokenBy() waits for that voice's engine and then for its audio. The library, the
 * site and the fake screen are shared, so init() resets them before each test and each data row;
 * that is why requests, accounts and questions can be compared with absolute numbers. Tests that
 * change process-wide settings put them back when they end.
 */
#include "model/tts_source.h"
#include "script/js_engine.h"
#include "settings/prefs_read_control.h"
#include "settings/trans.h"
#include "speech/sound_files.h"
#include "speech/speech_voices.h"
#include "speech/tts_provider_ext.h"
#include "store/library.h"
#include "store/tts_provider_dbm.h"
#include "store/tts_voice_dbm.h"
#include "support/fake_screen.h"
#include "support/outcome.h"
#include "support/sound.h"
#include "support/test_site.h"

#include <QTest>

using namespace reader;
using Answer = TestSite::Answer;

class EnginesTest : public QObject {
    Q_OBJECT

    TestSite m_site;

    TtsProviderPtr account(TtsApi api) const
    {
        const TtsProviderPtr provider = TtsProvider::withApi(api);
        provider->apiUrl = m_site.url("/speech");
        provider->appKey = "secret";
        provider->region = "My service";
        return provider;
    }
    // The answer's encoding goes into voiceType and the path to the sound inside the answer into
    // status. jsLib is the request body, in which {{text}} is replaced by the words to speak.
    static TtsVoice voiceOf(const TtsProviderPtr& provider, const QString& type, const QString& path)
    {
        TtsVoice voice = TtsVoice::ofApi(provider->api);
        voice.name = "Voice";
        voice.url = provider->apiUrl;
        voice.jsLib = R"({"input":"{{text}}"})";
        voice.voiceType = type;
        voice.status = path;
        return voice;
    }
    // Two waits are needed: one for the engine that fits the voice, one for the sound it fetches.
    static QByteArray spokenBy(const TtsVoice& voice, const QString& text)
    {
        return await((await(TtsProviderExt::engineOf(voice)))->audio(voice, text, {}));
    }

private slots:
    void initTestCase()
    {
        openLibrary();
        JsEngine::loadPresetJs();
    }
    void init()
    {
        emptyLibrary();
        FakeScreen::install();
        m_site.forget();
    }

    // Each row gives the same tone in another wrapping. The first answers with bare sound although
    // a path is set and the type says JSON, and the second spells the encoding with a capital;
    // both must still work.
    void compatibleReplies_data()
    {
        QTest::addColumn<QString>("type");
        QTest::addColumn<QString>("path");
        QTest::addColumn<QByteArray>("answer");
        const QByteArray tone = toneOf(0.01);
        QTest::newRow("sound") << "base64" << "$.audio" << tone;
        QTest::newRow("base64") << "Base64" << "$.audio" << "{\"audio\":\"" + tone.toBase64() + "\"}";
        // 30 bytes make 40 base64 characters without padding, so the two parts give the same bytes
        // whether they are joined before or after decoding.
        QTest::newRow("in parts") << "base64" << "$.parts[*]"
                                  << "{\"parts\":[\"" + tone.first(30).toBase64() + "\",\"" + tone.sliced(30).toBase64() + "\"]}";
        QTest::newRow("hex") << "hex" << "$.data.audio" << "{\"data\":{\"audio\":\"" + tone.toHex() + "\"}}";
        QTest::newRow("url") << "url" << "$.url" << "{\"url\":\"" + m_site.url("/sound").toUtf8() + "\"}";
    }
    void compatibleReplies()
    {
        QFETCH(QString, type);
        QFETCH(QString, path);
        QFETCH(QByteArray, answer);
        m_site.on("/speech", Answer(answer, "application/json"));
        m_site.on("/sound", Answer(toneOf(0.01), "audio/wav"));
        // Quotes, a backslash and a line break would each spoil the JSON body if put in unescaped.
        // Parsing the body the site received and comparing its input with these words shows that
        // they arrive unchanged.
        const QString words = "\"好\" \\ & 50%\n";
        for (const TtsApi api : {TtsApi::openaiCompatible, TtsApi::anthropicCompatible}) {
            const TtsProviderPtr provider = account(api);
            QVERIFY(await(TtsProviderExt::save(provider, nullptr)));
            QCOMPARE(spokenBy(voiceOf(provider, type, path), words), toneOf(0.01));
            const TestSite::Request request = m_site.requests("/speech").last();
            QCOMPARE(textOf(at(parseJson(QString::fromUtf8(request.body)).value(), "input")), words);
            // The two kinds of account send the key differently: as "Bearer secret" in
            // authorization, or as plain "secret" in x-api-key. The other header has to be empty
            // in each case.
            const bool isFirst = api == TtsApi::openaiCompatible;
            QCOMPARE(request.headers.value("authorization"), isFirst ? "Bearer secret" : "");
            QCOMPARE(request.headers.value("x-api-key"), isFirst ? "" : "secret");
        }
        // Only the "url" row leads to a second request, for the sound itself, and the key must not
        // go along with it. For the other rows this loop has nothing to visit.
        for (const auto& request : m_site.requests("/sound"))
            QVERIFY(!request.headers.contains("authorization") && !request.headers.contains("x-api-key"));
    }

    void aSecondAccountStaysApart()
    {
        auto& screen = FakeScreen::install();
        const TtsProviderPtr first = account(TtsApi::openaiCompatible), second = account(TtsApi::openaiCompatible);
        QVERIFY(await(TtsProviderExt::save(first, nullptr)));
        // Same kind and same address as the first, so it is refused with a single toast. With "2"
        // added to the address it is accepted below.
        QVERIFY(!await(TtsProviderExt::save(second, nullptr)));
        QCOMPARE(screen.toasts.size(), 1);
        second->apiUrl += "2";
        QVERIFY(await(TtsProviderExt::save(second, nullptr)));
        QCOMPARE(await(Dbm::ttsProvider().gets()).size(), 2);
        QCOMPARE(await(TtsProviderExt::offered()).size(), 4);
        // A changed one may keep its address, but not take another's.
        second->region = "Other";
        // The second argument is the account being replaced, which is why its own address doesn't
        // count as taken. The account moved below carries the first one's address and is refused
        // even as a replacement.
        QVERIFY(await(TtsProviderExt::save(second, second)));
        const TtsProviderPtr moved = account(TtsApi::openaiCompatible);
        QVERIFY(!await(TtsProviderExt::save(moved, second)));
    }

    void chosenVoicesStayInStep()
    {
        bool hasScreenReader = false;
        // Chosen voices are kept apart for use with and without a screen reader. The lambda reads
        // the local variable at each call, so changing that variable switches between the two.
        PrefsReadControl::setAccessibleNavigation([&] { return hasScreenReader; });
        TtsVoice voice = TtsVoice::ofApi(TtsApi::http);
        voice.name = "Voice";
        voice.url = "http://a.b/1";
        voice = await(SpeechVoices::save(voice, true));
        // Another of that name is a voice of its own.
        QVERIFY(await(SpeechVoices::save(voice, true)).id != voice.id);
        // Choosing the voice once in each mode fills both settings. The later edit and removal
        // must then reach both, not just the one in use at that moment.
        await(SpeechVoices::choose(voice));
        hasScreenReader = true;
        await(SpeechVoices::choose(voice));
        voice.url = "http://a.b/2";
        await(SpeechVoices::save(voice, false));
        for (const bool isOn : {true, false}) {
            hasScreenReader = isOn;
            QCOMPARE(await(SpeechVoices::chosen()).url, "http://a.b/2");
        }
        await(SpeechVoices::remove({voice.id}));
        QCOMPARE(PrefsReadControl::speechVoice(), "");
        QCOMPARE(PrefsReadControl::speechAccessibleVoice(), "");
        // The former lambda refers to a variable that ends with this test, so it is replaced
        // before returning.
        PrefsReadControl::setAccessibleNavigation([] { return false; });
    }

    // An edited voice gets a new sound; a service that answers something else gets none.
    void keepsSounds()
    {
        m_site.on("/say", Answer(toneOf(0.01), "audio/wav"));
        m_site.on("/page", Answer("<html>You are out of credit</html>"));
        m_site.on("/json", Answer(R"({"error":"busy"})", "audio/mpeg"));
        TtsVoice voice = TtsVoice::ofApi(TtsApi::http);
        // Takes the voice by reference, so a header set later counts for the fetches after it.
        // Each call has a SoundFetcher of its own; a sound found again must therefore have been
        // kept outside that object.
        const auto fetch = [&](const QString& url) {
            voice.url = m_site.url(url + "{{speakText}}");
            SoundFetcher sounds;
            const auto sound = [](Deferred<QString> sound) -> Task<QString> { co_return co_await sound; };
            return await(sound(sounds.soundOf(await(TtsProviderExt::engineOf(voice)), voice, "a")));
        };
        const QString first = fetch("/say?a=1&t=");
        QCOMPARE(fetch("/say?a=1&t="), first);
        // Two fetches, one request: the second was answered from what was kept. A changed address
        // or header gives another result below.
        QCOMPARE(m_site.count("/say"), 1);
        QVERIFY(fetch("/say?a=2&t=") != first);
        voice.header = R"({"X-Key":"1"})";
        QVERIFY(fetch("/say?a=1&t=") != first);
        QCOMPARE(m_site.requests("/say").last().headers.value("x-key"), "1");
        for (const char* path : {"/page?t=", "/json?t="}) {
            for (int i = 0; i < 2; ++i)
                QVERIFY_THROWS_EXCEPTION(Error, fetch(path));
        }
        // Two paths, fetched twice each, make 4 requests, so a failed answer isn't kept and the
        // next try asks the service again.
        QCOMPARE(m_site.count("/page") + m_site.count("/json"), 4);
    }

    // Once for all voices there.
    void askForServersAtHome()
    {
        Trans::setLocale({"zh", "CN"});
        SourceHosts::s_reachAll = false;
        // Restores the setting also when a failed check leaves the test early.
        const auto opened = qScopeGuard([] { SourceHosts::s_reachAll = true; });
        FakeScreen& screen = FakeScreen::install();
        m_site.on("/say", Answer(toneOf(0.01), "audio/wav"));
        TtsVoice voice = TtsVoice::ofApi(TtsApi::http);
        voice.name = "Voice";
        voice.url = "@js:'" + m_site.url("/say?t=") + "' + speakText";
        // A no holds until the user wants to hear a voice again.
        for (int i = 0; i < 2; ++i)
            QVERIFY_THROWS_EXCEPTION(HttpError, spokenBy(voice, "a"));
        QCOMPARE(m_site.count(), 0);
        screen.answer = 1;
        SourceHosts::openVoices();
        QCOMPARE(spokenBy(voice, "a"), toneOf(0.01));
        // One question for the refusal and one after openVoices(). The second attempt in the loop
        // above therefore failed without asking again.
        QCOMPARE(screen.questions.size(), 2);
        QVERIFY2(screen.questions.last().contains(voice.name), qPrintable(screen.questions.last()));
        // Another way to write the address, but the same server, so the count of questions stays
        // at 2.
        voice.url = m_site.url("/say?t={{speakText}}");
        QCOMPARE(spokenBy(voice, "a"), toneOf(0.01));
        QCOMPARE(screen.questions.size(), 2);

        // The provider gives it another address each day.
        const SourceHosts hosts(std::make_unique<TtsSource>().get());
        QVERIFY(await(SourceHosts::askFor(hosts, {"tts.example.com", 8080, "2001:db8:1::7"})));
        // The consent holds for the name and port, whatever address the name leads to:
        // 2001:db8:2::7 passes on port 8080, but the same on port 80 doesn't.
        QVERIFY(hosts.mayReach({"tts.example.com", 8080, "2001:db8:2::7"}));
        QVERIFY(!hosts.mayReach({"tts.example.com", 80, "2001:db8:2::7"}));
    }
};

QTEST_GUILESS_MAIN(EnginesTest)
#include "engines_test.moc"
