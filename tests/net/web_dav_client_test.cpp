/*
 * Runs WebDavClient against TestSite, a scripted HTTP server, and checks both what the client
 * returns and which requests reached the server. A test registers answers by path with on(),
 * builds a client on the site's url and waits for its tasks with await(), or takes the error text
 * with failureOf(). An answer registered again for a path counts for later requests, which is how
 * a server changes its mind within a test. The helpers at the top build the XML of a listing from
 * paths and sizes. Between the tests only the temporary folder is shared.
 */
#include "net/web_dav_client.h"

#include "net/nm.h"
#include "settings/folder.h"
#include "settings/trans.h"
#include "support/outcome.h"
#include "support/test_site.h"

#include <QFileInfo>
#include <QTemporaryDir>
#include <QTest>

using namespace reader;
using Answer = TestSite::Answer;
using Ending = TestSite::Ending;

namespace {

// The DAV: namespace has the prefix x here, and elements without a prefix belong to "other". A
// client that looks for a fixed prefix finds nothing in such a listing.
Answer list(const QByteArray& responses)
{
    Answer answer("<?xml version=\"1.0\"?><x:multistatus xmlns:x=\"DAV:\" xmlns=\"other\">" + responses + "</x:multistatus>");
    // 207 is Multi-Status, with which WebDAV answers a PROPFIND.
    answer.status = 207;
    return answer;
}

// The second getcontentlength belongs to the namespace "other" and says 1, so a parser that goes
// by local names alone reports a wrong size. The empty resourcetype marks something that is no
// folder.
QByteArray file(const QByteArray& href, int size)
{
    return "<x:response><x:href>" + href + "</x:href><x:propstat><x:prop><x:resourcetype/><x:getcontentlength>"
        + QByteArray::number(size) + "</x:getcontentlength><getcontentlength>1</getcontentlength><x:getlastmodified>"
        + "Thu, 31 Dec 2026 22:04:11 GMT</x:getlastmodified></x:prop></x:propstat></x:response>";
}

// The collection element alone tells a folder from a file. Size and date are left out, so the
// client has to do without them.
QByteArray folder(const QByteArray& href)
{
    return "<x:response><x:href>" + href
        + "</x:href><x:propstat><x:prop><x:resourcetype><x:collection/></x:resourcetype></x:prop></x:propstat></x:response>";
}

}

class WebDavClientTest : public QObject {
    Q_OBJECT

    QTemporaryDir m_folder;

    // The QFile is closed and flushed when it goes out of scope, so the content is on disk once
    // the caller has the path. Each call overwrites the same file: finish one upload before
    // writing the next.
    QString write(const QByteArray& content) const
    {
        QFile file(m_folder.filePath("source"));
        if (file.open(QIODevice::WriteOnly))
            file.write(content);
        return file.fileName();
    }

private slots:
    void lists()
    {
        TestSite site;
        site.on("/d%20v/", list(folder("/d%20v")));
        // The folder lists itself, a subfolder by its full address, and a file with a bare space
        // but an encoded plus. Of these the subfolder has to be entered and the file has to come
        // out as "a/one+.txt"; the four names after them have to vanish.
        site.on("/d%20v/a/",
            list(folder("/d%20v/a/") + folder(site.url("/d%20v/a/%E4%B9%A6").toUtf8())
                + file("/d v/a/one%2B.txt", 3)
                // Names that lead elsewhere.
                + file("/d%20v/a/../../x", 9) + file("/d%20v/a/..%2f..%2fx", 9) + file("/etc/x", 9) + file("/d%20v/a/..", 9)));
        // The same folder as above with its hex digits in lower case. Compared as raw text, %e4
        // and %E4 differ, and the folder would pass for a child of itself.
        site.on("/d%20v/a/%E4%B9%A6/", list(folder("/d%20v/a/%e4%b9%a6/") + file("/d%20v/a/%e4%b9%a6/two", 4)));
        WebDavClient client(site.url("/d v"), "me", "secret");
        const auto files = await(client.readDirAll("a"));
        QCOMPARE(files.size(), 2);
        QCOMPARE(files[0].path, "a/one+.txt");
        QCOMPARE(files[0].size, 3);
        QCOMPARE(files[0].modified, QDateTime({2026, 12, 31}, {22, 4, 11}, Qt::UTC));
        QCOMPARE(files[1].path, "a/书/two");
        // What doesn't exist is an empty result and no failure.
        QVERIFY(!await(client.findFile("b")));
    }

    // Some services list so many files at a time.
    void pages()
    {
        TestSite site;
        // The first page carries two Link headers, and only the one with rel="next" counts. Its
        // host and path are wrong on purpose: "a/two" can be found only if the client takes the
        // query from=1 and asks /a/ on its own server again.
        site.on("/a/", [](const TestSite::Request& request) {
            return request.query == "from=1" ? list(file("/a/two", 3))
                                             : Answer(list(folder("/a/") + file("/a/one", 3)))
                                                   .with("Link", "</style>; rel=preload")
                                                   .with("Link", "<http://elsewhere.test/b/?from=1>; rel=\"next\"");
        });
        WebDavClient client(site.url(), "me", "secret");
        const auto files = await(client.readDirAll("a"));
        QCOMPARE(files.size(), 2);
        QCOMPARE(files[1].path, "a/two");
        // This one sends the first page for ever.
        site.on("/b/", Answer(list(folder("/b/") + file("/b/one", 3))).with("Link", "<?from=1>; rel=next"));
        // The same page comes with each request, so the client has to notice that it gets nowhere,
        // and must not list "b/one" twice.
        QCOMPARE(await(client.readDirAll("b")).size(), 1);
    }

    // The way there may lead through a proxy.
    void otherPaths()
    {
        TestSite site;
        // Asked for /outer/a/, the server speaks of /inner/a/. The client has to match its request
        // with the folder's own entry to see that "one" lies in a.
        site.on("/outer/a/", list(folder("/inner/a/") + file("/inner/a/one", 3)));
        site.on("/outer/a/one", Answer(""));
        // Doubled slashes in the address have to collapse, or /outer/a/ isn't met.
        WebDavClient client(site.url("//outer//"), "me", "secret");
        const auto files = await(client.readDirAll("a"));
        QCOMPARE(files.size(), 1);
        QCOMPARE(files.first().path, "a/one");
        await(client.move("a/one", "书"));
        // The request goes to the outer path, but the destination is read by the server behind the
        // proxy, which knows /inner alone. Only the listing above mentions that path, so it has to
        // come before the move.
        QCOMPARE(site.requests("/outer/a/one").last().headers["destination"], site.url("/inner/%E4%B9%A6").toUtf8());
    }

    void busyServers()
    {
        TestSite site;
        std::atomic<int> count = 0;
        // Refuses each odd request and answers each even one, so an operation succeeds at its
        // second try. The count is shared by the handlers made here and goes on from one to the
        // next.
        const auto busy = [&](const char* after) {
            return [=, &count](const TestSite::Request&) {
                return ++count % 2 == 1
                    ? Answer::error(503, "Busy").with("Retry-After", after).with("Date", "Thu, 31 Dec 2026 22:04:11 GMT")
                    : Answer("text");
            };
        };
        WebDavClient client(site.url(), "me", "secret");
        QString waits;
        // One bracket for each call, so a wait that is never reported as over, or is reported
        // twice, shows in the string.
        client.onWait = [&waits](bool isWaiting) { waits += isWaiting ? u'(' : u')'; };
        site.on("/a", busy("1"));
        await(client.get("a", m_folder.filePath("a"), 4));
        await(client.put("a", write("text")));
        // Retry-After may be a date as well. Measured against the server's own Date header,
        // 22:04:12 is one second after 22:04:11; measured against the clock of this machine it
        // could be anything.
        site.on("/a", busy("Thu, 31 Dec 2026 22:04:12 GMT"));
        QCOMPARE(await(client.read("a")), "text");
        // Three operations with two requests each.
        QCOMPARE(count.load(), 6);
        QCOMPARE(waits, "()()()");
        site.on("/", Answer::error(503, "Busy").with("Retry-After", "10"));
        QCOMPARE(failureOf(client.ping(false)), Trans::tr("backup_netdisk_busy"));
        // Nobody waits an hour.
        site.on("/a", busy("3600"));
        QCOMPARE(failureOf(client.read("a")), Trans::tr("backup_netdisk_busy"));
    }

    // Many servers know files only without a slash behind them, and folders only with one.
    void slashes()
    {
        TestSite site;
        site.on("/", list(folder("/")));
        site.on("/a/", list(folder("/a/")));
        // Only the form without a slash is registered for the file, and only the one with a slash
        // for the folder, so a client that asks in the wrong form gets nothing.
        site.on("/a/b", list(file("/a/b", 3)));
        WebDavClient client(site.url(), "me", "secret");
        QVERIFY(await(client.hasFolder("a")));
        QCOMPARE(await(client.findFile("a/b")).value().size, 3);
        QVERIFY(!await(client.hasFolder("a/b")));
    }

    void foldersWithoutEnd()
    {
        TestSite site;
        // Each folder holds two more, so level n has 2^n of them and the walk never ends by
        // itself. Names are appended to the path as it was asked for, which therefore has to end
        // with a slash.
        site.onOthers([](const TestSite::Request& request) {
            return list(folder(request.path) + folder(request.path + "one/") + folder(request.path + "two/"));
        });
        WebDavClient client(site.url(), "me", "secret");
        QCOMPARE(failureOf(client.readDirAll("a")), Trans::tr("backup_netdisk_endless"));
        // Levels 0 to 10 make 2047 folders, and level 11 would bring them to 4095, so the client
        // has to give up before that level is done.
        QVERIFY(site.count() < 3000);
    }

    void signsIn_data()
    {
        // "used" is what an accepted Authorization header begins with. For Basic the whole value
        // is fixed by name and password; a Digest holds a hash that changes with the request, so
        // only its start can be compared.
        QTest::addColumn<QByteArray>("offer");
        QTest::addColumn<QByteArray>("used");
        QTest::newRow("basic") << QByteArray("Basic realm=\"x\"") << QByteArray("Basic bWU6c2VjcmV0");
        QTest::newRow("digest") << QByteArray("Digest realm=\"x\", nonce=\"1\", qop=\"auth\"")
                                << QByteArray("Digest username=\"me\"");
    }
    void signsIn()
    {
        QFETCH(QByteArray, offer);
        QFETCH(QByteArray, used);
        TestSite site;
        const QByteArray content = QByteArray("text ").repeated(100'000);
        QByteArray received;
        // Wraps an answer in a sign-in: 401 with the offer until the right header comes. Only the
        // body of an accepted request is kept, so "received" shows whether the upload arrived
        // whole.
        const auto protect = [&](const Answer& answer) {
            return [=, &received](const TestSite::Request& request) {
                if (!request.headers.value("authorization").startsWith(used))
                    return Answer::error(401, "Unauthorized").with("WWW-Authenticate", offer);
                received = request.body;
                return answer;
            };
        };
        site.on("/", protect(list(folder("/"))));
        site.on("/a", protect(Answer("")));
        WebDavClient client(site.url(), "me", "secret");
        await(client.ping());
        double progress = 0;
        await(client.put("a", write(content), [&](double share) { progress = share; }));
        QCOMPARE(received, content);
        // Tried for a while, since the last report of progress may come after the upload itself
        // has ended.
        QTRY_COMPARE(progress, 1.0);
    }

    void passwordStaysOnItsServer()
    {
        TestSite site, other;
        other.on("/a", Answer("text"));
        // /a never asks for a password, so the header on its first request has to come from what
        // the client knew before; the only challenge stands here.
        site.on("/", Answer::error(401, "Unauthorized").with("WWW-Authenticate", "Basic"));
        site.on("/a", Answer::redirect(other.url("/a").toUtf8(), 307));
        WebDavClient client(site.url(), "me", "secret");
        await(client.get("a", m_folder.filePath("a"), 4));
        QVERIFY(site.requests("/a").first().headers.contains("authorization"));
        QVERIFY(!other.requests("/a").first().headers.contains("authorization"));
    }

    // Without room for it one server lists a file that isn't there, and then no other in its folder.
    void whatAFailedUploadLeaves()
    {
        const Answer fault = Answer::error(500, "Internal Server Error");
        // "found" answers a PROPFIND for the file after the failed upload, "root" one for its
        // folder, and "last" is the last method that /a should see.
        struct Case {
            // A proxy before the server may say otherwise than that.
            int status;
            Answer found, root;
            QByteArray last;
        };
        // In the first two cases the file can't be looked up and its folder doesn't list it, so
        // the leftover is deleted. In the third a real file lies there, and in the fourth the
        // folder fails too and nothing is known: neither may lead to a DELETE.
        for (const Case& each : {Case {405, fault, list(folder("/")), "DELETE"}, {502, fault, list(folder("/")), "DELETE"},
                 {405, list(file("/a", 3)), list(folder("/")), "PROPFIND"}, {500, fault, fault, "PROPFIND"}}) {
            TestSite site;
            site.on("/", each.root);
            site.on("/a", [=](const TestSite::Request& request) {
                if (request.method == "PROPFIND")
                    return each.found;
                return request.method == "PUT" ? Answer::error(each.status, "No") : Answer("");
            });
            WebDavClient client(site.url(), "me", "secret");
            // Cleaning up doesn't turn the upload into a success.
            QVERIFY(!failureOf(client.write("a", "text")).isEmpty());
            QCOMPARE(site.requests("/a").last().method, each.last);
        }
    }

    void badServers()
    {
        TestSite site;
        // A new client for each answer, so that nothing learnt from the one before plays a part.
        const auto pingFails = [&](const Answer& answer) {
            site.on("/", answer);
            return failureOf(WebDavClient(site.url(), "me", "secret").ping());
        };
        QCOMPARE(pingFails("<html>Welcome"), Trans::tr("backup_netdisk_noWebDav"));
        QCOMPARE(pingFails(Answer::error(401, "Unauthorized")), Trans::tr("backup_netdisk_login"));
        Answer broken = list("<x:response>");
        QCOMPARE(pingFails(broken), Trans::tr("backup_netdisk_noWebDav"));
        QCOMPARE(pingFails(list(folder("/"))), "");

        WebDavClient client(site.url(), "me", "secret");
        const QString target = m_folder.filePath("target");
        // All ten announced bytes are there, so only the way the answer ends can give it away. In
        // the next case the ending is in order and the size is wrong.
        site.on("/cut", Answer("0123456789").with(Ending::cut));
        QVERIFY(!failureOf(client.get("cut", target, 10)).isEmpty());
        site.on("/other", Answer("0123"));
        QVERIFY(!failureOf(client.get("other", target, 10)).isEmpty());
        site.on("/endless", Answer("0123").with(Ending::endless));
        QVERIFY(!failureOf(client.get("endless", target, 10)).isEmpty());
        // Neither the target nor its ".part" may stay behind, or a broken download could be taken
        // for a file.
        QVERIFY(!QFileInfo::exists(target) && !QFileInfo::exists(target + ".part"));

        site.on("/full", Answer::error(507, "Insufficient Storage"));
        QCOMPARE(failureOf(client.put("full", write("x"))), Trans::tr("backup_netdisk_full"));
        site.on("/large", Answer::error(413, "Content Too Large"));
        QCOMPARE(failureOf(client.put("large", write("x"))), Trans::tr("backup_netdisk_tooLarge"));
        // An empty file would take the place of what lies there.
        site.on("/none", Answer(""));
        QVERIFY(!failureOf(client.put("none", m_folder.filePath("missing"))).isEmpty());
        // The missing source has to be noticed before a request goes out.
        QCOMPARE(site.count("/none"), 0);
    }
};

// The client needs an event loop but no window, so a QCoreApplication will do.
QTEST_GUILESS_MAIN(WebDavClientTest)
#include "web_dav_client_test.moc"
