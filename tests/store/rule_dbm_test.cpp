/*
 * Runs the stores of replace, chapter-list and role rules, and of speech providers and voices,
 * against a real library. The library is opened once and emptied before each test, so the counts
 * and numbers checked inside a test start from nothing. A test writes through a manager from Dbm,
 * reads back through the same one, and awaits each step, because later steps use ids and rows of
 * earlier ones. FiredEvents gathers the events meanwhile; take hands over those since the last
 * take, so its place between the writes decides what is counted.
 */
#include "store/library.h"

#include "settings/prefs_other.h"
#include "store/book_dbm.h"
#include "store/replace_rule_dbm.h"
#include "store/role_rule_dbm.h"
#include "store/tables.h"
#include "store/tts_provider_dbm.h"
#include "store/tts_voice_dbm.h"
#include "store/txt_toc_rule_dbm.h"

using namespace reader;

namespace {

// Keeps the order of the list, so a comparison with the joined names checks the sorting as well as
// the content.
template <typename R> QString namesOf(const QList<R>& records)
{
    QStringList names;
    for (const auto& record : records)
        names += record.name;
    return names.join(' ');
}

// Leaves the id as it is by default. A rule gets its number when it is stored, and the tests take
// it from add or gets.
ReplaceRule replaceRule(const QString& name, qint64 order = 0, const QString& pattern = {})
{
    ReplaceRule rule;
    rule.name = name;
    rule.sortOrder = order;
    rule.pattern = pattern;
    return rule;
}

RoleRule roleRule(const QString& id, const QString& name, const QString& scope = {})
{
    RoleRule rule;
    rule.id = id;
    rule.name = name;
    rule.scope = scope;
    return rule;
}

TtsProviderPtr provider(TtsApi api, const QString& url, const QString& key = {})
{
    return std::make_shared<TtsProvider>(TtsProviderFields {.api = api, .appKey = key, .apiUrl = url});
}

// The id serves as the name too, so namesOf shows which voices are there. When a store gives a
// voice a new id, the name still tells where it came from.
TtsVoice voice(const QString& id, TtsApi api, qint64 order = 0, const QString& url = {})
{
    auto voice = TtsVoice::ofApi(api);
    voice.id = id;
    voice.name = id;
    voice.customOrder = order;
    voice.url = url;
    return voice;
}

}

class RuleDbmTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { openLibrary(); }
    void init() { emptyLibrary(); }

    void replaceRules()
    {
        const auto manager = Dbm::replaceRule();
        FiredEvents events;
        auto first = replaceRule("甲", 1, "ADS");
        // With its id filled in, the rule is updated by upsertAll below instead of being added
        // again: four records make four rows, not five.
        first.id = await(manager.add(first));
        await(manager.upsertAll({first, replaceRule("甲", 1, "ads?"), replaceRule("乙", 7, "x%"), replaceRule("丙", 1)}));
        // The highest order comes first: 乙 with 7, then the three with 1 as they were stored.
        QCOMPARE(namesOf(await(manager.gets())), "乙 甲 甲 丙");
        // The search takes no notice of case and looks into patterns, so "ads" finds "ADS" and
        // "ads?". The next check shows that it looks into names as well.
        QCOMPARE(namesOf(await(manager.gets("ads"))), "甲 甲");
        QCOMPARE(namesOf(await(manager.gets("乙"))), "乙");
        first.name = "改";
        QCOMPARE(await(manager.update(first)), 1);
        QCOMPARE(await(manager.toggle(first.id, false)), 1);
        const auto rules = await(manager.gets());
        QCOMPARE(namesOf(rules), "乙 改 甲 丙");
        QVERIFY(rules[0].isEnabled && !rules[1].isEnabled);
        QCOMPARE(await(manager.toggleMulti({}, false)), 0);
        // Counts all four rows, also the one that toggle had switched off already.
        QCOMPARE(await(manager.disableAll()), 4);
        QCOMPARE(await(manager.remove(first.id)), 1);
        // 999 belongs to no rule and adds nothing to the count. Of four rules, one went before and
        // two go here, which leaves one.
        QCOMPARE(await(manager.removeIds({rules[0].id, rules[2].id, 999})), 2);
        QCOMPARE(await(manager.count()), 1);
        // One event for each of add, upsertAll, update, toggle, toggleMulti, disableAll, remove
        // and removeIds. The sum of eight needs the toggleMulti without ids, which changed no row.
        QCOMPARE(events.take(), QStringList(8, toString(ReplaceRuleEvent {})));
    }

    void tocRules()
    {
        const auto manager = Dbm::txtTocRule();
        FiredEvents events;
        TxtTocRule rule;
        rule.name = "甲";
        rule.id = await(manager.add(rule));
        rule.enable = 1;
        QCOMPARE(await(manager.update(rule)), 1);
        QCOMPARE(await(manager.getBy(rule.id))->enable, 1);
        QVERIFY(!await(manager.getBy(-1)));
        // The copies share the id of the first rule and differ in their pattern alone. Three
        // patterns make three rows, and the second one given twice counts once.
        TxtTocRule second = rule, third = rule;
        second.rule = "^第";
        third.rule = "^卷";
        await(manager.upsertAll({rule, second, third, second}));
        QCOMPARE(await(manager.gets()).size(), 3);
        QCOMPARE(await(manager.remove(rule.id)), 1);
        // The first id is gone already, so the one row removed here is the next number, which
        // upsertAll gave to a rule whose id was taken.
        QCOMPARE(await(manager.removeIds({rule.id, rule.id + 1})), 1);
        QCOMPARE(await(manager.count()), 1);
        QCOMPARE(events.take(), QStringList(5, toString(TxtTocRuleEvent {})));

        // What names a deleted rule never gets another one.
        PrefsOther::txtRuleId.set(40);
        // The number comes from the preference, 40 + 1, and not from the id that the rule still
        // carries.
        QCOMPARE(await(manager.add(rule)), 41);
        await(manager.remove(41));
        // The book from a text file names rule 50 in its tocUrl, so new rules begin at 51 although
        // 41 was the last one given. The web book's 90 is an address and doesn't count: with it,
        // the rules would get 91 and 92.
        await(Dbm::book().add(std::make_shared<Book>(BookFields {.bookUrl = "n.txt", .tocUrl = "50", .origin = "n.txt"})));
        await(
            Dbm::book().add(std::make_shared<Book>(BookFields {.bookUrl = "https://a", .tocUrl = "90", .origin = "https://a"})));
        await(manager.upsertAll({rule, second}));
        QCOMPARE(await(manager.getAllOf({51, 52})).size(), 2);
        // The preference isn't part of the library, so it is put back here lest later numbering go
        // on from it.
        PrefsOther::txtRuleId.set(-1);
    }

    void roleRules()
    {
        const auto manager = Dbm::roleRule();
        FiredEvents events;
        await(manager.addDefaults());
        QCOMPARE(await(manager.count()), RoleRule::defaults().size());
        // The second call finds the defaults there and writes nothing, hence a single event for
        // both calls.
        await(manager.addDefaults());
        QCOMPARE(events.take(), QStringList {toString(RoleRuleEvent {})});
        emptyLibrary();

        await(manager.upsertAll(
            {roleRule("2", "人人"), roleRule("1", "人人"), roleRule("3", "书里", "a"), roleRule("4", "别处", "b")}));
        // Scopes come in descending order, b before a, and rules without a scope last.
        QCOMPARE(namesOf(await(manager.gets())), "别处 书里 人人 人人");
        const auto rules = await(manager.gets("人", {"a"}));
        // Rules without a scope apply to whatever is asked for. Of the others, the one for "a" is
        // in, and the one for "b" is out.
        QCOMPARE(namesOf(await(manager.gets({}, {"c", "a"}))), "书里 人人 人人");
        QCOMPARE(rules.size(), 2);
        // Within the same scope the id decides: "2" was stored first, yet "1" leads.
        QCOMPARE(rules[0].id, "1");

        QVERIFY(await(manager.add(roleRule("", "新"))) > 0);
        QVERIFY(!failureOf(manager.add(roleRule("", "新"))).isEmpty());
        QCOMPARE(await(manager.toggle("1", false)), 1);
        QCOMPARE(await(manager.update(roleRule("2", "改"))), 1);
        QCOMPARE(await(manager.remove("3")), 1);
        QVERIFY(!await(manager.gets("人人")).first().activate);
        // upsertAll, add, toggle, update and remove make five. The add that failed fires nothing.
        QCOMPARE(events.take(), QStringList(5, toString(RoleRuleEvent {})));
    }

    void providers()
    {
        const auto manager = Dbm::ttsProvider();
        FiredEvents events;
        QVERIFY(await(manager.upsert(provider(TtsApi::azure, "", "旧"))));
        // upsert tells whether a row was added. This kind has a single account, so a new address
        // and key replace those of the old one, and the answer is false.
        QVERIFY(!await(manager.upsert(provider(TtsApi::azure, "http://azure", "新"))));
        QCOMPARE(await(manager.get(TtsApi::azure))->appKey, "新");
        QVERIFY(!await(manager.get(TtsApi::azure, "")));
        QVERIFY(!await(manager.get(TtsApi::baidu)));

        // Several of a compatible kind stand side by side, and their voices go with them.
        constexpr auto kind = TtsApi::openaiCompatible;
        QVERIFY(await(manager.upsert(provider(kind, "http://a"), "")));
        QVERIFY(await(manager.upsert(provider(kind, "http://b"), "")));
        await(Dbm::ttsVoice().upsertAll({voice("1", kind, 0, "http://a"), voice("2", kind, 0, "http://b")}));
        // Drops the events of the setup, so that the check below sees those of the move alone.
        events.take();
        // The second argument is the address the provider had so far. Moving it from a to c takes
        // voice 1 along, while voice 2 stays with b.
        QVERIFY(!await(manager.upsert(provider(kind, "http://c"), "http://a")));
        QCOMPARE(namesOf(await(Dbm::ttsVoice().getsByApi(kind, "http://c"))), "1");
        QCOMPARE(namesOf(await(Dbm::ttsVoice().getsByApi(kind, "http://b"))), "2");
        // c is taken by now, so b can't move there. The failure changes nothing and fires no
        // event.
        QVERIFY(!failureOf(manager.upsert(provider(kind, "http://c"), "http://b")).isEmpty());
        QCOMPARE(events.take(), QStringList {toString(DataChangeEvent {{"tts_provider"}})});

        // An import brings a second account of a kind; the last one counts, and only it is changed.
        await(manager.upsertAll({provider(TtsApi::azure, "", "导入")}));
        QCOMPARE(await(manager.get(TtsApi::azure))->appKey, "导入");
        QVERIFY(!await(manager.upsert(provider(TtsApi::azure, "", "改"))));
        QCOMPARE(await(manager.get(TtsApi::azure, "http://azure"))->appKey, "新");
        // Two azure accounts, and the compatible ones at b and c.
        QCOMPARE(await(manager.gets()).size(), 4);
    }

    void voices()
    {
        const auto manager = Dbm::ttsVoice();
        FiredEvents events;
        // With false as second argument the voices are stored without an event. An empty list
        // fires none either, as the check after it shows.
        await(manager.upsertAll({voice("s", TtsApi::system, 150), voice("t", TtsApi::system, 50)}, false));
        await(manager.upsertAll({}));
        QCOMPARE(events.take(), QStringList());
        QCOMPARE(await(manager.get("s"))->customOrder, 150);
        // For a system voice 150 is kept and 50 becomes 0.
        QCOMPARE(await(manager.get("t"))->customOrder, 0);

        await(manager.upsert(voice("a b", TtsApi::http, 150)));
        await(manager.upsert(voice("z", TtsApi::azure)));
        // Two upserts, but one event.
        QCOMPARE(events.take(), QStringList {toString(VoiceEvent {})});
        const auto saved = await(manager.getsByApi(TtsApi::http)).first();
        QCOMPARE(saved.voiceType, "custom");
        QCOMPARE(saved.customOrder, 0);
        QVERIFY(saved.id != "a b");
        // The system voices s and t aren't counted, though they are still stored: deleteAll finds
        // both at the end.
        QCOMPARE(await(manager.count()), 1);

        await(manager.upsertAll({voice("m1", TtsApi::onnx, 0, "m"), voice("n1", TtsApi::onnx, 0, "n")}));
        // Goes by the url of the voice, here "m", not by its id "m1".
        QCOMPARE(await(manager.deleteOnnx("m")), 1);
        QCOMPARE(namesOf(await(manager.getsByApi(TtsApi::onnx))), "n1");
        QCOMPARE(await(manager.updateCustomOrder(voice("n1", TtsApi::onnx, 101))), 1);
        QCOMPARE(await(manager.get("n1"))->customOrder, 101);
        QCOMPARE(await(manager.deleteApi(TtsApi::onnx)), 1);
        QCOMPARE(await(manager.deleteAll({"s", "t", "none"})), 2);
    }

    void voicesOfOlderVersions()
    {
        const auto manager = Dbm::ttsVoice();
        // Writes to the table directly, past the manager, which would change such voices on their
        // way in. That leaves the rows resetIds has to deal with.
        store::runNow(*Dbm::dataDatabase(), [](store::Connection& c) {
            c.insert(store::tables::voice, QList {voice("zh-CN", TtsApi::azure, 150), voice("plain", TtsApi::azure)});
        });
        FiredEvents events;
        await(manager.resetIds());
        const auto voices = await(manager.getsByApi(TtsApi::azure));
        QCOMPARE(namesOf(voices), "plain zh-CN");
        QCOMPARE(voices[0].id, "plain");
        // The voice gets a new id and its order goes from 150 to 0, while its name stays. "plain"
        // keeps its id.
        QVERIFY(voices[1].id != "zh-CN" && voices[1].customOrder == 0);
        QCOMPARE(events.take(), QStringList {toString(VoiceEvent {})});
    }
};

// Gives the program a QCoreApplication without any windows. The moc file is included below because
// the class with Q_OBJECT stands in a .cpp file.
QTEST_GUILESS_MAIN(RuleDbmTest)
#include "rule_dbm_test.moc"
