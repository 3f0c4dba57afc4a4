/*
 * Checks the speech models: voices read from several JSON shapes, the choice of a voice when none
 * is stored, providers with their voice groups, and the patterns that find roles in a text.
 * storedVoice replaces the global factory TtsImpl::make with one that hands out a fake engine, and
 * the replacement stays in place for the slots after it. Providers fetched with byApi are shared,
 * so a change to one is seen by later callers.
 */
#include "base/regex.h"
#include "model/role_rule.h"
#include "model/tts_impl.h"
#include "model/tts_provider.h"
#include "model/tts_voice.h"
#include "settings/folder.h"
#include "support/outcome.h"

#include <QDir>
#include <QTest>

using namespace reader;

class SpeechTest : public QObject {
    Q_OBJECT

    static Json json(const char* text) { return parseJson(QByteArray(text)).value(); }
    static TtsVoice voice(const QString& name, const QString& locale)
    {
        TtsVoice voice;
        voice.name = name;
        voice.locale = locale;
        return voice;
    }

    struct Engine : TtsImpl {
        Task<QList<TtsVoice>> getVoices() override { co_return QList<TtsVoice>(voices); }
    };

private slots:
    void voiceIds()
    {
        // A plain id is kept and a number becomes text, but "a-b" is replaced by its MD5 hash.
        // Without an id the hash is made from api, hyphen, name and description, as in "seed-AB".
        const auto idOf = [](const char* text) { return TtsVoice::fromJson(json(text)).id; };
        QCOMPARE(idOf(R"({"id":"abc123"})"), "abc123");
        QCOMPARE(idOf(R"({"id":12})"), "12");
        QCOMPARE(idOf(R"({"id":"a-b"})"), md5("a-b"));
        QCOMPARE(idOf(R"({"api":"seed","name":"A","description":"B"})"), md5("seed-AB"));
        // A string that holds no valid JSON doesn't throw. It gives a default voice, whose api is
        // system and whose name is empty.
        QCOMPARE(TtsVoice::fromJson(Json("{bad json}")).id, md5("system-"));
        QCOMPARE(TtsVoice::fromEdgeJson(json(R"({"Name":"N","Locale":"zh-CN"})")).id, md5("azure-N"));
    }

    void voiceJson()
    {
        const TtsVoice voice = TtsVoice::fromJson(json(
            R"({"id":"a","name":"n","api":"http","customOrder":"3","lastUpdateTime":5,"person":null,"enabledCookieJar":"x"})"));
        // Numbers are written as text, and the null person and the unreadable cookie flag both end
        // up as "0". The text itself can be read back, as the next check shows.
        const QString text = R"({"id":"a","name":"n","api":"http","customOrder":"3","concurrentRate":"0","enabledCookieJar":"0",)"
                             R"("lastUpdateTime":"5","person":"0"})";
        QCOMPARE(voice.toJsonString(), text);
        QCOMPARE(TtsVoice::fromJson(Json(text)).toJsonString(), text);
        QVERIFY_THROWS_EXCEPTION(std::exception, TtsVoice::fromJson(json(R"({"url":1})")));
        // Voices are equal without equal names, but not across different apis. The hash has to
        // follow the same rule.
        TtsVoice other = voice;
        other.name = "m";
        QVERIFY(voice == other && qHash(voice) == qHash(other));
        other.api = TtsApi::seed;
        QVERIFY(!(voice == other));
        QVERIFY(voice.canEdit() && !other.canEdit());
    }

    void vendorLists()
    {
        const auto xunfei = TtsVoice::fromXunfeiJson(
            json(R"({"id":{"code":"x4"},"desc":"D","languages":"zh","characteristic":"F"})"), TtsApi::xunfei);
        QCOMPARE(xunfei.id, md5("x4"));
        QCOMPARE(xunfei.showName(), "(F)D");
        // Must come before the call that logs it. The test also fails if the warning doesn't
        // appear.
        QTest::ignoreMessage(QtWarningMsg, "xunfei voice error: \"languages\" holds no text");
        // The wrong type of languages stops the reading with a warning, but the name read so far
        // is kept.
        QCOMPARE(TtsVoice::fromXunfeiJson(json(R"({"id":{"code":"x"},"desc":"D","languages":1})"), TtsApi::xunfei).name, "D");

        const auto engine = TtsVoice::fromEngineJson(json(R"({"voiceId":"v","language":["zh","en"]})"), TtsApi::mimo);
        QCOMPARE(engine.locale, "zh,en");
        // A value that is no object gives an empty voice, while an object whose language is text
        // instead of a list throws.
        QCOMPARE(TtsVoice::fromEngineJson(json("3"), TtsApi::mimo).id, "");
        QVERIFY_THROWS_EXCEPTION(std::exception, TtsVoice::fromEngineJson(json(R"({"language":"zh"})"), TtsApi::mimo));
    }

    void storedVoice()
    {
        const auto name = [](const char* text) { return await(TtsVoice::fromString(text)).name; };
        QCOMPARE(name(R"({"id":"a","name":"n"})"), "n");
        // A stored voice without a name is still used as it is. Only the empty text below leads to
        // a choice among the engine's voices.
        QCOMPARE(name(R"({"id":"a"})"), "");
        TtsImpl::make = [](TtsProvider&) {
            const auto engine = std::make_shared<Engine>();
            engine->voices = {voice("en", "en-US"), voice("hk", "zh-HK"), voice("cn", "zh-CN")};
            return engine;
        };
        // zh-CN is preferred although it comes last in the list. With it removed zh-HK is taken,
        // and after that the first voice left.
        QCOMPARE(name(""), "cn");
        // A reference into the shared provider's engine, so removing a voice here changes what the
        // next call of name finds.
        auto& voices = TtsProvider::byApi(TtsApi::system)->impl->voices;
        voices.removeLast();
        QCOMPARE(name(""), "hk");
        voices.removeLast();
        QCOMPARE(name(""), "en");
    }

    void providers()
    {
        // An unknown api falls back to system, but the other fields, such as the key, are kept.
        const auto unknown = TtsProvider::fromJson(json(R"({"api":"nosuchkind","apiKey":"k"})"));
        QCOMPARE(unknown->api, TtsApi::system);
        QCOMPARE(unknown->toString(),
            R"({"api":"system","appId":"","apiKey":"k","apiSecret":"","region":"","apiUrl":"","reserved":""})");
        QCOMPARE(TtsProvider::byApi(TtsApi::google)->api, TtsApi::google);
        QCOMPARE(TtsProvider::byApi(TtsApi::google), TtsProvider::byApi(TtsApi::google));
        QCOMPARE(TtsProvider::supports().size(), 10);

        const auto own = TtsProvider::withApi(TtsApi::openaiCompatible);
        QCOMPARE(own->showName(), "tts_provider_api_openaiCompatible");
        // For this api the region field holds the name to show. While it is empty, a translation
        // key is shown.
        own->region = "My TTS";
        QCOMPARE(own->showName(), "My TTS");
        QCOMPARE(own->requires_().size(), 3);
    }

    void voiceGroups()
    {
        TtsProvider provider({.api = TtsApi::azure});
        QCOMPARE(provider.showGroup(), "");
        // A locale can list several languages, also with a full-width comma. Voice b therefore
        // counts in zh-CN and in en-US, but once in group_all. The Chinese groups come before
        // en-US, although en-US was met first.
        TtsProviderExt::groupVoices(provider, {voice("a", "en-US"), voice("b", "zh-CN， en-US"), voice("c", "粤语")});
        QCOMPARE(provider.groups, (QStringList {"group_all", "zh-CN", "粤语", "en-US"}));
        QCOMPARE(provider.groupVoices["en-US"].size(), 2);
        QCOMPARE(provider.groupVoices["group_all"].size(), 3);
        QCOMPARE(provider.showGroup(), "zh-CN");
        // reserved holds the chosen group. While it is empty, zh-CN was shown in preference to
        // group_all.
        provider.reserved = "en-US";
        QCOMPARE(provider.showGroup(), "en-US");

        // With a single group, group_all would repeat it and is left out.
        TtsProviderExt::groupVoices(provider, {voice("a", "en-US")});
        QCOMPARE(provider.groups, QStringList {"en-US"});

        // The empty group takes every voice in.
        TtsProviderExt::groupVoices(provider, {voice("a", ""), voice("b", "en")});
        QCOMPARE(provider.groupVoices[""].size(), 2);
    }

    void offlineModels()
    {
        FsEntities::initDirs();
        const QDir models(Folder::onnx().directory());
        // Each directory is a model and becomes a group. matcha-zh is made first but listed
        // second, so the groups are sorted by name.
        QVERIFY(models.mkpath("matcha-zh") && models.mkpath("kokoro"));
        TtsProvider provider({.api = TtsApi::onnx});
        TtsProviderExt::loadOnnxGroups(provider);
        QCOMPARE(provider.groups, (QStringList {"kokoro", "matcha-zh"}));
        QVERIFY(!provider.needVocoder());
        // The chosen group decides about the vocoder. Before this line nothing was chosen and the
        // answer was no.
        provider.reserved = "matcha-zh";
        QVERIFY(provider.needVocoder());
    }

    void roles()
    {
        QCOMPARE(RoleRule::defaults().size(), 8);
        for (const RoleRule& rule : RoleRule::defaults()) {
            QVERIFY(Regex(rule.regex).isValid());
            QCOMPARE(RoleRule::fromJson(rule.toJson()).toString(), rule.toString());
        }
        // The lengths pin these long patterns: a character lost or added shows up here. An
        // intended change needs a new number.
        QCOMPARE(RoleRule::maleRole().regex.size(), 1375);
        QCOMPARE(RoleRule::femaleRole().regex.size(), 953);
        // Gives empty text when nothing matches, so an expected "" below means no match.
        const auto find = [](const RoleRule& rule, const QString& text) {
            const auto match = Regex(rule.regex).match(text);
            return match ? match->text() : QString();
        };
        // The surname 欧阳 has two characters, and the match stops before the verb 道. A surname
        // alone, like 张 below, is not enough.
        QCOMPARE(find(RoleRule::femaleRole(), "只见欧阳雪道"), "欧阳雪");
        QCOMPARE(find(RoleRule::maleRole(), "张伟"), "张伟");
        QCOMPARE(find(RoleRule::maleRole(), "张"), "");
        // What follows the pronoun decides: a voice counts and a hand doesn't. The match itself
        // still holds only 她.
        QCOMPARE(find(RoleRule::femaleYouth(), "她的手"), "");
        QCOMPARE(find(RoleRule::femaleYouth(), "她的声音"), "她");
        // A missing activate key is read as false, although a newly built rule has it on.
        QVERIFY(!RoleRule::fromJson(json(R"({"id":"a"})")).activate);
        QVERIFY(RoleRule().toString().startsWith("RoleRule {id: , activate: true, group: , isAbstract: false, "));
    }

private:
    // Computes the expected ids in the test itself, in lower case hex. It is not a slot, so Qt
    // Test doesn't run it.
    static QString md5(const QByteArray& text) { return QCryptographicHash::hash(text, QCryptographicHash::Md5).toHex(); }
};

QTEST_GUILESS_MAIN(SpeechTest)
#include "speech_test.moc"
