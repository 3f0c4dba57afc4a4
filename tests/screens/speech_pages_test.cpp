// The pages around reading aloud: voices are added, heard and chosen, and speak the roles.
#include "screens/speech/provider_edit_logic.h"
#include "screens/speech/role_edit_logic.h"
#include "screens/speech/roles_logic.h"
#include "screens/speech/voice_edit_logic.h"
#include "screens/speech/voices_logic.h"
#include "settings/prefs_read_control.h"
#include "speech/audio_player.h"
#include "speech/speech_voices.h"
#include "store/dbm.h"
#include "store/tts_provider_dbm.h"
#include "store/tts_voice_dbm.h"
#include "support/actions.h"
#include "support/fake_voice.h"
#include "support/program.h"
#include "support/sound.h"
#include "support/test_site.h"
#include "ui/navigation/navigator.h"

#include <QTest>

using namespace reader;

// The tests run in order in one program, and cleanup() closes only the pages. Voices, services and
// the chosen narrator stay in the database, so a later test starts with what an earlier one added.
// For example, the service from accountKeepsItsVoices() is one of the two that roleGetsItsVoice()
// expects.
class SpeechPagesTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        QVERIFY(FsEntities::documentsPath().contains(u"/tests/home/"));
        // The fake voice takes the place of the desktop's before the program starts, so the only
        // name in its list is "Fake".
        FakeVoice::install();
        // Played sound goes to a null output, so the tests need no audio device.
        AudioPlayer::output = "null";
        startProgram();
        m_site.on("/say", TestSite::Answer(toneOf(0.2), "audio/wav"));
        Navigator::shared().open(u"/mine"_qs);
    }
    void cleanup()
    {
        // The first route, "/mine", stays open as the ground for the next test.
        while (Navigator::shared().routes().size() > 1)
            Navigator::shared().close();
    }

    void voiceIsTypedTriedAndChosen()
    {
        auto& voices = open<VoicesLogic>(u"/speech/voice"_qs);
        QTRY_COMPARE(namesIn(voices), QStringList({"Fake"}));
        voices.addVoice();
        auto* form = Logic::find<VoiceEditLogic>();
        QVERIFY(form && form->isNew() && form->isHttp());
        EditedVoice typed = form->voice();
        // The blank at the end is deliberate: commit() trims it, so the list below shows the name
        // without it.
        typed.name = u"小站 "_qs;
        typed.url = m_site.url("/say?text={{speakText}}");
        form->setVoice(typed);
        form->tryVoice();
        // Trying the voice really asks the service, once. The form is committed only after the
        // trial has ended.
        QTRY_COMPARE(m_site.requests("/say").size(), 1);
        QTRY_VERIFY(!form->isTrying());
        form->commit();
        // The page shows the service to which it was added.
        QTRY_COMPARE(namesIn(voices), QStringList({u"小站"_qs}));
        const QString id = idOf(voices, 0);
        voices.choose(id);
        QTRY_COMPARE(await(SpeechVoices::chosen()).id, id);

        // Another one of the same name stays beside it.
        await(SpeechVoices::save(typed, true));
        QTRY_COMPARE(voices.editor()->list()->count(), 2);

        // It comes while another service is shown, and doesn't hide those whose language nobody knows.
        voices.setProvider(0);
        QTRY_COMPARE(namesIn(voices), QStringList({"Fake"}));
        TtsVoice imported = TtsVoice::ofApi(TtsApi::http);
        imported.id = u"imported"_qs;
        imported.name = u"晓晓"_qs;
        imported.locale = u"zh-CN"_qs;
        await(Dbm::ttsVoice().upsertAll({imported}));
        // The page shows another service, so there is no change to wait for; the time only lets
        // the page take notice of the import.
        QTest::qWait(500);
        voices.setProvider(1);
        // The voice with a known language comes first, the two without one follow and are still
        // shown.
        QTRY_COMPARE(namesIn(voices), QStringList({u"晓晓"_qs, u"小站"_qs, u"小站 "_qs}));
        // Groups carry the readable name of the language, not its code.
        QCOMPARE(voices.groups().last(), languageName(imported.locale));
        QVERIFY(!voices.groups().contains(imported.locale));
        await(SpeechVoices::remove({imported.id}));
    }

    void accountKeepsItsVoices()
    {
        auto& voices = open<VoicesLogic>(u"/speech/voice"_qs);
        QTRY_COMPARE(voices.providers().size(), 2);
        run(voices.menu(), "tts_provider_add");
        auto& form = *Logic::find<ProviderEditLogic>();
        EditedProvider typed = form.provider();
        typed.region = u"我的服务"_qs;
        // The blanks around the address must be gone by the time a voice takes it over further
        // down.
        typed.apiUrl = u" https://a.b/speech "_qs;
        typed.appKey = u"secret"_qs;
        form.setProvider(typed);
        form.commit();
        QTRY_COMPARE(voices.providers().size(), 3);
        QCOMPARE(voices.providers().last(), u"我的服务"_qs);
        // The new service is the last of three and is shown at once, so addVoice() right after it
        // adds to this one.
        QCOMPARE(voices.provider(), 2);
        voices.addVoice();
        auto* voice = Logic::find<VoiceEditLogic>();
        QVERIFY(voice && !voice->isHttp());
        // The new voice starts with the address and the voice type of its service, so the user
        // needn't type them again.
        QCOMPARE(voice->voice().url, u"https://a.b/speech"_qs);
        QCOMPARE(voice->voice().voiceType, u"base64"_qs);
    }

    // It comes from somebody whose service isn't known here.
    void sharedVoiceTellsWhatItNeeds()
    {
        auto& voices = open<VoicesLogic>(u"/speech/voice"_qs);
        QTRY_VERIFY(voices.providers().size() >= 2);
        const qsizetype before = voices.providers().size();
        TtsVoice shared = TtsVoice::ofApi(TtsApi::openaiCompatible);
        shared.name = u"远方"_qs;
        shared.url = u"https://c.d/speech"_qs;
        shared.voiceType = u"base64"_qs;
        await(Dbm::ttsVoice().upsertAll({shared}));
        // Counted from what was there before, since earlier tests leave their services behind.
        QTRY_COMPARE(voices.providers().size(), before + 1);
        QTRY_COMPARE(namesIn(voices), QStringList({u"远方"_qs}));
        QCOMPARE(voices.tips(), u"tts_provider_needsAccount"_qs);
        // Without an account this opens the form, already filled with the address of the voice, so
        // only the key is missing.
        voices.choose(idOf(voices, 0));
        auto* account = Logic::find<ProviderEditLogic>();
        QVERIFY(account);
        EditedProvider typed = account->provider();
        QCOMPARE(typed.apiUrl, shared.url);
        typed.appKey = u"secret"_qs;
        account->setProvider(typed);
        account->commit();
        QTRY_COMPARE(voices.tips(), QString());
        QTRY_COMPARE(namesIn(voices), QStringList({u"远方"_qs}));

        // Removing the service takes its voices along. Otherwise the voice left behind would make
        // the page list the service again.
        await(TtsProviderExt::remove(await(Dbm::ttsProvider().get(shared.api, shared.url))));
        QVERIFY(await(Dbm::ttsVoice().getsByApi(shared.api, shared.url)).isEmpty());
        QVERIFY(!await(Dbm::ttsProvider().get(shared.api, shared.url)));
    }

    // Goes from the list of roles through the form to the choice of a voice and back. The form
    // keeps its edits while the voice page lies above it, and only commit() adds the role to the
    // list, which grows from 8 to 9.
    void roleGetsItsVoice()
    {
        auto& roles = open<RolesLogic>(u"/speech/roles"_qs);
        QTRY_COMPARE(roles.editor()->list()->count(), 8);
        auto& form = open<RoleEditLogic>(u"/speech/role"_qs, {{u"book"_qs, u"红楼梦"_qs}});
        QCOMPARE(form.role().scope, u"红楼梦"_qs);
        // The second has a bracket that is never closed and is refused as a pattern.
        QVERIFY(RoleEditLogic::isPattern(u"宝玉"_qs) && !RoleEditLogic::isPattern(u"(宝玉"_qs));
        EditedRole role = form.role();
        role.name = u"宝玉"_qs;
        role.regex = u"宝玉"_qs;
        form.setRole(role);
        form.chooseSpeaker(false);
        auto* voices = Logic::find<VoicesLogic>();
        QVERIFY(voices);
        QCOMPARE(voices->role(), u"宝玉"_qs);
        // Each row has voices of its own kind.
        QTRY_COMPARE(voices->providers().size(), 2);
        Navigator::shared().close();
        form.chooseSpeaker(true);
        voices = Logic::find<VoicesLogic>();
        QTRY_COMPARE(voices->providers().size(), 1);
        QTRY_COMPARE(namesIn(*voices), QStringList({"Fake"}));
        // Kept to show that choosing on a page opened for a role changes the role and not the
        // narrator.
        const QString before = PrefsReadControl::speechVoice();
        voices->choose(idOf(*voices, 0));
        QTRY_COMPARE(form.role().speakerName, u"Fake"_qs);
        QCOMPARE(form.role().customSpeakerId, QString());
        // The narrator stays.
        QCOMPARE(PrefsReadControl::speechVoice(), before);
        form.commit();
        QTRY_COMPARE(roles.editor()->list()->count(), 9);
        // The list tells who is heard: the desktop's voices are silent beside others.
        RecordModel* const list = roles.editor()->list();
        int row = 0;
        // The place of the new role isn't fixed. The loop needs it to be in the list, which the
        // awaited count of 9 ensures.
        while (value(list, row, "name") != u"宝玉"_qs)
            ++row;
        QCOMPARE(value(list, row, "speaker"), QString());
        // An empty voice lets the desktop narrate again. The row must then name its speaker right
        // away, as the comparison doesn't wait.
        await(SpeechVoices::choose(TtsVoice()));
        QCOMPARE(value(list, row, "speaker"), u"Fake"_qs);
    }

private:
    // The page must create its logic while it is being opened, since the result is dereferenced
    // without a check.
    template <typename L> static L& open(const QString& route, const RouteParameters& parameters = {})
    {
        Navigator::shared().open(route, {}, parameters);
        return *Logic::find<L>();
    }
    // Reads a cell by the name of its role, as a page would. An unknown name isn't reported: key()
    // then returns 0, which is Qt::DisplayRole.
    static QVariant value(RecordModel* list, int row, const char* role)
    {
        return list->data(list->index(row, 0), list->roleNames().key(role));
    }
    static QString idOf(VoicesLogic& voices, int row) { return value(voices.editor()->list(), row, "voiceId").toString(); }
    static QStringList namesIn(VoicesLogic& voices)
    {
        QStringList names;
        for (int row = 0; row < voices.editor()->list()->count(); ++row)
            names += value(voices.editor()->list(), row, "name").toString();
        return names;
    }

    // Serves "/say" with a short tone for all tests and counts the requests, which shows whether a
    // voice was really asked.
    TestSite m_site;
};

QTEST_MAIN(SpeechPagesTest)
#include "speech_pages_test.moc"
