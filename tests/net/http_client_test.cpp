/*
 * Sends requests through http::send() and NM to small servers on this computer, and checks both
 * the outcome and what arrived there. A test sets up answers by path, sends, and then looks at the
 * response, the kind of error or the recorded requests. The cookie jar, the list of own ports and
 * the http_proxy variable belong to the whole process, so what one test leaves in them reaches the
 * next ones. Cookies do stay from test to test, which some checks allow for.
 */
#include "net/cookie_jar.h"
#include "net/cookie_store.h"
#include "net/hosts.h"
#include "net/http_client.h"
#include "net/nm.h"
#include "net/own_ports.h"
#include "net/str_response.h"
#include "settings/folder.h"
#include "support/outcome.h"
#include "support/test_site.h"

#include <QDir>
#include <QElapsedTimer>
#include <QNetworkInterface>
#include <QProcess>
#include <QSslKey>
#include <QTemporaryDir>
#include <QTest>

using namespace reader;
using namespace std::chrono_literals;
using Answer = TestSite::Answer;
using Ending = TestSite::Ending;

class HttpClientTest : public QObject {
    Q_OBJECT

    TestSite m_site;

    HttpRequest to(const QString& path) const
    {
        HttpRequest request;
        request.url = m_site.url(path);
        return request;
    }
    // The kind of the error with which a request fails, or -1.
    static int errorOf(HttpRequest request)
    {
        // The request is taken by value, so a caller can send its own again. Since -1 means
        // success, ">= 0" in the tests accepts any kind of HttpError. Other exceptions pass
        // through and fail the test.
        try {
            await(http::send(std::move(request)));
            return -1;
        } catch (const HttpError& error) {
            return int(error.kind);
        }
    }

private slots:
    void initTestCase()
    {
        // Cookies of an earlier run would spoil the counts below, so the folder goes before
        // NM::setup() starts work on it.
        QDir(FsEntities::rootPath()).removeRecursively();
        await(NM::setup());
    }
    void init() { m_site.forget(); }

    void addressesTravelAsWritten_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<QByteArray>("target");
        // "%u4e66" is no valid escape and "%D6%D0" is no UTF-8. Decoding and encoding them again
        // would change them, and a site that expects its own charset would not understand the
        // result.
        QTest::newRow("escapes of other charsets") << "/s?q=%u4e66&p=%D6%D0" << QByteArray("/s?q=%u4e66&p=%D6%D0");
        // Characters outside ASCII travel as the escaped bytes of their UTF-8 form, and so do the
        // space, quote and braces.
        QTest::newRow("characters") << QString::fromUtf8("/书 1?q=a b\"{}") << QByteArray("/%E4%B9%A6%201?q=a%20b%22%7B%7D");
        QTest::newRow("fragment") << "/a?b#c" << QByteArray("/a?b");
        // The path is not shortened to "/b", though both would name the same place in a browser.
        QTest::newRow("dots") << "/a/../b" << QByteArray("/a/../b");
    }
    void addressesTravelAsWritten()
    {
        QFETCH(QString, path);
        QFETCH(QByteArray, target);
        // Nothing is set up under these paths. A 404 comes back from http::send() as a normal
        // response and is not thrown.
        QCOMPARE(await(http::send(to(path))).status, 404);
        QCOMPARE(m_site.requests().last().target, target);
    }

    void addressesWithoutScheme()
    {
        m_site.on("/", Answer("there"));
        const QString address = to("/").url.section("://", 1);
        for (const QString& url : {address, "//" + address, address + "?from=http://site.com/"}) {
            HttpRequest request;
            request.url = url;
            request.headers = {{"Cookie", "id=1"}};
            // The comparison is with the bare host. If the address were misread, with the port or
            // "site.com" in the host, it would fail and the cookie would not be sent.
            request.getsLogin = [](const QString& host) { return host == u"127.0.0.1"; };
            request.mayBeLocal = request.getsLogin;
            QCOMPARE(await(http::send(request)).body, "there");
            QCOMPARE(m_site.requests().last().headers.value("cookie"), "id=1");
        }
    }

    void redirects()
    {
        // A relative target: "b?x=1" seen from "/a" becomes "/b?x=1", as the list of redirects
        // shows below.
        m_site.on("/a", Answer::redirect("b?x=1"));
        m_site.on("/b", Answer::redirect("/c", 307));
        m_site.on("/c", [](const auto& request) { return Answer(request.method + ' ' + request.body); });
        m_site.on("/loop", Answer::redirect("/loop"));

        HttpRequest request = to("/a");
        request.method = "POST";
        request.body = "q=1";
        const HttpResponse response = await(http::send(request));
        // The first redirect turns POST into GET and drops the body, and the 307 after it keeps
        // that GET. Started at "/b", the 307 is the only step, so "POST q=1" arrives whole.
        QCOMPARE(response.body, "GET ");
        QCOMPARE(response.finalUrl, m_site.url("/c"));
        // The list holds the addresses that were left, in order. The last one is in finalUrl
        // alone.
        QCOMPARE(response.redirects, QStringList({m_site.url("/a"), m_site.url("/b?x=1")}));

        request.url = m_site.url("/b");
        QCOMPARE(await(http::send(request)).body, "POST q=1");
        request.followRedirects = false;
        QCOMPARE(await(http::send(request)).status, 307);

        QCOMPARE(errorOf(to("/loop")), int(HttpErrorKind::unknown));
        // The first request and five redirects make six arrivals. The sixth redirect is not
        // followed and ends as an error.
        QCOMPARE(m_site.count("/loop"), 6);
    }

    void secretsStayWithTheirSite()
    {
        // Its port alone makes this another site, which is enough for the secrets to stay behind.
        TestSite other;
        other.on("/", Answer("there"));
        m_site.on("/away", Answer::redirect(other.url("/").toUtf8()));
        HttpRequest request = to("/away");
        request.headers = {{"Authorization", "secret"}, {"Cookie", "id=1"}, {"X-Other", "1\r\nX-Added: 2"}};
        QCOMPARE(await(http::send(request)).body, "there");
        const auto headers = other.requests().last().headers;
        QVERIFY(!headers.contains("authorization") && !headers.contains("cookie") && !headers.contains("x-added"));
        // The line break inside the value became two spaces, one for "\r" and one for "\n". It
        // thus stays one header, and no "X-Added" comes into being.
        QCOMPARE(headers.value("x-other"), "1  X-Added: 2");
    }

    // Neither a library nor a key goes where a disk or a voice sends them.
    void entrustedServers_data()
    {
        QTest::addColumn<QString>("method");
        QTest::addColumn<int>("status");
        QTest::addColumn<bool>("isOther");
        // What the final server is to receive. Empty means that the redirect is not followed and
        // is itself the response.
        QTest::addColumn<QByteArray>("arrives");
        QTest::newRow("a file to send") << "PUT" << 307 << true << QByteArray();
        QTest::newRow("a file to delete") << "DELETE" << 302 << true << QByteArray();
        // Not followed even within the same site: a 303 would turn the upload into a GET, and the
        // 200 of that page would look like success.
        QTest::newRow("a page in place of an answer") << "PUT" << 303 << false << QByteArray();
        QTest::newRow("a text to speak") << "POST" << 308 << true << QByteArray();
        // The 303 leads on with a GET and no body, so the text stays where it was sent and only
        // the sound is fetched elsewhere. With the 308 above, the text itself would have to go
        // along.
        QTest::newRow("its sound") << "POST" << 303 << true << QByteArray("GET ");
        QTest::newRow("a file to fetch") << "GET" << 302 << true << QByteArray("GET ");
        QTest::newRow("another address there") << "PUT" << 307 << false << QByteArray("PUT text");
    }
    void entrustedServers()
    {
        QFETCH(QString, method);
        QFETCH(int, status);
        QFETCH(bool, isOther);
        QFETCH(QByteArray, arrives);
        TestSite other;
        const auto take = [](const auto& request) { return Answer(request.method + ' ' + request.body); };
        other.on("/", take);
        m_site.on("/", take);
        m_site.on("/away", Answer::redirect(isOther ? other.url("/").toUtf8() : "/", status));
        HttpRequest request = to("/away");
        request.method = method;
        request.headers = {{"X-Api-Key", "secret"}, {"Range", "bytes=0-"}};
        request.login = {"me", "secret"};
        request.isEntrusted = true;
        if (method != "GET")
            request.body = "text";
        const HttpResponse response = await(http::send(request));
        // A redirect that isn't followed gives its own status, such as 307, and no exception.
        QCOMPARE(response.status, arrives.isEmpty() ? status : 200);
        if (!arrives.isEmpty())
            QCOMPARE(response.body, arrives);
        QCOMPARE(other.count(), isOther && !arrives.isEmpty() ? 1 : 0);
        for (const TestSite::Request& arrived : other.requests()) {
            QVERIFY(!arrived.headers.contains("x-api-key") && !arrived.headers.contains("authorization"));
            // Range is no secret, and without it a download that wants a part would get the whole
            // file from the new place.
            QVERIFY(arrived.headers.contains("range"));
        }
    }

    void entrustedServersElsewhere()
    {
        // Behind a proxy only a site's name tells where it lies.
        TestSite proxy;
        // The proxy answers for whatever host is asked for, so "disk.example" needs no real
        // address. The client sees no address of the far side either and has to judge by the host
        // in the redirect.
        proxy.onOthers([](const TestSite::Request& request) {
            const bool isFirst = request.headers.value("host") == "disk.example";
            return isFirst ? Answer::redirect("http://192.168.1.1/reboot") : Answer("done");
        });
        qputenv("http_proxy", proxy.url().toUtf8());
        HttpRequest request {.url = "http://disk.example/", .isEntrusted = true};
        // A public name that leads to an address in the home network is an error, whereas the
        // request below starts from such an address and may go on to another.
        QVERIFY(errorOf(request) >= 0);
        // One at home may lead to others there.
        proxy.onOthers([](const TestSite::Request& request) {
            const bool isFirst = request.headers.value("host") == "192.168.1.2";
            return isFirst ? Answer::redirect("http://192.168.1.3/file") : Answer("done");
        });
        request.url = "http://192.168.1.2/";
        QCOMPARE(await(http::send(request)).body, "done");
        qunsetenv("http_proxy");
    }

    void localPeers()
    {
        for (const char* peer :
            {"127.0.0.1", "::1", "::ffff:10.0.0.1", "::127.0.0.1", "169.254.169.254", "100.100.100.200", "fd12::1", "fe80::1"})
            QVERIFY2(hosts::isLocal(peer, "192.168.1.2"), peer);
        // Transparent proxies give these to every site.
        for (const char* peer : {"8.8.8.8", "::ffff:8.8.8.8", "2001:db8:1:3::1", "198.18.0.1", "fc00::1"})
            QVERIFY2(!hosts::isLocal(peer, "2001:db8:1:2::5"), peer);
        // The first four groups, 2001:db8:1:2, agree with this computer's own address, so both are
        // in one network. Above, 1:3 against 1:2 was enough to be outside.
        QVERIFY(hosts::isLocal("2001:db8:1:2::1", "2001:db8:1:2::5"));
        // The computer's own address is local even when it is a public one.
        QVERIFY(hosts::isLocal("8.8.8.8", "8.8.8.8"));
    }

    void lookAlikes()
    {
        // The second letter is Cyrillic among Latin ones, so the name is shown in its encoded
        // form.
        QCOMPARE(hosts::shownHost("b\u0430nk-demo.com"), "xn--bnk-demo-16g.com");
        // All of its letters are of one script.
        QCOMPARE(hosts::shownHost("\u0430\u0440\u0440\u04CF\u0435.com"), "xn--80ak6aa92e.com");
        // Names that must stay readable: Chinese with or without Latin letters, Cyrillic that
        // can't be taken for Latin, and accents. A rule against every mixture or every foreign
        // letter would be too strict.
        for (const QString host : {"例子abc.com", "中文.com", "почта.com", "bücher.example", "127.0.0.1"})
            QCOMPARE(hosts::shownHost(host), host);
    }

    // Under no name, and whoever leads there.
    void ownServersAreClosed()
    {
        TestSite own, other;
        own.on("/", Answer("secret"));
        other.on("/", Answer("there"));
        const quint16 port = quint16(QUrl(own.url()).port());
        const auto through = [port](const QString& host) { return "http://" + host + ':' + QString::number(port) + '/'; };
        // From here on this port is closed to requests, whatever host they name, until remove()
        // below.
        ownPorts::add(port);
        m_site.on("/to-own", Answer::redirect(through("localhost").toUtf8()));
        // Other spellings of the same computer: "127.1" leaves out the zeros, and 2130706433 is
        // 127 * 16777216 + 1, the same number as 0x7f000001.
        for (const char* host : {"127.0.0.1", "localhost", "0.0.0.0", "127.1", "2130706433", "0x7f000001", "[::ffff:127.0.0.1]"})
            QVERIFY2(errorOf({.url = through(host)}) >= 0, host);
        QVERIFY(errorOf(to("/to-own")) >= 0);
        // It runs on this computer as well, so what is closed is the port and not the host.
        QCOMPARE(await(http::send({.url = other.url("/")})).body, "there");

        // A proxy on this computer would find the way, too.
        qputenv("http_proxy", other.url().toUtf8());
        // The count starts anew, because from now on this site acts as the proxy and has to show
        // what gets that far.
        other.forget();
        for (const char* host : {"books.example", "/127.0.0.1"})
            QVERIFY2(errorOf({.url = through(host)}) >= 0, host);
        // These count as local by their spelling alone: a dot at the end, a name without dots,
        // ".local", or a stray slash. The callback says no, so none may reach the proxy.
        for (const char* host : {"localhost.", "127.0.0.1.", "router", "disk.local", "/192.168.1.1"}) {
            const auto refuse = [](const LocalServer&) { return false; };
            QVERIFY2(errorOf({.url = "http://" + QString(host) + '/', .mayBeLocal = refuse}) >= 0, host);
        }
        await(http::send({.url = "http://books.example/"}));
        qunsetenv("http_proxy");
        // The one arrival is the plain request just above, which also proves that the proxy was in
        // use while the others were refused.
        QCOMPARE(other.count(), 1);

        QCOMPARE(own.count(), 0);
        ownPorts::remove(port);
        // The same server answers once its port is off the list, so the refusals above came from
        // the list and not from a server that was down. The count of 0 has to be checked before
        // this.
        QCOMPARE(await(http::send({.url = own.url("/")})).body, "secret");
        for (const char* peer : {"127.0.0.1", "::ffff:127.0.0.1", "::1", "192.168.1.2"})
            QVERIFY2(hosts::isThisComputer(peer, "192.168.1.2"), peer);
        QVERIFY(!hosts::isThisComputer("192.168.1.3", "192.168.1.2"));
        // The second argument is deliberately none of this computer's addresses, so the function
        // has to know the network interfaces by itself.
        for (const QHostAddress& address : QNetworkInterface::allAddresses())
            QVERIFY2(hosts::isThisComputer(address.toString(), "198.51.100.1"), qPrintable(address.toString()));
    }

    void failsByKind_data()
    {
        QTest::addColumn<Answer>("answer");
        QTest::addColumn<int>("kind");
        QTest::newRow("dropped") << Answer("x").with(Ending::drop) << int(HttpErrorKind::connectionError);
        QTest::newRow("never answers") << Answer("x").after(120s) << int(HttpErrorKind::receiveTimeout);
        QTest::newRow("stops halfway") << Answer("1234").with(Ending::stall) << int(HttpErrorKind::receiveTimeout);
        QTest::newRow("never ends") << Answer(QByteArray(1000, 'x')).with(Ending::endless) << int(HttpErrorKind::receiveTimeout);
        // 2 << 20 is 2 MiB, twice the limit of 1 MiB set below.
        QTest::newRow("too large") << Answer(QByteArray(2 << 20, 'x')) << int(HttpErrorKind::tooLarge);
    }
    void failsByKind()
    {
        QFETCH(Answer, answer);
        QFETCH(int, kind);
        m_site.on("/bad", answer);
        HttpRequest request = to("/bad");
        if (kind == int(HttpErrorKind::receiveTimeout)) {
            // The short limit is for silence, before the answer or in the middle of it. An answer
            // that keeps coming needs the limit on the whole time. Rows that expect another kind
            // of error keep the usual limits, so that a slow computer doesn't turn them into
            // timeouts.
            request.stallTimeout = 150ms;
            request.totalTimeout = 600ms;
        }
        // 0 means no limit. With one, the endless answer could end as tooLarge before its time is
        // up.
        request.maxBody = answer.ending == Ending::endless ? 0 : 1 << 20;
        QElapsedTimer timer;
        timer.start();
        QCOMPARE(errorOf(request), kind);
        // Far below the 120 seconds of the slow answer, so the client must have given up by
        // itself.
        QVERIFY(timer.elapsed() < 30'000);
    }

    void nobodyListens()
    {
        HttpRequest request;
        request.url = "http://127.0.0.1:1/";
        QCOMPARE(errorOf(request), int(HttpErrorKind::connectionError));
        // A scheme other than the web's is an error, and the file is not read.
        request.url = "file:///etc/hostname";
        QCOMPARE(errorOf(request), int(HttpErrorKind::unknown));
    }

    void refusesUnknownCertificates()
    {
        QTemporaryDir folder;
        const QString key = folder.filePath("key.pem");
        const QString certificate = folder.filePath("certificate.pem");
        // The certificate names the right address and is in date, so its unknown issuer is what
        // remains to be refused. Any exit code but 0 skips the test, also when the program is not
        // installed.
        if (QProcess::execute("openssl",
                {"req", "-x509", "-newkey", "rsa:2048", "-nodes", "-days", "2", "-subj", "/CN=127.0.0.1", "-addext",
                    "subjectAltName=IP:127.0.0.1", "-keyout", key, "-out", certificate}))
            QSKIP("needs the openssl program");
        QFile keyFile(key);
        QVERIFY(keyFile.open(QIODevice::ReadOnly));
        QSslConfiguration configuration;
        configuration.setPrivateKey(QSslKey(&keyFile, QSsl::Rsa));
        configuration.setLocalCertificate(QSslCertificate::fromPath(certificate).value(0));
        TestSite site(configuration);
        HttpRequest request;
        request.url = site.url("/");
        QCOMPARE(errorOf(request), int(HttpErrorKind::badCertificate));
        // The connection ends during the handshake, before the request with its headers is sent.
        QCOMPARE(site.count(), 0);
    }

    void cancels()
    {
        m_site.on("/slow", Answer("x").after(120s));
        HttpRequest request = to("/slow");
        // The copied handle still belongs to the same request, and so does the one in the copy
        // that errorOf() sends. The timer fires while await() runs the event loop.
        QTimer::singleShot(50, this, [cancel = request.cancel] { cancel.cancel(); });
        QElapsedTimer timer;
        timer.start();
        QCOMPARE(errorOf(request), int(HttpErrorKind::cancel));
        // The timer has already fired, so this one fails because the request remains cancelled. To
        // send it again one needs a new request.
        QCOMPARE(errorOf(request), int(HttpErrorKind::cancel));
        QVERIFY(timer.elapsed() < 30'000);
    }

    void reportsProgress()
    {
        m_site.on("/large", Answer(QByteArray(3 << 20, 'x')));
        HttpRequest request = to("/large");
        std::pair<qint64, qint64> last;
        request.onProgress = [&](qint64 received, qint64 expected) { last = {received, expected}; };
        QCOMPARE(await(http::send(request)).body.size(), 3 << 20);
        // The last report has to be the complete one: 3,145,728 bytes received of as many
        // expected.
        QCOMPARE(last, (std::pair<qint64, qint64> {3 << 20, 3 << 20}));
    }

    void unpacks()
    {
        // "hello" as gzip writes it.
        const auto packed = QByteArray::fromBase64("H4sIAAAAAAACA8tIzcnJBwCGphA2BQAAAA==");
        m_site.on("/packed", Answer(packed).with("Content-Encoding", "gzip"));
        HttpRequest request = to("/packed");
        // When a caller sets this header itself, Qt no longer unpacks the answer on its own, so
        // the client has to.
        request.headers = {{"Accept-Encoding", "gzip"}};
        QCOMPARE(await(http::send(request)).body, "hello");
        // In any way that servers pack, also in pieces, several times or without a head.
        const QList<std::pair<QByteArray, QByteArray>> ways = {
            {"deflate", "eJzLSM3JyQcABiwCFQ=="},
            {"Deflate", "y0jNyckHAA=="},
            {"br", "CwKAaGVsbG8D"},
            {"zstd", "KLUv/QRYKQAAaGVsbG+jbZ+I"},
            {"gzip, br", "CwyAH4sIAAAAAAAAA8tIzcnJBwCGphA2BQAAAAM="},
        };
        // The name of the encoding is read without regard to case. Where there are two, they stand
        // in the order in which they were applied, so "gzip, br" is undone from the right: first
        // br, then gzip.
        for (const auto& [encoding, body] : ways) {
            const QByteArray answer = QByteArray::fromBase64(body);
            m_site.on("/packed", Answer(answer).with("Content-Encoding", encoding));
            QCOMPARE(await(http::send(to("/packed"))).body, "hello");
        }
        // A damaged page is a failure.
        m_site.on("/packed", Answer("\x1f\x8b no page").with("Content-Encoding", "gzip"));
        // The text begins with the mark of gzip but can't be unpacked. Neither the raw bytes nor
        // an empty page may pass for an answer.
        QVERIFY(errorOf(to("/packed")) != -1);
        // Some servers name a charset there.
        m_site.on("/plain", Answer("hello").with("Content-Encoding", "utf-8"));
        QCOMPARE(await(http::send(to("/plain"))).body, "hello");
    }

    void cookiesAreKept()
    {
        m_site.on("/login", Answer::redirect("/home").with("Set-Cookie", "id=7; Path=/; Max-Age=1000"));
        m_site.on("/home", [](const auto& request) { return Answer(request.headers.value("cookie")); });
        HttpRequest request = to("/login");
        // Without useCookies the cookie is neither kept nor sent on to "/home", though both happen
        // within one call.
        QCOMPARE(await(http::send(request)).body, "");
        request.useCookies = true;
        request.headers = {{"Cookie", "own=1"}};
        // The cookie set by the redirect is already sent with the next step, after the one the
        // request brought along.
        QCOMPARE(await(http::send(request)).body, "own=1; id=7");
        request.headers = {{"cookie", "id=8"}};
        request.url = m_site.url("/home");
        // The request's own "id" replaces the one in the jar, and the lower-case header name makes
        // no difference.
        QCOMPARE(await(http::send(request)).body, "id=8");

        Answer many("x");
        for (int i = 0; i < 250; ++i)
            many.headers.emplaceBack("Set-Cookie", "c" + QByteArray::number(i) + "=1; Path=/many; Max-Age=1000");
        m_site.on("/many", many);
        request.url = m_site.url("/many");
        await(http::send(request));
        // 250 were set and 180 are left, so the jar limits what one site can store. The earlier
        // "id" may have been pushed out, which is why "/login" is visited again below.
        QCOMPARE(CookieStore::cookieJar()->cookiesForUrl(m_site.url("/many")).size(), 180);
        m_site.on("/login", Answer("x").with("Set-Cookie", "id=7; Path=/; Max-Age=1000"));
        request.url = m_site.url("/login");
        await(http::send(request));

        // The second jar reads what lies on the disk, so the first has to write before it is made.
        CookieStore::cookieJar()->flush();
        const QString folder = FsEntities::rootPath() + "/.cookies";
        CookieJar again(folder);
        // Just "id": the many others were set for "/many" and don't apply to "/".
        QCOMPARE(again.cookiesForUrl(m_site.url("/")).size(), 1);
        QCOMPARE(QFileInfo(folder + "/cookies.txt").permissions() & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
        QVERIFY_THROWS_EXCEPTION(Error, await(CookieStore::setup()));
    }

    // What another site gave the pages in view is none of a source's business.
    void sourcesHaveTheirOwnCookies()
    {
        const auto echo = [](const auto& request) { return Answer(request.headers.value("cookie")); };
        m_site.on("/shown", echo);
        m_site.on("/visit", Answer("x").with("Set-Cookie", "visitor=7; Path=/"));
        CookieStore::addCookies(m_site.url("/"), {QNetworkCookie("member", "1")});
        // Sends in the name of a source, which has a key of its own and a list of hosts.
        const auto sent = [this](const SourceCookies& source, const QString& path) {
            HttpRequest request = to(path);
            request.useCookies = true;
            request.sourceCookies = source;
            return await(http::send(request)).body;
        };
        const SourceCookies stranger {"https://a.example", {"a.example"}}, other {"https://b.example", {}};
        // "member" is in the common jar, but this source lists only "a.example" and so doesn't get
        // it for 127.0.0.1.
        QCOMPARE(sent(stranger, "/shown"), "");
        sent(stranger, "/visit");
        QCOMPARE(sent(stranger, "/shown"), "visitor=7");
        QCOMPARE(sent(other, "/shown"), "");
        // This source lists the host, so it gets the common cookies too. Others from earlier tests
        // may be among them, hence contains().
        QVERIFY(sent({"https://c.example", {"127.0.0.1"}}, "/shown").contains("member=1"));
        // The pages in view don't get them either, nor do they get lost.
        QVERIFY(!CookieStore::cookieJar()->cookiesOfSite("127.0.0.1").contains(QNetworkCookie("visitor", "7")));
        CookieStore::cookieJar()->flush();
        CookieJar again(FsEntities::rootPath() + "/.cookies");
        // "visitor" has no Max-Age, so a browser would drop it at its end. Here it is still there
        // after the jar is read again.
        QCOMPARE(again.cookiesOfSource(stranger.source, m_site.url("/")).size(), 1);
        // No site sets cookies for all that end like it.
        again.setCookiesOfSource("s", QNetworkCookie::parseCookies("a=1; Domain=com"), QUrl("https://a.com/"));
        // A site may set cookies for its own parent domain, and "m.a.com" then gets this one too.
        // "Domain=com" is refused, so "b.com" has none.
        again.setCookiesOfSource("s", QNetworkCookie::parseCookies("b=1; Domain=a.com"), QUrl("https://www.a.com/"));
        QCOMPARE(again.cookiesOfSource("s", QUrl("https://b.com/")).size(), 0);
        QCOMPARE(again.cookiesOfSource("s", QUrl("https://m.a.com/")).size(), 1);
    }

    void readsTexts_data()
    {
        QTest::addColumn<QByteArray>("type");
        QTest::addColumn<QByteArray>("body");
        const QByteArray gbk = "\xD6\xD0\xCE\xC4";
        QTest::newRow("declared") << QByteArray("text/html; Charset=GB2312") << gbk;
        QTest::newRow("quoted") << QByteArray("text/html; charset=\"gbk\"") << gbk;
        QTest::newRow("in the page") << QByteArray("text/html") << QByteArray("<meta charset='gbk'>") + gbk;
        // No charset is named, and the first 5,000 bytes are plain spaces. A guess from the
        // beginning of the page alone would have nothing to go by.
        QTest::newRow("far into the page") << QByteArray("text/html") << QByteArray(5000, ' ') + QByteArray("中文");
        QTest::newRow("mark") << QByteArray("text/html; charset=utf-8") << QByteArray("\xEF\xBB\xBF中文");
    }
    void readsTexts()
    {
        QFETCH(QByteArray, type);
        QFETCH(QByteArray, body);
        m_site.on("/text", Answer(body, type));
        const QString text = NetworkUtils::parseResponseToString(await(http::send(to("/text"))));
        // The end is compared because some rows have other text in front. The byte order mark must
        // be gone, as it would otherwise stick to the first word.
        QVERIFY2(text.endsWith(QString::fromUtf8("中文")) && !text.startsWith(QChar::ByteOrderMark), qPrintable(text));
    }

    void sharedClient()
    {
        m_site.on("/json", Answer(R"({"a": 12345678901234567})", "application/json; charset=utf-8"));
        m_site.on(
            "/echo", [](const auto& request) { return Answer(request.headers.value("content-type") + '|' + request.body); });
        // The number is above 2^53 (9,007,199,254,740,992), where a double no longer holds every
        // integer. It has to be kept as an integer to come back unchanged.
        QCOMPARE(await(NM::get(m_site.url("/json"))), Json::parse(R"({"a": 12345678901234567})"));
        QCOMPARE(await(NM::post(m_site.url("/echo"), Json {{"a", 1}})), Json("application/json|{\"a\":1}"));
        NM::Options form;
        form.contentType = "application/x-www-form-urlencoded";
        // The space becomes "+" and the "&" inside the value "%26", or else it would begin a new
        // field. The number 3 is written as text.
        QCOMPARE(await(NM::post(m_site.url("/echo"), Json {{"a b", "1&2"}, {"c", 3}}, form)),
            Json("application/x-www-form-urlencoded|a+b=1%262&c=3"));
        const Json multipart = await(NM::post(m_site.url("/echo"), FormData {{{"tag", "x"}}, {{"file", "a\"b.png", "data"}}}));
        // A bare quote would end the file name early, so it is written as "%22".
        QVERIFY(textOf(multipart)->contains("name=\"file\"; filename=\"a%22b.png\"\r\n"));
        try {
            // Unlike http::send(), NM throws for a 404. The response travels inside the error, so
            // callers can still look at its status.
            await(NM::get(m_site.url("/missing")));
            QFAIL("a missing page is no answer");
        } catch (const HttpError& error) {
            QCOMPARE(error.kind, HttpErrorKind::badResponse);
            QCOMPARE(error.response.status, 404);
        }
    }
};

QTEST_GUILESS_MAIN(HttpClientTest)
#include "http_client_test.moc"
