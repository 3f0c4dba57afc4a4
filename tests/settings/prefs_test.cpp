/*
 * Checks what the preferences make of stored values, including those of a wrong type or out of
 * range, what they store in turn, and what a change or a program start sets off. reading() puts
 * raw JSON into Prefs::box() under a preference's key and asks the preference for it; writing()
 * goes the other way and returns the raw JSON. Prefs::box() and Prefs::accountBox() are shared by
 * all the tests, so init() clears them each time, after initTestCase() has prepared the folders
 * once.
 */
#include "base/events.h"
#include "settings/date_time_ext.h"
#include "settings/folder.h"
#include "settings/net_link.h"
#include "settings/prefs_adverts.h"
#include "settings/prefs_network.h"
#include "settings/prefs_other.h"
#include "settings/prefs_read_action.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"
#include "settings/prefs_read_status.h"
#include "settings/prefs_read_theme.h"
#include "settings/system_effects.h"
#include "settings/trans.h"
#include "support/outcome.h"

#include <QCoroTask>
#include <QTest>

using namespace reader;

namespace {

// What the preference reads when the file holds this.
template <typename P> auto reading(const P& preference, const char* stored)
{
    // Goes past the preference's set(), so nothing is clamped on the way in. The text has to be
    // valid JSON, since the result of parseJson() is used unchecked: a string needs quotes of its
    // own, as in "\"20\"".
    Prefs::box().write(preference.key(), *parseJson(QByteArray(stored)));
    return preference();
}

// What the file holds after writing.
template <typename P, typename T> QByteArray writing(const P& preference, const T& value)
{
    preference.set(value);
    // find() gives null for a key that isn't stored; "(absent)" keeps that apart from a stored
    // null.
    const Json* stored = Prefs::box().find(preference.key());
    return stored ? toUtf8(*stored) : QByteArray("(absent)");
}

using Codes = std::optional<QString>;

}

class PrefsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // Comes before initDirs(), which creates and moves folders. If it fails, Qt Test runs none
        // of the tests.
        QVERIFY(FsEntities::rootPath().contains("/tests/home/"));
        FsEntities::initDirs();
    }
    void init()
    {
        Prefs::box().clear();
        Prefs::accountBox().clear();
    }

    void numbers()
    {
        using namespace PrefsReadLayoutOld;
        QCOMPARE(fontSize(), 18);
        // The size is kept within 6 and 50: 4 is raised to 6, 60 lowered to 50. A value of the
        // wrong type isn't converted but gives the default, so 20.0 and "20" both read as 18.
        QCOMPARE(reading(fontSize, "4"), 6);
        QCOMPARE(reading(fontSize, "60"), 50);
        QCOMPARE(reading(fontSize, "20.0"), 18);
        QCOMPARE(reading(fontSize, "\"20\""), 18);
        QCOMPARE(writing(fontSize, 100), "50");
        QCOMPARE(reading(marginLeft, "-3"), 0);

        // Clamped both ways: a stored 0.05 reads as 0.1, and 0 is already stored as 0.1.
        QCOMPARE(reading(PrefsSystem::brightness, "0.05"), 0.1);
        QCOMPARE(writing(PrefsSystem::brightness, 0), "0.1");
        // A number with a fraction part is wanted here: 200.0 is accepted and raised to 375, while
        // 800 is an integer in JSON and gives 1024 instead.
        QCOMPARE(reading(PrefsSystem::windowWidth, "200.0"), 375);
        QCOMPARE(reading(PrefsSystem::windowWidth, "800"), 1024);
        // Width and height have limits of their own: 1600 stays, 500 is raised to 667.
        PrefsSystem::windowSize.set({1600, 500});
        QCOMPARE(PrefsSystem::windowSize(), QSizeF(1600, 667));

        // Clamped on writing only: what another version stored is used as it is.
        QCOMPARE(writing(PrefsReadLayout::flipAutoSpeed, 12), "9");
        QCOMPARE(reading(PrefsReadLayout::flipAutoSpeed, "15"), 15);
        QCOMPARE(writing(PrefsReadControl::chapterMaxLen, 100), "5000");
        QCOMPARE(reading(PrefsReadControl::chapterMaxLen, "3000"), 3000);
        // Stored as "100.0" and not "100", as this preference holds a floating-point number.
        QCOMPARE(writing(PrefsReadControl::speechBgmVolume, 120), "100.0");
        QCOMPARE(writing(PrefsOther::shelfGridCount, 2), "3");
        QCOMPARE(reading(PrefsOther::shelfGridCount, "12"), 12);
        // Unlike the ones above, this is limited on reading: a stored -5 gives 0.
        QCOMPARE(reading(PrefsNetwork::pauseCount, "-5"), 0);
    }

    void enumerations()
    {
        // Both the name and the index of a value are understood on reading; an index out of range
        // gives the default.
        QCOMPARE(reading(PrefsSystem::themeMode, "\"dark\""), ThemeMode::dark);
        QCOMPARE(reading(PrefsSystem::themeMode, "2"), ThemeMode::dark);
        QCOMPARE(reading(PrefsSystem::themeMode, "99"), ThemeMode::system);
        QCOMPARE(reading(PrefsReadLayout::flip, "4"), FlipMode::scroll);
        // "curl" is accepted as another name for simulation.
        QCOMPARE(reading(PrefsReadLayout::flip, "\"curl\""), FlipMode::simulation);
        QCOMPARE(writing(PrefsReadLayout::flip, FlipMode::pan), "\"pan\"");
        QCOMPARE(reading(PrefsReadStatus::statusFootRight, "4"), ReadStatus::system);
        // Known, but no longer offered.
        QCOMPARE(reading(PrefsSystem::algorithm, "\"jolly\""), PksAlgorithm::chroma);
        QCOMPARE(reading(PrefsSystem::algorithm, "\"vivid\""), PksAlgorithm::vivid);
        QCOMPARE(reading(PrefsSystem::algorithm, "13"), PksAlgorithm::vivid);

        // The tap actions are stored as numbers, not names, so the number of a value must not
        // change: toc is 7.
        QCOMPARE(writing(PrefsReadActioin::actionBottomLeft, TapAreaAction::toc), "7");
        QCOMPARE(PrefsReadActioin::actionBottomLeft(), TapAreaAction::toc);
        QCOMPARE(reading(PrefsReadActioin::actionCenter, "8"), TapAreaAction::menu);
        // No collation is stored as -1 rather than by removing the key. A number without a
        // meaning, such as 3, reads as none too.
        QCOMPARE(writing(PrefsOther::collation, std::nullopt), "-1");
        QCOMPARE(PrefsOther::collation(), std::nullopt);
        QCOMPARE(reading(PrefsOther::collation, "1"), Collation::updateFirst);
        QCOMPARE(reading(PrefsOther::collation, "3"), std::nullopt);
    }

    void locales()
    {
        const auto& locale = PrefsSystem::locale;
        const Locale china {"zh", "CN"};
        QCOMPARE(locale(), china);
        QCOMPARE(reading(locale, "\"en_US\""), Locale({"en", "US"}));
        // Language and country may be parted by "_" or ","; only "_" is written.
        QCOMPARE(reading(locale, "\"zh,HK\""), Locale({"zh", "HK"}));
        QCOMPARE(reading(locale, "\"en\""), Locale({"en", std::nullopt}));
        // Without a language the whole value counts as unreadable, even if it names a country, as
        // ",CN" does.
        QCOMPARE(reading(locale, "\"\""), china);
        QCOMPARE(reading(locale, "\",CN\""), china);
        QCOMPARE(writing(locale, Locale {"en", std::nullopt}), "\"en\"");
        // Holds because of the line before: setting the preference also switches the locale for
        // dates.
        QCOMPARE(DateTimeExt::locale().language(), QLocale::English);
        QCOMPARE(writing(locale, Locale {"zh", "TW"}), "\"zh_TW\"");
        // Outdated codes are replaced by the present ones on writing: language iw by he, country
        // BU by MM.
        QCOMPARE(writing(locale, Locale {"iw", std::nullopt}), "\"he\"");
        QCOMPARE(writing(locale, Locale {"my", "BU"}), "\"my_MM\"");
    }

    void hotKeys()
    {
        const auto& bossKey = PrefsSystem::bossKey;
        // 0x00070005 is 458757 in decimal, which is how it appears in the stored text below.
        HotKey changed {"bossKey", std::nullopt, 0x00070005, {HotKeyModifier::alt, HotKeyModifier::shift}, HotKeyScope::inapp};
        bossKey.set(changed);
        QCOMPARE(bossKey(), changed);
        // Stored as a string that contains JSON, not as a JSON object. The order of its keys is
        // part of the comparison, and the second field, being empty, leaves no trace.
        QCOMPARE(Prefs::box().read<QString>("bossKey"),
            R"({"identifier":"bossKey","key":{"usageCode":458757},"modifiers":["alt","shift"],"scope":"inapp"})");
        // Empty text, an array, JSON that breaks off and a modifier by the unknown name "hyper":
        // each gives the fallback as a whole instead of a key that is half read.
        for (const char* broken : {"", "[]", "{", R"({"key":{"keyId":113},"modifiers":["hyper"]})"}) {
            Prefs::box().write("bossKey", broken);
            QCOMPARE(bossKey(), bossKey.fallback());
        }
    }

    void setsAndOlderNames()
    {
        // Duplicates go, the first of them keeps its place, and the number 3 becomes the text "3".
        QCOMPARE(reading(PrefsOther::selectedSources, R"(["b","a","b",3])"), QStringList({"b", "a", "3"}));
        QCOMPARE(reading(PrefsOther::selectedSources, "\"b\""), QStringList());
        QCOMPARE(PrefsOther::addToGroup(), std::nullopt);
        QVERIFY(PrefsOther::discover());
        // The value under this key is taken as it stands and not turned round, whatever the key's
        // name suggests: false makes discover() false.
        Prefs::box().write("hideDiscovery", false);
        QVERIFY(!PrefsOther::discover());
        PrefsOther::discover.set(true);
        QVERIFY(PrefsOther::discover());
        PrefsReadControl::areaShown.set(false);
        QVERIFY(PrefsReadControl::areaShown());
    }

    void voices()
    {
        bool isAccessible = false;
        // The lambda holds a reference to the local flag, so changing the flag switches the mode
        // at once. The last call of this kind below replaces it before the flag goes out of scope.
        PrefsReadControl::setAccessibleNavigation([&] { return isAccessible; });
        PrefsReadControl::speechVoice.set("one");
        isAccessible = true;
        // Accessible navigation has a voice of its own, still unset here. Setting "two" in that
        // mode must leave "one" in place for the other.
        QCOMPARE(PrefsReadControl::speechVoice(), "");
        PrefsReadControl::speechVoice.set("two");
        isAccessible = false;
        QCOMPARE(PrefsReadControl::speechVoice(), "one");
        PrefsReadControl::setAccessibleNavigation([] { return false; });

        // Each voice has its own entry, under "vocoder-" and the voice's name; a voice without one
        // gives an empty text.
        QCOMPARE(PrefsReadControl::getVocoder("one"), "");
        PrefsReadControl::setVocoder("one", "vocos");
        QCOMPARE(Prefs::box().read<QString>("vocoder-one"), "vocos");
    }

    void presets()
    {
        // Reads the preferences anew on each call, in the order of the numbers expected below:
        // font size first, bottom margin last.
        const auto values = [] {
            using namespace PrefsReadLayoutOld;
            return QList<qint64> {fontSize(), letterSpacing(), lineSpacing(), titleSpacing(), paragraphSpacing(), columnSpacing(),
                marginLeft(), marginTop(), marginRight(), marginBottom()};
        };
        // init() has emptied the box, so these are the defaults, and layoutRegular() has to bring
        // back exactly them.
        const auto defaults = values();
        PrefsReadLayoutOld::layoutUltra();
        QCOMPARE(values(), QList<qint64>({28, 1, 28, 50, 40, 50, 40, 40, 40, 40}));
        PrefsReadLayoutOld::layoutRegular();
        QCOMPARE(values(), defaults);

        const auto& tuples = ColorPairTuple::values();
        // Setting a tuple spreads it over the single colour preferences, and reading puts it
        // together again from them. The background is therefore found under its own key, as an
        // ARGB number.
        PrefsReadTheme::readColorTuple.set(tuples[2]);
        QCOMPARE(tuples.indexOf(PrefsReadTheme::readColorTuple()), 2);
        QCOMPARE(Prefs::box().read<qint64>("lightBackgroundColor"), 0xFFE8E2DB);
        // One colour changed by itself is enough for the combination to match none of the presets.
        PrefsReadTheme::darkForegroundColor.set(Color::fromArgb(0xFF123456));
        QVERIFY(!tuples.contains(PrefsReadTheme::readColorTuple()));
    }

    void loginDataMovesToTheAccount_data()
    {
        // The first two columns hold JSON text, hence the quotes within the quotes.
        QTest::addColumn<QByteArray>("old");
        QTest::addColumn<QByteArray>("account");
        QTest::addColumn<bool>("isFirstStart");
        QTest::addColumn<QString>("token");
        // An empty string in the account counts as nothing there, so the old token may take its
        // place.
        QTest::newRow("moves") << QByteArray("\"old\"") << QByteArray("\"\"") << true << "old";
        QTest::newRow("never overwrites") << QByteArray("\"old\"") << QByteArray("\"new\"") << true << "new";
        QTest::newRow("leaves out the empty") << QByteArray("\"\"") << QByteArray("null") << true << "";
        // Relies on the marker "login-moved" that the rows before have left. With the marker
        // there, a token in the ordinary box isn't taken over.
        QTest::newRow("came with a backup") << QByteArray("\"somebody's\"") << QByteArray("null") << false << "";
    }
    void loginDataMovesToTheAccount()
    {
        QFETCH(QByteArray, old);
        QFETCH(QByteArray, account);
        QFETCH(bool, isFirstStart);
        // Without its marker, the next setup() counts as the first one.
        if (isFirstStart)
            QFile::remove(FsEntities::supportPath() + "/login-moved");
        Prefs::box().write("refreshToken", *parseJson(old));
        Prefs::accountBox().write("refreshToken", *parseJson(account));
        await(Prefs::setup());
        QTEST(PrefsSystem::refreshToken(), "token");
        // The old key goes in each case, also when its value wasn't taken over.
        QVERIFY(!Prefs::box().find("refreshToken"));
    }

    // Who they are is decided here, and by no backup.
    void theMakerStays()
    {
        QFile::remove(FsEntities::supportPath() + "/addresses-moved");
        // Both starts belong in one test, since the second has to meet what the first one left.
        // The text beside each address is the message if the check fails.
        const std::pair<const char*, const char*> starts[] {{"https://maker.test", "the first start finds them where they were"},
            {"https://stranger.test", "what comes later doesn't count"}};
        for (const auto& [host, why] : starts) {
            for (const char* key : {"makerHost", "encyclopedia", "advertPage", "advertAppId"})
                Prefs::box().write(key, host);
            await(Prefs::setup());
            // Holds after both rounds: the second start must not let the stranger's address into
            // one of the four.
            for (const QString& trusted :
                {NetLink::host(), PrefsReadControl::encyclopedia(), PrefsOther::advertPage(), PrefsAdverts::appId()})
                QVERIFY2(trusted == "https://maker.test", why);
            // Addresses that aren't accepted are removed as well and don't stay in the box.
            QVERIFY(!Prefs::box().find("makerHost"));
        }
    }

    void account()
    {
        PrefsSystem::casdoorUser.set(Json {{"name", "li"}});
        QCOMPARE(PrefsSystem::casdoorUser(), Json({{"name", "li"}}));
        // The user is kept as JSON text in the account's box, not in the ordinary one.
        QVERIFY(Prefs::accountBox().read<QString>("casdoorUser"));
        // Valid JSON, but a list and not an object, so it reads as no user.
        Prefs::accountBox().write("casdoorUser", "[1]");
        QVERIFY(!PrefsSystem::casdoorUser());
        PrefsSystem::accessToken.set("secret");
        PrefsSystem::clearLoginInfo();
        QCOMPARE(PrefsSystem::accessToken(), "");
    }

    void changesTakeEffect()
    {
        QStringList heard;
        // Keeps a protocol of the calls in `heard`. An empty brightness is noted as -1.
        PrefsSystem::listenSystem({
            .changeThemeMode = [&](ThemeMode mode) { heard << "mode " + enumName(mode); },
            .updateLocale = [&](const Locale& locale) { heard << "locale " + locale.language; },
            .replaceThemes = [&] { heard << "themes"; },
            .loadFont = [&](const QString& name) -> Task<> {
                heard << "font " + name;
                // Fails on purpose: the list expected at the end still has "themes" after "font
                // Song.ttf", so a font that can't be loaded doesn't hold up the themes.
                throw Error("no such font");
            },
            .setBrightness = [&](std::optional<double> value) { heard << "brightness " + QString::number(value.value_or(-1)); },
            .setOrientations = [&](Qt::ScreenOrientations some) { heard << "orientations " + QString::number(some); },
        });
        // Returns the protocol and empties it, so that each comparison sees only what came since
        // the last one.
        const auto take = [&] { return std::exchange(heard, {}); };
        // Listening passes on the present state at once, before anything changes. The 5 is Qt's
        // portrait (1) together with inverted portrait (4).
        QCOMPARE(take(), QStringList({"brightness -1", "orientations 5", "mode system"}));

        int events = 0;
        const auto follower = Event::bus().on<ThemeEvent>([&](const ThemeEvent&) { ++events; });
        PrefsSystem::themeMode.set(ThemeMode::dark);
        // Waits, since the event needn't have arrived when set() returns.
        QTRY_COMPARE(events, 1);
        PrefsSystem::useSystemBrightness.set(false);
        PrefsSystem::brightness.set(0.5);
        PrefsSystem::locale.set({"en", std::nullopt});
        PrefsSystem::globalFontName.set("kai");
        PrefsSystem::globalFontName.set("Song.ttf");
        // "brightness 1" comes from turning off the system's brightness, before 0.5 is set.
        // loadFont is asked for "Song.ttf" but not for "kai", which has no file ending.
        QCOMPARE(take(),
            QStringList({"mode dark", "brightness 1", "brightness 0.5", "locale en", "themes", "font Song.ttf", "themes"}));
        // The handlers refer to local variables, so they have to go before the function ends; a
        // later change of a preference would otherwise call into variables that no longer exist.
        PrefsSystem::listenSystem({});
    }

    void fontNames()
    {
        // The file ending is dropped. The other two names stand for texts, compared through
        // Trans::tr() so that the current language doesn't matter.
        QCOMPARE(ReadFont::getName("Song Ti.otf"), "Song Ti");
        QCOMPARE(ReadFont::getName(""), Trans::tr("pref_read_font_system"));
        QCOMPARE(ReadFont::getName("inherit"), Trans::tr("pref_read_font_inherit"));
    }
};

QTEST_GUILESS_MAIN(PrefsTest)
#include "prefs_test.moc"
