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

template <typename R> QString namesOf(const QList<R>& records)
{
    QStringList names;
    for (const auto& record : records)
        names += record.name;
    return names.join(' ');
}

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
        first.id = finish(manager.add(first));
        finish(manager.upsertAll({first, replaceRule("甲", 1, "ads?"), replaceRule("乙", 7, "x%"), replaceRule("丙", 1)}));
        QCOMPARE(namesOf(finish(manager.gets())), "乙 甲 甲 丙");
        QCOMPARE(namesOf(finish(manager.gets("ads"))), "甲 甲");
        QCOMPARE(namesOf(finish(manager.gets("乙"))), "乙");
        first.name = "改";
        QCOMPARE(finish(manager.update(first)), 1);
        QCOMPARE(finish(manager.toggle(first.id, false)), 1);
        const auto rules = finish(manager.gets());
        QCOMPARE(namesOf(rules), "乙 改 甲 丙");
        QVERIFY(rules[0].isEnabled && !rules[1].isEnabled);
        QCOMPARE(finish(manager.toggleMulti({}, false)), 0);
        QCOMPARE(finish(manager.disableAll()), 4);
        QCOMPARE(finish(manager.remove(first.id)), 1);
        QCOMPARE(finish(manager.removeIds({rules[0].id, rules[2].id, 999})), 2);
        QCOMPARE(finish(manager.count()), 1);
        QCOMPARE(events.take(), QStringList(8, toString(ReplaceRuleEvent {})));
    }

    void tocRules()
    {
        const auto manager = Dbm::txtTocRule();
        FiredEvents events;
        TxtTocRule rule;
        rule.name = "甲";
        rule.id = finish(manager.add(rule));
        rule.enable = 1;
        QCOMPARE(finish(manager.update(rule)), 1);
        QCOMPARE(finish(manager.getBy(rule.id))->enable, 1);
        QVERIFY(!finish(manager.getBy(-1)));
        TxtTocRule second = rule, third = rule;
        second.rule = "^第";
        third.rule = "^卷";
        finish(manager.upsertAll({rule, second, third, second}));
        QCOMPARE(finish(manager.gets()).size(), 3);
        QCOMPARE(finish(manager.remove(rule.id)), 1);
        QCOMPARE(finish(manager.removeIds({rule.id, rule.id + 1})), 1);
        QCOMPARE(finish(manager.count()), 1);
        QCOMPARE(events.take(), QStringList(5, toString(TxtTocRuleEvent {})));

        // What names a deleted rule never gets another one.
        PrefsOther::txtRuleId.set(40);
        QCOMPARE(finish(manager.add(rule)), 41);
        finish(manager.remove(41));
        finish(Dbm::book().add(std::make_shared<Book>(BookFields {.bookUrl = "n.txt", .tocUrl = "50", .origin = "n.txt"})));
        finish(
            Dbm::book().add(std::make_shared<Book>(BookFields {.bookUrl = "https://a", .tocUrl = "90", .origin = "https://a"})));
        finish(manager.upsertAll({rule, second}));
        QCOMPARE(finish(manager.getAllOf({51, 52})).size(), 2);
        PrefsOther::txtRuleId.set(-1);
    }

    void roleRules()
    {
        const auto manager = Dbm::roleRule();
        FiredEvents events;
        finish(manager.addDefaults());
        QCOMPARE(finish(manager.count()), RoleRule::defaults().size());
        finish(manager.addDefaults());
        QCOMPARE(events.take(), QStringList {toString(RoleRuleEvent {})});
        emptyLibrary();

        finish(manager.upsertAll(
            {roleRule("2", "人人"), roleRule("1", "人人"), roleRule("3", "书里", "a"), roleRule("4", "别处", "b")}));
        QCOMPARE(namesOf(finish(manager.gets())), "别处 书里 人人 人人");
        const auto rules = finish(manager.gets("人", {"a"}));
        QCOMPARE(namesOf(finish(manager.gets({}, {"c", "a"}))), "书里 人人 人人");
        QCOMPARE(rules.size(), 2);
        QCOMPARE(rules[0].id, "1");

        QVERIFY(finish(manager.add(roleRule("", "新"))) > 0);
        QVERIFY(!failureOf(manager.add(roleRule("", "新"))).isEmpty());
        QCOMPARE(finish(manager.toggle("1", false)), 1);
        QCOMPARE(finish(manager.update(roleRule("2", "改"))), 1);
        QCOMPARE(finish(manager.remove("3")), 1);
        QVERIFY(!finish(manager.gets("人人")).first().activate);
        QCOMPARE(events.take(), QStringList(5, toString(RoleRuleEvent {})));
    }

    void providers()
    {
        const auto manager = Dbm::ttsProvider();
        FiredEvents events;
        QVERIFY(finish(manager.upsert(provider(TtsApi::azure, "", "旧"))));
        QVERIFY(!finish(manager.upsert(provider(TtsApi::azure, "http://azure", "新"))));
        QCOMPARE(finish(manager.get(TtsApi::azure))->appKey, "新");
        QVERIFY(!finish(manager.get(TtsApi::azure, "")));
        QVERIFY(!finish(manager.get(TtsApi::baidu)));

        // Several of a compatible kind stand side by side, and their voices go with them.
        constexpr auto kind = TtsApi::openaiCompatible;
        QVERIFY(finish(manager.upsert(provider(kind, "http://a"), "")));
        QVERIFY(finish(manager.upsert(provider(kind, "http://b"), "")));
        finish(Dbm::ttsVoice().upsertAll({voice("1", kind, 0, "http://a"), voice("2", kind, 0, "http://b")}));
        events.take();
        QVERIFY(!finish(manager.upsert(provider(kind, "http://c"), "http://a")));
        QCOMPARE(namesOf(finish(Dbm::ttsVoice().getsByApi(kind, "http://c"))), "1");
        QCOMPARE(namesOf(finish(Dbm::ttsVoice().getsByApi(kind, "http://b"))), "2");
        QVERIFY(!failureOf(manager.upsert(provider(kind, "http://c"), "http://b")).isEmpty());
        QCOMPARE(events.take(), QStringList {toString(DataChangeEvent {{"tts_provider"}})});

        // An import brings a second account of a kind; the last one counts, and only it is changed.
        finish(manager.upsertAll({provider(TtsApi::azure, "", "导入")}));
        QCOMPARE(finish(manager.get(TtsApi::azure))->appKey, "导入");
        QVERIFY(!finish(manager.upsert(provider(TtsApi::azure, "", "改"))));
        QCOMPARE(finish(manager.get(TtsApi::azure, "http://azure"))->appKey, "新");
        QCOMPARE(finish(manager.gets()).size(), 4);
    }

    void voices()
    {
        const auto manager = Dbm::ttsVoice();
        FiredEvents events;
        finish(manager.upsertAll({voice("s", TtsApi::system, 150), voice("t", TtsApi::system, 50)}, false));
        finish(manager.upsertAll({}));
        QCOMPARE(events.take(), QStringList());
        QCOMPARE(finish(manager.get("s"))->customOrder, 150);
        QCOMPARE(finish(manager.get("t"))->customOrder, 0);

        finish(manager.upsert(voice("a b", TtsApi::http, 150)));
        finish(manager.upsert(voice("z", TtsApi::azure)));
        QCOMPARE(events.take(), QStringList {toString(VoiceEvent {})});
        const auto saved = finish(manager.getsByApi(TtsApi::http)).first();
        QCOMPARE(saved.voiceType, "custom");
        QCOMPARE(saved.customOrder, 0);
        QVERIFY(saved.id != "a b");
        QCOMPARE(finish(manager.count()), 1);

        finish(manager.upsertAll({voice("m1", TtsApi::onnx, 0, "m"), voice("n1", TtsApi::onnx, 0, "n")}));
        QCOMPARE(finish(manager.deleteOnnx("m")), 1);
        QCOMPARE(namesOf(finish(manager.getsByApi(TtsApi::onnx))), "n1");
        QCOMPARE(finish(manager.updateCustomOrder(voice("n1", TtsApi::onnx, 101))), 1);
        QCOMPARE(finish(manager.get("n1"))->customOrder, 101);
        QCOMPARE(finish(manager.deleteApi(TtsApi::onnx)), 1);
        QCOMPARE(finish(manager.deleteAll({"s", "t", "none"})), 2);
    }

    void voicesOfOlderVersions()
    {
        const auto manager = Dbm::ttsVoice();
        store::runNow(*Dbm::dataDatabase(), [](store::Connection& c) {
            c.insert(store::tables::voice, QList {voice("zh-CN", TtsApi::azure, 150), voice("plain", TtsApi::azure)});
        });
        FiredEvents events;
        finish(manager.resetIds());
        const auto voices = finish(manager.getsByApi(TtsApi::azure));
        QCOMPARE(namesOf(voices), "plain zh-CN");
        QCOMPARE(voices[0].id, "plain");
        QVERIFY(voices[1].id != "zh-CN" && voices[1].customOrder == 0);
        QCOMPARE(events.take(), QStringList {toString(VoiceEvent {})});
    }
};

QTEST_GUILESS_MAIN(RuleDbmTest)
#include "rule_dbm_test.moc"
