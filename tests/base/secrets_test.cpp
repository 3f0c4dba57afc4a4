/*
 * Checks which values count as secrets in records of sources and voices, and how log messages are
 * shortened. A row gives a field, its text, the text with secrets emptied and the names that are
 * reported, so finding and removing are tested on the same input. Many rows hold things that look
 * like secrets but have to stay, since emptying them would break a script or a search.
 */
#include "base/secrets.h"

#include <QTest>

using namespace reader;

namespace {

// Backquotes stand for double quotes.
QString quoted(const char* text) { return QString::fromUtf8(text).replace('`', '"'); }

}

class SecretsTest : public QObject {
    Q_OBJECT

private slots:
    void records_data()
    {
        QTest::addColumn<QString>("field");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("rest");
        QTest::addColumn<QString>("names");
        const auto row = [](const char* name, const char* field, const char* text, const char* rest, const char* names) {
            QTest::newRow(name) << QString(field) << quoted(text) << quoted(rest) << QString(names);
        };
        // The cookie contains escaped quotes, so its value must be read past them and emptied as a
        // whole.
        row("headers", "header", "{`User-Agent`: `x`, `Cookie`: `a=1; b=\\`2\\``, `Authorization`: `Bearer sk-1`}",
            "{`User-Agent`: `x`, `Cookie`: ``, `Authorization`: ``}", "Cookie Authorization");
        // In a script the cookie is emptied but the token stays, unlike in plain headers.
        row("script", "header", "@js:JSON.stringify({cookie: 'a=1', 'X-Token': `t0`})",
            "@js:JSON.stringify({cookie: '', 'X-Token': `t0`})", "cookie");
        row("signing script", "header", "<js>var secretKey=`242ccb8230d709e1`; JSON.stringify({sign: md5(secretKey)})</js>",
            "<js>var secretKey=`242ccb8230d709e1`; JSON.stringify({sign: md5(secretKey)})</js>", "");
        row("script of an address", "searchUrl", "@js:'/s,' + JSON.stringify({headers: {token: 't0', Cookie: 'a=1'}})",
            "@js:'/s,' + JSON.stringify({headers: {token: 't0', Cookie: ''}})", "Cookie");
        row("plain lines", "header", "X-Token: `t0`\nsecretKey=`242c`", "X-Token: ``\nsecretKey=``", "X-Token secretKey");
        // X-Auth is reported as Auth, while authority only starts with the same letters and keeps
        // its value.
        row("session", "header", "{`sid`: `1`, `X-Auth`: `2`, `authority`: `a.example`}",
            "{`sid`: ``, `X-Auth`: ``, `authority`: `a.example`}", "sid Auth");
        // Of a voice.
        row("options of an address", "url",
            "https://a.example/v1?lang=zh,{`headers`:{`Ocp-Apim-Subscription-Key`:`0af`},`body`:`{{speakText}}`}",
            "https://a.example/v1?lang=zh,{`headers`:{`Ocp-Apim-Subscription-Key`:``},`body`:`{{speakText}}`}",
            "Ocp-Apim-Subscription-Key");
        // Query values are emptied but their names stay, and so does the placeholder for the text.
        row("address", "url", "https://a.example/?key=0123456789abcdef&access_token=1&text={{text}}",
            "https://a.example/?key=&access_token=&text={{text}}", "key access_token");
        // Only the password goes; the user's name remains and serves as the name of the secret.
        row("login in an address", "bookSourceUrl", "https://li:a1@nas.example/opds", "https://li:@nas.example/opds", "li");
        // The @ stands in the query, so what precedes it is a port and not a password.
        row("a port", "bookSourceUrl", "http://nas.example:8080?x=a@b", "http://nas.example:8080?x=a@b", "");
        // Whoever searches with them isn't known by them.
        row("search", "searchUrl", "/s?key={{key}}&key=books,{`headers`:{`Cookie`:`a=1`}}",
            "/s?key={{key}}&key=books,{`headers`:{`Cookie`:``}}", "Cookie");
        // These values are expressions that fetch the secret when used and contain none
        // themselves.
        row("looked up by a rule", "header", "{`Cookie`: `{{source.getVariable()}}`, `token`: `$.token`}",
            "{`Cookie`: `{{source.getVariable()}}`, `token`: `$.token`}", "");
        // The options are JSON inside a JSON string, so the emptied value has to keep its escaped
        // quotes. The brace in the cookie must not be counted as structure, and the token in the
        // body isn't a header.
        row("headers of one of many", "exploreUrl",
            "[{`title`:`a`,`url`:`/1,{\\`headers\\`:{\\`Cookie\\`:\\`a={1\\`},\\`body\\`:\\`token=1\\`}`}]",
            "[{`title`:`a`,`url`:`/1,{\\`headers\\`:{\\`Cookie\\`:\\`\\`},\\`body\\`:\\`token=1\\`}`}]", "Cookie");
        // Here the headers are a string of their own, one level deeper; the key in the body stays
        // again.
        row("headers as a text", "searchUrl", "/s,{'headers': '{\\`token\\`: \\`1\\`}', 'body': 'key=0123456789abcdef'}",
            "/s,{'headers': '{\\`token\\`: \\`\\`}', 'body': 'key=0123456789abcdef'}", "token");
        // Sites sign their requests with these, and write their texts with them.
        for (const char* field : {"ruleToc", "jsLib", "loginCheckJs", "loginUrl", "searchUrl", "pattern"}) {
            // The same text is given as the rest, so in these fields nothing may change although
            // it names a secret and a cookie.
            const char* rule = "var secret = 'site', cookie = `a=1`; //li[not(ancestor::ul[@class='hot'])]";
            row(field, field, rule, rule, "");
        }
        row("a switch", "enabledCookieJar", "1", "1", "");
        row("of a book", "bookSource", "{`bookSourceUrl`:`a`,`header`:`{\\`token\\`:\\`1\\`}`}",
            "{`bookSourceUrl`:`a`,`header`:`{\\`token\\`:\\`\\`}`}", "token");
    }

    void records()
    {
        QFETCH(QString, field);
        QFETCH(QString, text);
        // The name field is there to show that neighbouring fields are left alone.
        const Json record {{"name", "a"}, {field.toStdString(), text}};
        QStringList names;
        // The record is wrapped in a list, so the search has to go into lists as well, while
        // removal below gets the bare record.
        for (const Secrets::Secret& secret : Secrets::in(Json::array({record})))
            names += secret.name;
        QTEST(names.join(' '), "names");
        const Json rest = Secrets::without(record);
        QTEST(textOf(rest[field.toStdString()]).value(), "rest");
        QCOMPARE(textOf(rest["name"]), "a");
        // What was emptied may not be found again, so removing twice does no more than removing
        // once.
        QVERIFY(Secrets::in(rest).isEmpty());
    }

    // Only a voice's is written by its owner.
    void scriptLibrary()
    {
        // The url marks this record as a voice; the jsLib row above has none and keeps its text.
        Json record {{"url", "https://a.example"}, {"jsLib", "const apiKey = 'sk-1'"}};
        QCOMPARE(textOf(Secrets::without(record)["jsLib"]), "const apiKey = ''");
        // A rule nested in the record keeps its cookie, even though it stands in options that
        // would be emptied in an address.
        record["ruleSearch"] = Json {{"bookUrl", "a@href##$##,{\"headers\":{\"Cookie\":\"a=1\"}}"}};
        QCOMPARE(Secrets::without(record)["ruleSearch"], record["ruleSearch"]);
    }

    void journal_data()
    {
        QTest::addColumn<QString>("message");
        QTest::addColumn<QString>("line");
        const auto row = [](const char* name, const char* message, const char* line) {
            QTest::newRow(name) << quoted(message) << quoted(line);
        };
        // Scheme, server and port stay readable, while the login and all that follows the server
        // go, up to the next space.
        row("address", "reading https://u:p@a.example:81/b?token=1: 404", "reading https://a.example:81/… 404");
        row("server", "https://a.example failed", "https://a.example failed");
        // An address in percent encoding is cut in the same way, with its encoded start left as it
        // was.
        row("in an address", "GET /api/book/https%3A%2F%2Fa.example%2Fb%3Fc%3D1", "GET /api/book/https%3A%2F%2Fa.example/…");
        // A header is hidden up to the end of its line, semicolons included, and the next line
        // stays.
        row("header", "sent Cookie: a=1; b=2\nand", "sent Cookie: …\nand");
        row("key", "答复 {`apiKey`:`sk-1`,`n`:1}", "答复 {`apiKey`:`…`,`n`:1}");
        row("nothing", "--> 数据库: /home/a/reader.sqlite", "--> 数据库: /home/a/reader.sqlite");
    }

    void journal()
    {
        QFETCH(QString, message);
        QTEST(Secrets::forJournal(message), "line");
    }
};

QTEST_APPLESS_MAIN(SecretsTest)
#include "secrets_test.moc"
