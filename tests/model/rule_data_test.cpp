/*
 * Checks how RSS sources and articles build request headers, keep variables, run scripts and read
 * their JSON. Variables put into an article go into its own map and into AnaCache, which later
 * saves them in a box on disk. AnaCache is one instance for the whole process, so an entry set by
 * one slot is there for the next unless it is cleared or pushed out. Scripts need a JsEngine set
 * on the source beforehand.
 */
#include "base/task.h"
#include "model/ana_cache.h"
#include "model/pair.h"
#include "model/rss_article.h"
#include "model/rss_source.h"
#include "script/js_engine.h"
#include "settings/box.h"
#include "settings/folder.h"
#include "support/work_timer.h"

#include <QTest>

using namespace reader;

class RuleDataTest : public QObject {
    Q_OBJECT

    static constexpr auto kDefault = "Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) "
                                     "Chrome/58.0.3029.110 Safari/537.3";
    // Written with ' for ".
    static Json json(QByteArray text) { return parseJson(text.replace('\'', '"')).value(); }
    // Shortens the long default agent and swaps the quotes, so that rows stay readable. The result
    // is text, so the order of the headers is compared too.
    static QString quoted(const TextMap& map) { return toText(toJson(map)).replace(kDefault, "default").replace('"', '\''); }

private slots:
    void headers_data()
    {
        QTest::addColumn<QString>("rule");
        QTest::addColumn<bool>("ownEngine");
        QTest::addColumn<QString>("expected");
        const QString none = "{'User-Agent':'default'}";
        QTest::newRow("no rule") << "" << false << none;
        // A number and even null become text, and the source's own agent keeps the default one
        // out.
        QTest::newRow("own agent") << R"({"User-Agent":"me","n":5,"x":null})" << false
                                   << "{'User-Agent':'me','n':'5','x':'null'}";
        // The name is looked up case sensitively, so "user-agent" doesn't count as an agent and
        // the default is added beside it.
        QTest::newRow("lower case") << R"({"user-agent":"me"})" << false << "{'user-agent':'me','User-Agent':'default'}";
        // No strict JSON: the key has no quotes and the value has single ones, yet the rule is
        // read as a map.
        QTest::newRow("literal") << "{Referer: 'r'}" << false << "{'Referer':'r','User-Agent':'default'}";
        QTest::newRow("no map") << "[1]" << false << none;
        // The prefix works in upper case too. The script gives the text {"a":2}, which is then
        // read like a plain rule.
        QTest::newRow("script") << "@JS:'{\"a\":' + (1 + 1) + '}'" << true << "{'a':'2','User-Agent':'default'}";
        // Here the script gives an object instead of text, runs over a line break and closes its
        // tag in another case.
        QTest::newRow("script that gives a map")
            << "<js>var a = {\n b: 'c'}; a</JS>" << true << "{'b':'c','User-Agent':'default'}";
        // Without an engine the script isn't run, and like the failing script below it leaves the
        // default agent alone instead of throwing.
        QTest::newRow("script without an engine") << "@js:'{\"a\":2}'" << false << none;
        QTest::newRow("failing script") << "@js:nothing.at.all" << true << none;
    }
    void headers()
    {
        QFETCH(QString, rule);
        QFETCH(bool, ownEngine);
        RssSource source;
        source.header = rule;
        if (ownEngine)
            source.sourceJsEngine = std::make_shared<JsEngine>();
        QTEST(quoted(source.getHeaderMap()), "expected");
    }

    void variablesHaveAMost()
    {
        RssSource source;
        const QString large(10'000'000, 'x');
        // The key is the same each time, so a value must replace the one before. If sizes were
        // added up, 30 million characters would be over the limit.
        for (int i = 0; i < 3; ++i)
            source.putVariable("a", large);
        // A second key would bring the total to 20 million characters, which is refused. The
        // refusal leaves the store usable, as the small value after it shows.
        QVERIFY_THROWS_EXCEPTION(Error, source.putVariable("b", large));
        source.putVariable("b", "c");
        QCOMPARE(source.getVariable("b"), "c");
        // put has a limit too. The brackets join both calls into one expression, and an Error from
        // it is enough.
        QVERIFY_THROWS_EXCEPTION(Error, (source.put("a", large), source.put("b", large)));
    }

    void loginHeaders()
    {
        RssSource source;
        source.sourceUrl = "http://login";
        source.header = R"({"a":"1","b":"2"})";
        // Writes the login header straight into the cache, under a key that ends in the sourceUrl
        // set above.
        const auto& set
            = [](const std::optional<QString>& value) { AnaCache::instance().set("__loginHeader_http://login", value); };
        QVERIFY(!source.getLoginHeaderMap());
        set(R"({"a":"9","User-Agent":"me"})");
        QCOMPARE(quoted(source.getHeaderMap()), "{'a':'1','b':'2','User-Agent':'default'}");
        // Login headers are merged only on request. They win over the source's own, so a turns
        // from 1 to 9 while b stays, and their agent keeps the default out.
        QCOMPARE(quoted(source.getHeaderMap(true)), "{'a':'9','b':'2','User-Agent':'me'}");
        set(R"({"a":9})");
        // A login header whose value is a number is rejected as a whole, while the source's own
        // header turned the number 5 into text.
        QVERIFY(!source.getLoginHeaderMap());
        set(std::nullopt);
        QVERIFY(!source.getLoginHeader());
    }

    void variables()
    {
        RssArticle article;
        article.origin = "feed";
        article.link = "page";
        QVERIFY(!article.getAllVariable());
        QVERIFY(article.putVariable("z", "1"));
        article.putVariable("a", "2");
        article.putVariable("z", "3");
        // A key keeps the place of its first put: z was changed last but still stands before a.
        QCOMPARE(article.getAllVariable(), R"({"z":"3","a":"2"})");
        QCOMPARE(article.getVariable("a"), "2");
        QVERIFY(!article.getVariable("b"));
        QCOMPARE(AnaCache::instance().get("__variable_" + article.key()), article.getAllVariable());

        // The scratch store is another one.
        QCOMPARE(article.put("z", "scratch"), "scratch");
        QCOMPARE(article.get("z"), "scratch");
        // a was stored with putVariable only, and get doesn't look there. In the same way
        // "scratch" hasn't replaced the 3 behind getVariable.
        QVERIFY(!article.get("a"));
        QCOMPARE(article.getVariable("z"), "3");

        // The variable field is separate from the map of variables. copyWith takes the field along
        // but not the map, and an empty argument replaces the field, unlike a missing one.
        article.variable = "kept";
        const auto copy = article.copyWith();
        QCOMPARE(copy.variable, "kept");
        QVERIFY(!copy.getAllVariable());
        QCOMPARE(article.copyWith("").variable, "");
    }

    void manyVariables()
    {
        RssArticle article;
        const WorkTimer timer;
        // If each put wrote out the whole map again, the work would grow with the square of the
        // count and break the two second limit.
        for (int i = 0; i < 20'000; ++i)
            article.putVariable(QString::number(i), "text");
        QCOMPARE(article.getVariable("19999"), "text");
        QVERIFY2(timer.elapsed() < 2000, qPrintable(QString::number(timer.elapsed())));
    }

    void oldVariablesMakeRoom()
    {
        auto& cache = AnaCache::instance();
        // Stored before all the variables, so it would be the first to go if the cache dropped
        // entries by age alone. The last line of the slot checks that it is still there.
        cache.set("__loginHeader_kept", "{}");
        RssArticle article;
        article.link = "0";
        article.putVariable("a", "1");
        const Json* stored = nullptr;
        const Box& box = Box::open(".ana_cache", FsEntities::documentsPath());
        // The cache saves with a delay, so the box is polled. The single = is meant: it keeps the
        // pointer once the entry turns up.
        QTRY_VERIFY(stored = box.find("__variable_-0"));
        QCOMPARE(*stored, R"({"a":"1"})");
        // Together with article 0 this makes 1001 entries of variables, enough to push out the
        // oldest one and keep the newest.
        for (int i = 1; i <= 1000; ++i) {
            article.link = QString::number(i);
            article.putVariable("a", "1");
        }
        QTRY_VERIFY(!cache.get("__variable_-0"));
        QVERIFY(cache.get("__variable_-1000"));

        // A greedy source fills no disk, and its large values don't come back at the next start.
        for (int i = 0; i < 500; ++i) {
            article.link = QString::number(i);
            // About 26 million characters in all: 499 values of 50,000 and a single one of a
            // million.
            article.putVariable("a", QString(i == 1 ? 1'000'000 : 50'000, u'x'));
        }
        // Adds up the length of the values as JSON text, not the size of the file.
        const auto size = [&box] {
            std::size_t size = 0;
            for (const QString& key : box.keys())
                size += box.find(key)->dump().size();
            return size;
        };
        // Waits until large values have been written. Without this, the upper bound could pass on
        // a box that still holds only the small ones.
        QTRY_VERIFY(size() > 1'000'000);
        QVERIFY(size() < 5'000'000);
        // The value of a million characters is kept out of the box altogether.
        QVERIFY(!box.find("__variable_-1"));
        QCOMPARE(cache.get("__loginHeader_kept"), "{}");
    }

    void feeds()
    {
        RssSourceFields blank;
        QVERIFY(blank.enabled && blank.enabledCookieJar && blank.singleUrl && blank.enableJs && blank.loadWithBaseUrl);
        // Defaults depend on the way in: a new object has these flags on, but a key missing from
        // the JSON is read as off.
        const auto absent = RssSourceFields::fromJson(Json::object());
        QVERIFY(!absent.enabled && !absent.enabledCookieJar && !absent.singleUrl && !absent.enableJs && !absent.loadWithBaseUrl);

        // Reading is lenient to a degree: 1 counts as true and "2" as a number, but the text
        // "true" gives false and 2.5 gives 0. A number in a text field throws.
        const auto read
            = RssSourceFields::fromJson(json("{'enabled':1,'preload':'true','articleStyle':'2','type':2.5,'sourceName':'n'}"));
        QVERIFY(read.enabled && !read.preload);
        QCOMPARE(read.articleStyle, 2);
        QCOMPARE(read.type, 0);
        QVERIFY_THROWS_EXCEPTION(std::exception, RssSourceFields::fromJson(json("{'sourceName':5}")));
        // This is a JSON string that contains braces, not an object, and it is refused.
        QVERIFY_THROWS_EXCEPTION(std::exception, RssSourceFields::fromJson(Json("{}")));

        QByteArrayList keys;
        Json all = blank.toJson();
        // Gives each field a value other than its default: texts become x, flags are flipped, the
        // rest becomes 5. A field that fromJson or toJson forgot would then break the round trip.
        for (auto& [key, value] : all.items()) {
            keys += QByteArray::fromStdString(key);
            value = value.is_string() ? Json("x") : value.is_boolean() ? Json(!value.get<bool>()) : Json(5);
        }
        QCOMPARE(RssSourceFields::fromJson(all).toJson(), all);
        QCOMPARE(keys.join(' '),
            "sourceUrl sourceName sourceIcon sourceGroup sourceComment enabled variableComment jsLib enabledCookieJar "
            "concurrentRate "
            "header loginUrl loginUi loginCheckJs coverDecodeJs sortUrl singleUrl articleStyle ruleArticles ruleNextPage "
            "ruleTitle "
            "rulePubDate ruleDescription ruleImage ruleLink ruleContent contentWhitelist contentBlacklist style enableJs "
            "loadWithBaseUrl cacheFirst preload showWebLog injectJs lastUpdateTime customOrder type userid usertocken reserved");
    }

    void feedScripts()
    {
        RssSource source;
        source.sourceUrl = "http://feed";
        source.sourceJsEngine = std::make_shared<JsEngine>();
        // The script sees the address in three ways: as baseUrl, through the source object, and in
        // java, which is JSON text until something else is set.
        QCOMPARE(source.evalJS("baseUrl + source.sourceUrl + JSON.parse(java).sourceUrl"), "http://feedhttp://feedhttp://feed");
        QVERIFY(source.evalJS("nothing.at.all").is_null());
        // A java object already set in the engine must survive evalJS, otherwise java.ajax would
        // be undefined here.
        source.sourceJsEngine->evaluate("java = {ajax: 1}");
        QCOMPARE(source.evalJS("java.ajax"), 1);
    }

    void pairs()
    {
        const Pair<QString, QString> pair {"a", "b"};
        QCOMPARE(pair.toString(), "Pair[a, b]");
        QVERIFY(pair == (Pair<QString, QString> {"a", "b"}));
        QCOMPARE(qHash(pair), qHash(Pair<QString, QString> {"a", "b"}));
    }
};

QTEST_GUILESS_MAIN(RuleDataTest)
#include "rule_data_test.moc"
