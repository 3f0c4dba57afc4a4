/*
 * Checks how a book source is read from and written to JSON, what makes two sources equal, and how
 * its explore rule turns into discovery entries. Most reading cases are rows of a table: a slot
 * ending in _data fills the columns, and the slot of the same name fetches them once per row.
 * Sources are compared by what differs from a blank one, so a row names only the fields it is
 * about. Reading follows the reader's own order of keys and ends at the first value it cannot
 * take, so many expected results depend on which key comes first.
 */
#include "base/rule_text.h"
#include "model/book_source.h"
#include "model/book_source_explore.h"
#include "model/discovery.h"
#include "script/js_engine.h"
#include "support/work_timer.h"

#include <QTest>

using namespace reader;

class BookSourceTest : public QObject {
    Q_OBJECT

    // Written with ' for ".
    static Json json(QByteArray text) { return parseJson(text.replace('\'', '"')).value(); }
    // What differs from a blank source, apart from the time of its creation.
    static Json changes(const Json& source, const Json& blank = BookSourceFields().toJson())
    {
        // Goes down into groups such as ruleToc and keeps only the inner keys that differ. Each
        // key of the source must also exist in the blank form, because indexing a const Json with
        // a missing key is undefined; toJson writes every key, which ensures this.
        Json changes = Json::object();
        for (const auto& [key, value] : source.items()) {
            if (value != blank[key] && key != "lastUpdateTime")
                changes[key] = value.is_object() ? BookSourceTest::changes(value, blank[key]) : value;
        }
        return changes;
    }

private slots:
    void writesAllKeysInOrder()
    {
        BookSourceFields source;
        // A new source carries the time of its creation, so the time is pinned to make the text
        // predictable.
        source.lastUpdateTime = 7;
        // Comparing texts rather than Json values makes the order of the keys part of the check.
        QCOMPARE(toText(source.toJson()).replace('"', '\''),
            "{'bookSourceComment':'','bookSourceGroup':'','bookSourceName':'','bookSourceType':0,'bookSourceUrl':'',"
            "'bookUrlPattern':'','concurrentRate':'','coverDecodeJs':'','customOrder':0,'enabled':true,"
            "'enabledCookieJar':false,'enabledExplore':false,'exploreUrl':'','exploreScreen':'','header':'',"
            "'lastUpdateTime':7,'loginCheckJs':'','loginUi':'','loginUrl':'','respondTime':0,"
            "'ruleBookInfo':{'init':'','author':'','coverUrl':'','intro':'','kind':'','lastChapter':'','name':'',"
            "'canReName':'','tocUrl':'','wordCount':'','ttsDice':''},"
            "'ruleContent':{'content':'','nextContentUrl':'','imageStyle':'','webJs':'','sourceRegex':'','replaceRegex':''},"
            "'ruleExplore':{'author':'','bookList':'','bookUrl':'','coverUrl':'','intro':'','kind':'','lastChapter':'',"
            "'name':'','wordCount':''},'ruleReview':{'review':''},"
            "'ruleSearch':{'author':'','bookList':'','bookUrl':'','coverUrl':'','intro':'','kind':'','lastChapter':'',"
            "'name':'','wordCount':''},"
            "'ruleToc':{'chapterList':'','chapterName':'','chapterUrl':'','isVip':'','isVolume':'','nextTocUrl':'',"
            "'updateTime':''},'searchUrl':'','variableComment':'','weight':0}");
    }

    void reads_data()
    {
        QTest::addColumn<QByteArray>("text");
        // What the source then holds; everything else is blank.
        QTest::addColumn<QByteArray>("expected");
        // The key at which reading ended early; empty when it got through to the end.
        QTest::addColumn<QString>("stoppedAt");

        const auto row = [](const char* name, const char* text, const char* expected, const char* stoppedAt = "") {
            QTest::newRow(name) << QByteArray(text) << QByteArray(expected) << QString(stoppedAt);
        };
        row("nothing", "{}", "{}");
        // Null counts as absent: enabled stays true, which is its blank value, and so nothing
        // differs.
        row("null", "{'bookSourceName':null,'enabled':null,'ruleToc':null}", "{}");
        row("off", "{'enabled':false}", "{'enabled':false}");
        // The 1 for enabled gives true and the 0 for enabledExplore gives false. Both equal the
        // blank source, so only the cookie switch shows up.
        row("numbers as switches", "{'enabled':1,'enabledCookieJar':1,'enabledExplore':0}", "{'enabledCookieJar':true}");
        // A text switches off, whatever it says: even 'true' gives false, visible for enabled
        // because its blank value is true.
        row("texts as switches", "{'enabled':'true','enabledCookieJar':'1'}", "{'enabled':false}");
        // Texts are trimmed and may be signed hexadecimal: -0x10 becomes -16.
        row("numbers as texts", "{'bookSourceType':'2','weight':' 12 ','customOrder':'-0x10','respondTime':'5'}",
            "{'bookSourceType':2,'customOrder':-16,'respondTime':5,'weight':12}");
        // These leave the number at 0 and let reading go on, unlike a bad respondTime further
        // down.
        row("no whole numbers", "{'bookSourceType':2.0,'weight':'word','customOrder':true}", "{}");
        row("octal is decimal", "{'weight':'010'}", "{'weight':10}");
        row("rate of any kind", "{'concurrentRate':1000}", "{'concurrentRate':'1000'}");
        // The doubled backslash leaves a backslash before the quote, so after the swap to double
        // quotes the expected text holds escaped quotes, as a JSON text inside JSON needs.
        row("header as an object", "{'header':{'Referer':'a','n':1}}", "{'header':'{\\'Referer\\':\\'a\\',\\'n\\':1}'}");
        row("group in a text", "{'ruleToc':'{\\'chapterList\\':\\'li\\'}'}", "{'ruleToc':{'chapterList':'li'}}");
        // A group that is neither object nor text stays blank without ending the reading, so
        // searchUrl still arrives. Only a wrong value inside a group stops it, as in "wrong rule".
        row("group of a wrong kind", "{'ruleToc':[1],'ruleSearch':5,'searchUrl':'s'}", "{'searchUrl':'s'}");
        row("renaming of any kind", "{'ruleBookInfo':{'canReName':true,'name':'n'}}",
            "{'ruleBookInfo':{'name':'n','canReName':'true'}}");
        row("login page apart from its form", "{'loginUi':'x'}", "{'loginUi':'x'}");

        // The group survives although it stands last in the text, and the address is lost although
        // it stands first: the reader takes group, name and address in that order, whatever the
        // order of the input.
        row("wrong name", "{'bookSourceUrl':'u','bookSourceName':5,'bookSourceGroup':'g'}", "{'bookSourceGroup':'g'}",
            "bookSourceName");
        // Unlike the other numbers, a respondTime that is no number ends the reading. loginUrl was
        // read before it, while searchUrl and weight come after and stay blank.
        row("wrong time", "{'respondTime':'soon','loginUrl':'l','searchUrl':'s','weight':3}", "{'loginUrl':'l'}", "respondTime");
        // The stop is reported under the key of the group, not under chapterList inside it.
        row("wrong rule", "{'ruleSearch':{'name':'n'},'ruleToc':{'chapterList':1},'searchUrl':'s'}",
            "{'ruleSearch':{'name':'n'}}", "ruleToc");
        row("wrong comment", "{'searchUrl':'s','variableComment':1,'weight':3}", "{'searchUrl':'s'}", "variableComment");
        // An array has no keys at all, so reading ends at the very first one.
        row("no object", "[{}]", "{}", "bookSourceComment");

        // With both list rules present, the flat older keys are read instead of the current ones:
        // enabled, searchUrl and the bad respondTime are passed over. One old key may fill two
        // fields: ruleSearchList serves search and explore, ruleChapterUrl serves tocUrl and
        // chapterUrl.
        row("older layout",
            "{'ruleSearchList':'sl','ruleChapterList':'cl','ruleChapterUrl':'cu','ruleSearchUrl':'su','bookSourceUrl':'u',"
            "'enabled':false,'searchUrl':'current','respondTime':'soon','canReName':1,'ruleBookUrlPattern':'p'}",
            "{'bookSourceUrl':'u','bookUrlPattern':'p','ruleBookInfo':{'canReName':'1','tocUrl':'cu'},'ruleExplore':{'bookList':'"
            "sl'},"
            "'ruleSearch':{'bookList':'sl'},'ruleToc':{'chapterList':'cl','chapterUrl':'cu'},'searchUrl':'su'}");
        // A null ruleChapterList does not count as present, so the current layout applies and
        // searchUrl is read.
        row("half of the older layout", "{'ruleSearchList':'sl','ruleChapterList':null,'searchUrl':'s'}", "{'searchUrl':'s'}");
        // The older layout takes no number for its switch, while the current one accepts 1 for
        // enabled.
        row("wrong switch in the older layout",
            "{'ruleSearchList':'sl','ruleChapterList':'cl','bookSourceName':'n','enable':1,'exploreUrl':'e'}",
            "{'bookSourceName':'n'}", "enable");
        row("wrong rule in the older layout",
            "{'ruleSearchList':'sl','ruleChapterList':'cl','ruleBookContent':'c','ruleContentUrlNext':{},'ruleBookName':'n'}",
            "{'ruleBookInfo':{'name':'n'}}", "ruleContentUrlNext");
    }

    void reads()
    {
        QFETCH(QByteArray, text);
        QFETCH(QByteArray, expected);
        QFETCH(QString, stoppedAt);
        std::optional<QString> stop;
        const auto source = BookSourceFields::fromJson(json(text), &stop);
        // Texts are compared, so the expected rows must list their keys in the order in which
        // toJson writes them.
        QCOMPARE(toText(changes(source.toJson())), toText(json(expected)));
        QCOMPARE(stop.value_or(QString()), stoppedAt);
        // The same from a text, and from what was written.
        QCOMPARE(changes(BookSourceFields::fromJson(Json(toText(json(text)))).toJson()), json(expected));
        // A written source has only values of the right kind, so reading it back must lose
        // nothing, whatever the first input looked like.
        QCOMPARE(BookSourceFields::fromJson(source.toJson()).toJson(), source.toJson());
    }

    void fromString_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<bool>("isSource");
        QTest::newRow("source") << "{'bookSourceUrl':'u'}" << true;
        // Valid JSON is not enough: without an address no source comes back.
        QTest::newRow("no address") << "{'bookSourceName':'n'}" << false;
        QTest::newRow("script literal") << "{bookSourceUrl:'u'}" << false;
        QTest::newRow("other text") << "An introduction" << false;
        // Rules that hold endless scripts still make a source, and the call has to return in time.
        QTest::newRow("endless scripts")
            << "{'bookSourceUrl':'u','ruleSearch':'(()=>{for(;;);})()','ruleToc':'(()=>{for(;;);})()'}" << true;
        QTest::newRow("endless script") << "'(()=>{for(;;);})()'" << false;
    }
    void fromString()
    {
        QFETCH(QString, text);
        // Started before the parse, so the bound covers both endless scripts of a row together.
        const WorkTimer timer;
        QTEST(BookSource::fromString(text.replace('\'', '"')) != nullptr, "isSource");
        QVERIFY(timer.elapsed() < 1000);
    }

    void updates()
    {
        BookSourceFields source;
        source.bookSourceName = "old";
        source.bookSourceComment = "kept";
        source.ruleToc.chapterList = "li";
        source.ruleSearch.name = "h1";
        source.updateFromJson(json("{'bookSourceName':'new','ruleSearch':{'name':'h2'}}"));
        QCOMPARE(source.bookSourceName, "new");
        QCOMPARE(source.bookSourceComment, "kept");
        QCOMPARE(source.ruleSearch.name, "h2");
        // The update did not mention ruleToc, and this empties it, while the plain field
        // bookSourceComment above was kept. Groups are replaced as a whole, plain fields one by
        // one.
        QVERIFY(source.ruleToc == RuleToc());

        // An update takes no number as a switch, although fromJson does. Reading stops at enabled:
        // the name before it is already set, searchUrl after it is never reached.
        source.updateFromJson(json("{'bookSourceName':'newer','enabled':1,'searchUrl':'unread'}"));
        QCOMPARE(source.bookSourceName, "newer");
        QCOMPARE(source.searchUrl, "");

        // The older layout works for updates too: the name it leaves out is kept, but the search
        // rule loses its name.
        source.updateFromJson(json("{'ruleSearchList':'sl','ruleChapterList':'cl'}"));
        QCOMPARE(source.bookSourceName, "newer");
        QCOMPARE(source.ruleSearch.name, "");
        QCOMPARE(source.ruleToc.chapterList, "cl");
    }

    void addressMakesTheSource()
    {
        BookSource a, b;
        a.bookSourceUrl = b.bookSourceUrl = "http://a";
        a.bookSourceName = "other";
        // Only the address counts, for equality and hash alike, so sources with different names
        // fall together as keys of a hash. Addresses are compared as written; a final slash makes
        // another source.
        QVERIFY(a == b && qHash(a) == qHash(b));
        b.bookSourceUrl = "http://a/";
        QVERIFY(!(a == b));
    }

    // Only lower-case tags that are closed become line breaks, with or without attributes; the
    // upper-case one and the unfinished one stay as text.
    void lineBreakTags() { QCOMPARE(StringExtensions::removeBr("a<br>b<br class=\"x\" />c<BR>d<br"), "a\nb\nc<BR>d<br"); }

    void discoveryCategories_data()
    {
        QTest::addColumn<QString>("exploreUrl");
        QTest::addColumn<QString>("expected");
        const QString two = "Hot=/hot New=/new ";
        QTest::newRow("joined") << "Hot::/hot&&New::/new" << two;
        // Entries are split at && and at line breaks, and blank ones are dropped. Parts are
        // trimmed, a third part such as "more" is ignored, and a heading without an address gives
        // no entry.
        QTest::newRow("runs and blanks") << " Hot :: /hot \n&&\n\n New::/new::more&&Heading\n" << two;
        // The 5 is skipped without spoiling its neighbours, and the parent given here gives way to
        // the name of the source, as checked below.
        QTest::newRow("array") << R"([{"title":"Hot","url":"/hot","parent":"p"},5,{"title":"New","url":"/new"}])" << two;
        QTest::newRow("wrong title") << "[{'title':'Hot','url':'/hot'},{'title':5,'url':'/new'}]" << "";
        QTest::newRow("broken array") << "[{" << "";
        // What a script returns is read like a rule written out by hand, be it a joined text or an
        // array of objects as in the next row.
        QTest::newRow("script") << "@js:'Hot::/hot' + '&&New::/new'" << two;
        QTest::newRow("script between tags") << "<JS>[{title: 'Hot', url: '/hot'}, {title: 'New', url: '/new'}]</JS>" << two;
        // An error in the script leaves an empty list and does not reach the caller.
        QTest::newRow("failing script") << "@js:nothing.at.all" << "";
        QTest::newRow("script without an end") << "<js>1" << "";
        QTest::newRow("none") << "" << "";
    }
    void discoveryCategories()
    {
        QFETCH(QString, exploreUrl);
        // Held by a shared pointer because discovery().source is compared with this very pointer
        // at the end.
        const auto source = std::make_shared<BookSource>();
        source->bookSourceName = "name";
        source->bookSourceUrl = "http://discovery";
        source->exploreUrl = exploreUrl;
        const auto children = BookSourceExplore::getDiscoveryChildren(*source);
        QString text;
        for (const auto& child : children) {
            text += child->title + '=' + child->url + ' ';
            QCOMPARE(child->parent, "name");
            QCOMPARE(child->baseUrl, "http://discovery");
        }
        QTEST(text, "expected");
        // Everyone gets the same entries, with what was loaded into them.
        QCOMPARE(BookSourceExplore::getDiscoveryChildren(*source), children);
        QCOMPARE(source->discovery().children, children);
        QCOMPARE(source->discovery().source, source);
    }
    void scriptsOfAnotherSource()
    {
        BookSource first, second;
        first.bookSourceUrl = "http://first";
        first.exploreUrl = "@js:JSON.stringify = () => 1; Array.prototype.map = null; const list = 'A::/a'; list";
        second.bookSourceUrl = "http://second";
        second.exploreUrl = "@js:list = ['B::/b'].map(String); list.join()";
        // The first script has to run before the second. If they shared globals, the second would
        // fail twice: list would be a constant that cannot be assigned, and Array.prototype.map
        // would be null.
        QCOMPARE(BookSourceExplore::getDiscoveryChildren(first).value(0)->url, "/a");
        QCOMPARE(BookSourceExplore::getDiscoveryChildren(second).value(0)->url, "/b");
    }
};

QTEST_GUILESS_MAIN(BookSourceTest)
#include "book_source_test.moc"
