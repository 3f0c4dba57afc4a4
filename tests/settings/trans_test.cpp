/*
 * Checks how texts are looked up, filled in and put into the plural, and whether the tables are
 * complete. One group of tests sets a language with Trans::setLocale() and compares what
 * Trans::tr() returns. The other goes through the tables themselves, with the one from chinese()
 * as the measure, and through the program's sources in search of keys that no table has. The
 * language is state shared by all the tests and outlasts each of them, so those that depend on it
 * set it first.
 */
#include "settings/trans.h"

#include "base/enums.h"
#include "base/event_bus.h"
#include "base/regex.h"
#include "settings/app_locales.h"
#include "settings/app_translation.h"
#include "settings/prefs_read_action.h"
#include "settings/prefs_read_status.h"
#include "settings/prefs_system.h"
#include "source_dir.h"

#include <QDirIterator>
#include <QSet>
#include <QTest>

using namespace reader;

namespace {

// The names come from the enumeration itself, so a value added there is asked for in families()
// without a change here.
template <typename E> QStringList names()
{
    QStringList names;
    for (const E value : enumValues<E>())
        names.append(enumName(value));
    return names;
}

// Found by its position: if the order of the translations changes, the tests below measure against
// another language.
const AppTranslation::Table& chinese() { return AppTranslation::translations()[1].table; }

QStringList placeholders(const QString& text)
{
    // Matches "@n" as well as "@n2": small letters with at most one digit after them.
    static const Regex pattern("@[a-z]+[0-9]?");
    QStringList found;
    for (const auto& match : pattern.matchAll(text))
        found.append(match.text());
    // Languages may put their placeholders in a different order, so only which ones occur, and how
    // often, is compared.
    found.sort();
    return found;
}

// The keys written out in the arguments of each call of `tr`, with the beginnings of those that are put together.
QStringList keysIn(QString source)
{
    // Only lines that are comments as a whole are dropped; one behind code on the same line stays
    // in.
    static const Regex comment("^\\s*//.*$", Regex::Multiline);
    source = comment.replace(source, QString());
    // The call is written with "::" in C++ and with "." in QML. A key starts with a small letter
    // and contains an underscore, which leaves out other strings among the arguments.
    static const Regex call("\\bTrans(::|\\.)tr\\("), literal("\"([a-z][A-Za-z]*_\\w*)\"");
    QStringList keys;
    for (const auto& match : call.matchAll(source)) {
        // Starts just behind the opening parenthesis, hence the depth of 1, and goes on to the one
        // that closes it or to the end of the source. In tr(a ? "x_one" : f("x_two")) the inner
        // pair raises the depth to 2 and back, so both keys are found.
        qsizetype end = match.end();
        for (int depth = 1; depth > 0 && end < source.size(); ++end)
            depth += source[end] == '(' ? 1 : source[end] == ')' ? -1 : 0;
        // A literal may end in its underscore, as in "x_" + name; that is the beginning of a key,
        // and sourcesUseNoOtherKeys() treats it so.
        for (const auto& key : literal.matchAll(source.mid(match.end(), end - match.end())))
            keys.append(key.text(1));
    }
    return keys;
}

}

class TransTest : public QObject {
    Q_OBJECT

private slots:
    // Has to stay the first test: Qt Test runs them in the order of declaration, and the later
    // ones set a language that remains.
    void keysBeforeALanguageIsSet() { QCOMPARE(Trans::tr("common_cancel"), "common_cancel"); }

    void texts_data()
    {
        QTest::addColumn<AppLocales>("language");
        QTest::addColumn<QString>("chapters");
        QTest::addColumn<QString>("unsupported");
        QTest::newRow("English") << AppLocales::en << "12 chapters" << "Not supported yet!";
        QTest::newRow("simplified") << AppLocales::zh << "共12章" << "暂不支持!";
        QTest::newRow("traditional") << AppLocales::zh_hk << "共12章" << "暫不支持！";
    }

    void texts()
    {
        QFETCH(AppLocales, language);
        int changes = 0;
        // Counts the events, to tell a real change of language from a repeated one.
        const auto follower = Event::bus().on<LanguageEvent>([&](const LanguageEvent&) { ++changes; });
        Trans::setLocale(AppLocalesExt::locale(language));
        // The event needn't arrive within setLocale(), so this waits for it. It comes only if the
        // language differs from that of the row before, so neighbouring rows must not share one.
        QTRY_COMPARE(changes, 1);
        Trans::setLocale(AppLocalesExt::locale(language));
        // Lets the event loop run once: an event wrongly sent for the same language would be
        // counted before the comparison.
        QTest::qWait(0);
        QCOMPARE(changes, 1);

        QTEST(Trans::tr("book_tocNum", {{"n", "12"}}), "chapters");
        // A parameter that the text has no place for is ignored.
        QTEST(Trans::tr("common_unsupported", {{"n", "12"}}), "unsupported");
        // An unknown key comes back as it is, which the next test makes use of to pass in texts of
        // its own.
        QCOMPARE(Trans::tr("common_noSuchKey"), "common_noSuchKey");
    }

    void parametersGoInOneAfterAnother()
    {
        // Each parameter is put in throughout the text before the next one. With m first, "1@n,
        // @n, 1@n" arises, and n then fills all three places: "12, 2, 12". With n first, the "@n"
        // that m brings along comes too late and stays.
        QCOMPARE(Trans::tr("@m, @n, @m", {{"m", "1@n"}, {"n", "2"}}), "12, 2, 12");
        QCOMPARE(Trans::tr("@m, @n, @m", {{"n", "2"}, {"m", "1@n"}}), "1@n, 2, 1@n");
    }

    // Of the number before the word; "ago" has it before the whole text.
    void plurals()
    {
        Trans::setLocale({"en", "US"});
        // Exactly 1 takes the singular; 11 ends in the same digit but doesn't.
        QCOMPARE(Trans::tr("book_tocNum", {{"n", "1"}}), "1 chapter");
        QCOMPARE(Trans::tr("book_tocNum", {{"n", "11"}}), "11 chapters");
        // The word "sources" goes by the 2 in front of it, not by the 1 earlier in the text.
        QCOMPARE(Trans::tr("search_unanswered", {{"m", "2"}, {"n", "1"}}), "No answer from 1 of 2 sources");
        // The text starts with a space, as the caller puts the number in front. The parameter
        // serves only to choose the form, and without it the plural is used.
        QCOMPARE(Trans::tr("time_hoursAgo", {{"n", "1"}}), " hour ago");
        QCOMPARE(Trans::tr("time_hoursAgo"), " hours ago");
    }

    void missingTexts_data()
    {
        QTest::addColumn<QString>("language");
        QTest::addColumn<QString>("country");
        // One word for each of the four keys in missingTexts(), in the same order; "none" if no
        // table in question has the key.
        QTest::addColumn<QString>("found");
        // The last key exists for Hong Kong alone, and English never looks there.
        QTest::newRow("English") << "en" << "US" << "en en cn none";
        QTest::newRow("English elsewhere") << "en" << "GB" << "en en cn none";
        QTest::newRow("Hong Kong") << "zh" << "HK" << "hk cn cn hk";
        QTest::newRow("mainland") << "zh" << "CN" << "cn cn cn hk";
        // Chinese of another region goes to the Hong Kong texts first and to the simplified ones
        // after that.
        QTest::newRow("Chinese elsewhere") << "zh" << "SG" << "hk cn cn hk";
        // A language without texts of its own gets the simplified Chinese ones and no others.
        QTest::newRow("French") << "fr" << "FR" << "cn cn cn none";
    }

    // A text comes from the language itself, then from its relative, then from simplified Chinese.
    void missingTexts()
    {
        // Small tables made for this test, so that the outcome doesn't hang on which real texts
        // happen to be missing. add() spreads each key's texts over the tables by language.
        std::vector<AppTranslation::Translation> translations {{"en_US", {}}, {"zh_CN", {}}, {"zh_HK", {}}};
        AppTranslation::add(translations,
            *parseJson(u"{\"all\": {\"en_US\": \"en\", \"zh_CN\": \"cn\", \"zh_HK\": \"hk\"},"
                       "\"noHongKong\": {\"en_US\": \"en\", \"zh_CN\": \"cn\"},"
                       "\"mainland\": {\"zh_CN\": \"cn\"}, \"hongKong\": {\"zh_HK\": \"hk\"}}"));
        QFETCH(QString, language);
        QFETCH(QString, country);
        QStringList found;
        for (const QString key : {"all", "noHongKong", "mainland", "hongKong"}) {
            QString text = "none";
            // The tables come in the order in which they are to be asked; the first that has the
            // key decides.
            for (const auto* table : AppTranslation::tablesFor({language, country}, translations)) {
                if (table->contains(key)) {
                    text = table->value(key);
                    break;
                }
            }
            found.append(text);
        }
        QTEST(found.join(' '), "found");
    }

    void languagesHoldTheSameTexts()
    {
        // Guards the loop below, which would find nothing wrong with empty tables.
        QVERIFY(chinese().size() > 1600);
        for (const auto& [language, table] : AppTranslation::translations()) {
            // Equal size, together with the check that each key is in the Chinese table, means
            // that the keys are the same on both sides.
            QCOMPARE(table.size(), chinese().size());
            for (const auto& [key, text] : table.asKeyValueRange()) {
                // Language and key, as the message that tells which of the many texts has failed.
                const QByteArray where = (language + ' ' + key).toUtf8();
                QVERIFY2(!text.isEmpty(), where);
                QVERIFY2(chinese().contains(key), where);
                QVERIFY2(placeholders(text) == placeholders(chinese()[key]), where);
                // Texts shown over several lines must have as many lines in each language.
                QVERIFY2(text.count('\n') == chinese()[key].count('\n'), where);
            }
        }
    }

    void sourcesUseNoOtherKeys()
    {
        const QStringList known = chinese().keys();
        QStringList missing;
        for (const char* folder : {"/src", "/app"}) {
            QDirIterator files(
                READER_SOURCE_DIR + QString(folder), {"*.cpp", "*.h", "*.qml"}, QDir::Files, QDirIterator::Subdirectories);
            while (files.hasNext()) {
                QFile file(files.next());
                QVERIFY(file.open(QIODevice::ReadOnly));
                for (const QString& key : keysIn(file.readAll())) {
                    // A key that ends in an underscore is completed at run time. Here it is enough
                    // that some known key begins with it; families() checks the endings one by
                    // one.
                    const bool found = key.endsWith('_')
                        ? std::ranges::any_of(known, [&](const QString& each) { return each.startsWith(key); })
                        : known.contains(key);
                    if (!found)
                        missing.append(QFileInfo(file).fileName() + ": " + key);
                }
            }
        }
        // The finds are collected and compared at the end, so one run names them all and not just
        // the first.
        QCOMPARE(missing.join('\n'), "");
    }

    void families_data()
    {
        QTest::addColumn<QStringList>("members");
        // The prefix serves twice: as the row's name, and as the beginning of the keys, which
        // families() gets back from currentDataTag().
        const auto family = [](const char* prefix, const QStringList& members) { QTest::newRow(prefix) << members; };
        const auto words = [](const char* text) { return QString(text).split(' '); };
        family("pref_read_flip_", names<FlipMode>());
        family("pref_read_font_", ReadFont::keys() + QStringList {"inherit"});
        family("pref_read_action_", names<TapAreaAction>());
        family("pref_read_status_", names<ReadStatus>());
        family("pref_system_algo_", names<PksAlgorithm>());
        // Lists given as words are kept by hand: an ending that the program starts to use has to
        // be added here, or its text goes unchecked.
        family("pref_opencc_", words("none s2t t2s s2tw tw2s s2hk hk2s s2twp tw2sp t2tw hk2t t2hk t2jp jp2t tw2t"));
        family("import_type_", names<ImportType>());
        family("typing_flip_", words("scroll erase"));
        family("typing_speed_", words("slowest superSlow slower slow normal fast faster superFast extremelyFast fastest"));
        family("typing_textAlign_", words("left center right justify"));
        family("typing_textDecorationLine_", words("none underline overline lineThrough"));
        family("typing_textDecorationStyle_", words("solid double dotted dashed wavy"));
        family("typing_theme_", words("default white eye night"));
        family(
            "theme_edit_", words("regular compact wide ultra global status title subTitle content talk firstContent light dark"));
        family("theme_attr_",
            words(
                "color backgroundColor backgroundImage autoColumn autoColumnWidth columns columnSpacing textAlign fontFamily "
                "fontSize fontWeight textDecorationLine textDecorationStyle textDecorationThickness textDecorationColor "
                "paddingLeft paddingRight paddingTop paddingBottom marginTop marginBottom lineSpacing letterSpacing textIndent"));
        family("dio_",
            words("connectionTimeout sendTimeout receiveTimeout badCertificate badResponse cancel connectionError unknown"));
        family("status_download_", words("enqueued running complete notFound failed canceled waitingToRetry paused"));
        family(
            "source_weight_short_", words("undetected noResults contentFail tocFail bookFail searchFail netFail good readable"));
        // Unlike the short texts, the long ones have no "good".
        family("source_weight_long_", words("undetected noResults contentFail tocFail bookFail searchFail netFail readable"));
        family("book_types_type_", words("0 1 2 3"));
        family("backup_chosen_", words("data settings book content download font image music onnx theme cookies"));
        // Shared by the three families of providers below, each of which adds the kinds without a
        // key that it has texts for.
        const QStringList withKeys
            = words("google amazon azure baidu xunfei seed tencent qwen3 minimax mimo openaiCompatible anthropicCompatible");
        family("tts_provider_api_", withKeys + words("system http onnx"));
        family("tts_provider_form_", withKeys + words("onnx"));
        family("tts_provider_voiceForm_", withKeys + words("http onnx"));
    }

    // Keys whose end is put on at run time.
    void families()
    {
        QFETCH(QStringList, members);
        QStringList missing;
        for (const QString& member : members) {
            if (!chinese().contains(QTest::currentDataTag() + member))
                missing.append(member);
        }
        QCOMPARE(missing, QStringList());
    }

    void joinedTexts()
    {
        // Sets the language on each call, since both the single texts and the way they are joined
        // depend on it: with spaces in English, with none in Chinese.
        const auto exported = [](const Locale& locale) {
            Trans::setLocale(locale);
            return Trans::joined({Trans::tr("common_export"), Trans::tr("book_title"), Trans::tr("common_failure")});
        };
        QCOMPARE(exported({"en", "US"}), "Export Book failed");
        QCOMPARE(exported({"zh", "CN"}), "导出书籍失败");
    }

    void languageNames()
    {
        QCOMPARE(LocaleNameExt::nativeName({"zh", "HK"}), "繁體中文");
        QCOMPARE(LocaleNameExt::englishName({"zh", "CN"}), "Simplified Chinese");
        // A locale without a name of its own gives its code. That is why an underscore in the next
        // check betrays a supported language whose name is missing.
        QCOMPARE(LocaleNameExt::nativeName({"fr", "FR"}), "fr_FR");
        for (const Locale& locale : AppLocalesExt::supports())
            QVERIFY(!LocaleNameExt::englishName(locale).contains('_'));
    }
};

QTEST_GUILESS_MAIN(TransTest)
#include "trans_test.moc"
