/*
 * Sends real HTTP requests to the program's server over the loopback network and checks status,
 * body and what ended up in the database. The source address of a socket decides who is asking:
 * the computer itself, or a device about which the screen asks a question that FakeScreen answers
 * with `answer` and records in `questions`. Requests block on a pool thread while the test awaits
 * them. Each test gets a freshly started server, but the program starts once for all, and the
 * totals in books() count on no earlier test having stored a book.
 */
#include "books/book_services.h"
#include "server/form_files.h"
#include "server/local_address.h"
#include "server/server.h"
#include "server/web_page.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "store/favorite_dbm.h"
#include "support/fake_screen.h"
#include "support/program.h"

#include <QDir>
#include <QProcess>
#include <QSignalSpy>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTest>
#include <QWebSocket>

#include <unistd.h>

using namespace reader;

namespace {

const QString kOwn = u"127.0.0.1"_qs;
// Other addresses of the loopback network are other devices to the server.
const QString kPhone = u"127.0.0.2"_qs;

// Stays at status 0 when no connection was made, so a comparison with a real status fails. A body
// that isn't JSON is read as null.
struct Answer {
    int status = 0;
    QByteArray headers;
    QByteArray body;

    Json data() const { return at(parseJson(body).value_or(Json()), "data"); }
    // -1 when the request failed.
    qint64 count() const { return at(data(), "count").is_number() ? at(data(), "count").get<qint64>() : -1; }
};

// Blocks until the server closes the connection or is silent for 30 seconds. A request that leaves
// the connection open therefore costs that wait.
Answer exchange(const QByteArray& request, const QString& device, const QString& server = kOwn)
{
    QTcpSocket socket;
    // Sets the source address, by which the server tells devices apart; it has to come before
    // connecting.
    socket.bind(QHostAddress(device));
    socket.connectToHost(server, 10101);
    if (!socket.waitForConnected(30'000))
        return {};
    socket.write(request);
    QByteArray all;
    while (socket.waitForReadyRead(30'000))
        all += socket.readAll();
    const qsizetype end = all.indexOf("\r\n\r\n");
    // In "HTTP/1.1 403 Forbidden" the status is the three characters from index 9. Without an end
    // of the head, `end` is -1, and max() keeps first() from getting a negative length.
    return {all.mid(9, 3).toInt(), all.first(std::max<qsizetype>(end, 0)), all.mid(end + 4)};
}

// Keeps the blocking exchange off the test's thread and lets two requests be under way at once.
// The values are copied into the function, since it may outlive this call.
Deferred<Answer> sendRaw(const QByteArray& request, const QString& device = kOwn)
{
    return runOnPool([=] { return exchange(request, device); });
}

// `headers` replaces the default Host line, so whoever passes it must bring a Host too.
// Connection: close lets exchange() end without its 30 seconds, and a Content-Length is sent even
// for an empty body.
Deferred<Answer> send(const QByteArray& line, const QByteArray& body = {}, const QString& device = kOwn,
    const QByteArray& headers = "Host: 127.0.0.1:10101\r\n")
{
    return sendRaw(line + " HTTP/1.1\r\nConnection: close\r\n" + headers + "Content-Length: " + QByteArray::number(body.size())
            + "\r\n\r\n" + body,
        device);
}

// The result is a parameter of the coroutine and not captured: parameters are kept in the
// coroutine's frame, while the lambda is a temporary that could be gone when the coroutine goes
// on.
template <typename T> T wait(const Deferred<T>& result)
{
    return await([](Deferred<T> result) -> Task<T> { co_return co_await result; }(result));
}

Answer ask(const QByteArray& line, const QByteArray& body = {}, const QString& device = kOwn)
{
    return wait(send(line, body, device));
}

// Single quotes stand for double ones.
QByteArray json(QByteArray text) { return text.replace('\'', '"'); }

// One section of a form whose boundary is `cut`, the one that upload() declares. The closing
// "--cut--" is left to the caller.
QByteArray part(const QByteArray& name, const QByteArray& content)
{
    return "--cut\r\nContent-Disposition: form-data; name=\"file\"; filename=\"" + name + "\"\r\n\r\n" + content + "\r\n";
}

Answer upload(const QByteArray& form)
{
    return wait(send(
        "POST /api/book/upload", form, kOwn, "Host: localhost:10101\r\nContent-Type: multipart/form-data; boundary=cut\r\n"));
}

}

class ServerTest : public QObject {
    Q_OBJECT

    FakeScreen* m_screen = nullptr;

private slots:
    void initTestCase() { startProgram(); }
    // Runs before each test. The screen is installed before the server starts, and 1 means that a
    // device is let in; a test that wants a refusal sets 0, or empties the answer for a dismissed
    // question.
    void init()
    {
        m_screen = &FakeScreen::install();
        m_screen->answer = 1;
        await(Server::shared().start());
    }
    void cleanup() { await(Server::shared().stop()); }

    void strangersAreAskedAboutOnce()
    {
        // The second request is sent without waiting for the first, so both can meet the same open
        // question. One answer has to serve both.
        const auto first = send("GET /api/group/list", {}, kPhone);
        const auto second = send("GET /api/site/list", {}, kPhone);
        QCOMPARE(wait(first).status, 200);
        QCOMPARE(wait(second).status, 200);
        QCOMPARE(m_screen->take(m_screen->questions).size(), 1);

        m_screen->answer = 0;
        QCOMPARE(ask("GET /api/group/list", {}, u"127.0.0.3"_qs).status, 403);
        m_screen->answer = 1;
        // The refusal is remembered: the answer would now be yes, but the device isn't asked about
        // again.
        QCOMPARE(ask("GET /api/group/list", {}, u"127.0.0.3"_qs).status, 403);
        QCOMPARE(m_screen->take(m_screen->questions).size(), 1);

        // The page itself says what to do, and the computer is known.
        QCOMPARE(ask("GET /", {}, u"127.0.0.4"_qs).status, 200);
        QCOMPARE(ask("GET /api/group/list").status, 200);
        QVERIFY(m_screen->questions.isEmpty());

        await(Server::shared().stop());
        await(Server::shared().start());
        // A restart forgets who was refused, so the same device brings up a new question and gets
        // in.
        QCOMPARE(ask("GET /api/group/list", {}, u"127.0.0.3"_qs).status, 200);
        QCOMPARE(m_screen->questions.size(), 1);
    }

    // Somebody else may have the device's address there, and this computer the same one.
    void anotherNetworkIsAnotherQuestion()
    {
        // Adds or removes a further loopback address with the `ip` tool. It succeeds only with the
        // rights to do so and is false where the tool is missing, and then the test is skipped.
        const auto isDone
            = [](const char* change) { return QProcess::execute("ip", {"address", change, "127.0.0.9/32", "dev", "lo"}) == 0; };
        if (!isDone("add"))
            QSKIP("only the administrator changes networks");
        // A failed comparison returns from the test early; the guard takes the address away then
        // too.
        const auto left = qScopeGuard([&] { isDone("delete"); });
        const auto statusOf = [](const QByteArray& line) {
            // Names the added address as Host, because the connection goes there and not to
            // 127.0.0.1.
            const QByteArray request = line + " HTTP/1.1\r\nHost: 127.0.0.9:10101\r\nConnection: close\r\n\r\n";
            return wait(runOnPool([=] { return exchange(request, kPhone, u"127.0.0.9"_qs); })).status;
        };
        // The first request brings up a question, the second none.
        for (const int questions : {1, 0}) {
            QCOMPARE(statusOf("GET /api/group/list"), 200);
            QCOMPARE(m_screen->take(m_screen->questions).size(), questions);
        }
        // The address is the same afterwards, yet the device must be asked about again: an answer
        // holds for the network in which it was given.
        QVERIFY(isDone("delete") && isDone("add"));
        QCOMPARE(statusOf("GET /api/group/list"), 200);
        QCOMPARE(m_screen->questions.size(), 1);
    }

    void askedAboutOneAtATime()
    {
        // Dismissed: not now.
        m_screen->answer = {};
        QCOMPARE(ask("GET /api/group/list", {}, kPhone).status, 403);
        m_screen->answer = 1;
        QCOMPARE(ask("GET /api/group/list", {}, kPhone).status, 200);
        // Two questions for two requests: unlike a refusal, a dismissal turns away just the
        // request at hand.
        QCOMPARE(m_screen->take(m_screen->questions).size(), 2);

        // The same neighbour under ever new addresses.
        m_screen->answer = 0;
        for (int i = 10; i < 50; ++i)
            QCOMPARE(ask("GET /api/group/list", {}, u"127.0.0."_qs + QString::number(i)).status, 403);
        QCOMPARE(m_screen->questions.size(), 3);
        QCOMPARE(ask("GET /api/group/list", {}, kPhone).status, 200);
    }

    // Everybody on this computer comes from its own address.
    void otherAccountsStayOutside()
    {
        if (geteuid() != 0)
            QSKIP("only the administrator can be somebody else");
        // Asks with curl, as a process of the given account, and returns the status, or 0 if curl
        // gave none.
        const auto askAs = [](uint account, const QStringList& options) {
            QProcess curl;
            curl.setChildProcessModifier([account] {
                // The group goes first, since the right to change it is lost with the account.
                // _exit() leaves the forked child without running the cleanup of the parent's
                // copy.
                if (setgid(account) != 0 || setuid(account) != 0)
                    _exit(1);
            });
            curl.start(u"curl"_qs, QStringList {u"-s"_qs, u"-o"_qs, u"/dev/null"_qs, u"-w"_qs, u"%{http_code}"_qs} + options);
            // Waits in small steps and handles events in between, as the server may need this
            // thread to answer curl.
            while (curl.state() != QProcess::NotRunning)
                QTest::qWait(10);
            return curl.readAllStandardOutput().toInt();
        };
        constexpr uint nobody = 65534;
        const QString library = u"http://127.0.0.1:10101/api/group/list"_qs;
        // The account that runs the program gets in, another one on the same address gets 403. The
        // page itself is open to both.
        QCOMPARE(askAs(geteuid(), {library}), 200);
        QCOMPARE(askAs(nobody, {library}), 403);
        QCOMPARE(askAs(nobody, {u"http://127.0.0.1:10101/"_qs}), 200);
        // As if it were another device.
        QCOMPARE(askAs(nobody, {u"--interface"_qs, kPhone, library}), 403);
        // Other accounts were refused without a question.
        QVERIFY(m_screen->questions.isEmpty());
    }

    void neighboursDontTakeAllPlaces()
    {
        // Keeps the sockets open until the test ends; they are behind pointers because a socket
        // can't be moved when the vector grows.
        std::vector<std::unique_ptr<QTcpSocket>> held;
        for (int i = 0; i < 240; ++i) {
            auto& socket = held.emplace_back(std::make_unique<QTcpSocket>());
            // Another account of this computer is among them.
            socket->bind(QHostAddress(i < 40 ? kOwn : u"127.0.0."_qs + QString::number(100 + i % 6)));
            socket->connectToHost(kOwn, 10101);
            QVERIFY(socket->waitForConnected(30'000));
            if (i == 40)
                QCOMPARE(ask("GET /api/group/list").status, 200);
        }
        QCOMPARE(ask("GET /", {}, kPhone).status, 200);
        QCOMPARE(ask("GET /api/group/list", {}, kPhone).status, 200);
    }

    // The headers go to send() in place of its Host line, from the computer's own address, so that
    // no question on the screen plays a part.
    void refused_data()
    {
        QTest::addColumn<QByteArray>("headers");
        QTest::addColumn<int>("status");
        // The first part of the host name, as a full name may carry a domain. The row below sends
        // it in capitals, since names of hosts don't depend on case.
        const QByteArray computer = QSysInfo::machineHostName().section(u'.', 0, 0).toUtf8();
        QTest::newRow("own page") << QByteArray("Host: 127.0.0.1:10101\r\nOrigin: http://127.0.0.1:10101\r\n") << 200;
        QTest::newRow("another computer's address") << QByteArray("Host: 192.0.2.5:10101\r\n") << 403;
        QTest::newRow("name of this machine") << "Host: " + computer.toUpper() + ".local:10101\r\n" << 200;
        QTest::newRow("a name that anybody in the network takes") << QByteArray("Host: books.local:10101\r\n") << 403;
        QTest::newRow("another site") << QByteArray("Host: 127.0.0.1:10101\r\nOrigin: https://evil.example\r\n") << 403;
        // An origin includes the port, so the same address with port 80 is another site.
        QTest::newRow("another port") << QByteArray("Host: 127.0.0.1:10101\r\nOrigin: http://127.0.0.1:80\r\n") << 403;
        // Browsers send `null` as the origin of a page that was opened from a file.
        QTest::newRow("a file") << QByteArray("Host: 127.0.0.1:10101\r\nOrigin: null\r\n") << 403;
        QTest::newRow("a picture there") << QByteArray("Host: 127.0.0.1:10101\r\nSec-Fetch-Site: cross-site\r\n") << 403;
        QTest::newRow("a player") << QByteArray("Host: 127.0.0.1:10101\r\nSec-Fetch-Dest: audio\r\n") << 403;
        QTest::newRow("an address typed in")
            << QByteArray("Host: 127.0.0.1:10101\r\nSec-Fetch-Site: none\r\nSec-Fetch-Dest: document\r\n") << 200;
        // Browsers leave the Sec-Fetch headers out over plain HTTP to another device, so their
        // absence alone can't be a reason to refuse.
        QTest::newRow("one typed in on another device")
            << QByteArray("Host: 127.0.0.1:10101\r\nUser-Agent: Mozilla/5.0\r\nAccept: text/html\r\n") << 200;
        QTest::newRow("a name that leads here") << QByteArray("Host: evil.example:10101\r\n") << 403;
        QTest::newRow("two names") << QByteArray("Host: 127.0.0.1:10101\r\nHost: evil.example\r\n") << 403;
        QTest::newRow("no name") << QByteArray() << 403;
        // send() adds a Content-Length of 0 itself, so the request carries two that disagree.
        QTest::newRow("two lengths") << QByteArray("Host: localhost\r\nContent-Length: 5\r\n") << 400;
        QTest::newRow("no length") << QByteArray("Host: localhost\r\nTransfer-Encoding: chunked\r\n") << 411;
        QTest::newRow("endless head") << "Host: localhost\r\nX: " + QByteArray(100'000, 'x') + "\r\n" << 431;
    }
    void refused()
    {
        QFETCH(QByteArray, headers);
        QTEST(wait(send("GET /api/group/list", {}, kOwn, headers)).status, "status");
    }

    void strangersFillNoMemory()
    {
        m_screen->answer = 0;
        // Refused before the body has come.
        const auto answer = wait(sendRaw("POST /api/book/upload HTTP/1.1\r\nHost: localhost\r\n"
                                         "Content-Type: multipart/form-data; boundary=cut\r\nContent-Length: 9000000000\r\n\r\n",
            kPhone));
        // Nine billion bytes are announced and none is sent. An answer can come only if the server
        // decides by the head alone; the device is refused there, and the computer's own request
        // below is too large.
        QCOMPARE(answer.status, 403);
        QCOMPARE(
            wait(sendRaw("PUT /api/source/x HTTP/1.1\r\nHost: localhost\r\nContent-Length: 9000000000\r\n\r\n")).status, 413);
    }

    void files()
    {
        const Answer page = ask("GET /");
        QVERIFY(page.headers.contains("text/html") && page.body.contains("<reader-page>"));
        const Answer head = ask("HEAD /page.js");
        QVERIFY(head.headers.contains("text/javascript") && head.body.isEmpty());
        // Both ends of a range count, so 2-5 are four bytes, the ones that mid(2, 4) takes.
        const Answer some = wait(send("GET /page.js", {}, kOwn, "Host: localhost\r\nRange: bytes=2-5\r\n"));
        QCOMPARE(some.status, 206);
        QCOMPARE(some.body, ask("GET /page.js").body.mid(2, 4));
        // Skips the six characters of "ETag: " and takes the next 42, so the tag with its quotes
        // has to be just that long. Sent back, it shows that the browser's copy is still good.
        const QByteArray tag = page.headers.mid(page.headers.indexOf("ETag: ") + 6, 42);
        QCOMPARE(wait(send("GET /", {}, kOwn, "Host: localhost\r\nIf-None-Match: " + tag + "\r\n")).status, 304);
        // Ways out of the folder, plain and percent-encoded, the mark of the unpacked version and
        // a name that isn't there must look alike from outside.
        for (const char* path : {"/../web/index.html", "/%2e%2e/x", "/.version", "//etc/passwd", "/none"})
            QCOMPARE(ask("GET " + QByteArray(path)).status, 404);
        QCOMPARE(ask("GET /api/none").status, 404);
    }

    // Makes the unpacked page look like that of an older version: one file is gone and the mark
    // differs. Starting the server has to unpack it again.
    void pageIsRenewed()
    {
        await(Server::shared().stop());
        const auto files = unpackWebPage();
        QVERIFY(QFile::remove(files["/page.js"]));
        QFile mark(QFileInfo(files["/index.html"]).dir().filePath(u".version"_qs));
        QVERIFY(mark.open(QIODevice::WriteOnly));
        mark.write("older");
        // Closing writes the mark to disk, which has to happen before the start that reads it.
        mark.close();
        await(Server::shared().start());
        QCOMPARE(ask("GET /page.js").status, 200);
    }

    // `other` gives the port back when the test ends, before init() of the next test needs it.
    // cleanup() then stops a server that isn't running.
    void takenPort()
    {
        await(Server::shared().stop());
        QCOMPARE(Server::shared().port(), u"0");
        QTcpServer other;
        QVERIFY(other.listen(QHostAddress::AnyIPv4, 10101));
        QVERIFY_THROWS_EXCEPTION(PortTakenError, await(Server::shared().start()));
        QVERIFY(!Server::shared().isRunning());
    }

    void books()
    {
        QList<BookPtr> books;
        // Twelve books, of which 0 to 4 are in group 3.
        for (int i = 0; i < 12; ++i)
            books.append(std::make_shared<Book>(BookFields {.bookUrl = u"https://a.example/%1?x=1"_qs.arg(i),
                .name = u"书%1"_qs.arg(i),
                .group = i < 5 ? 3 : 0,
                .shelf = true}));
        await(Dbm::book().upsertAll(books));
        const auto total = [](const QByteArray& body) { return at(ask("POST /api/book/list", json(body)).data(), "total"); };
        // Without a size, a page of the list has ten books.
        QCOMPARE(at(ask("POST /api/book/list", "{}").data(), "list").size(), 10);
        QCOMPARE(total("{'group': '3'}"), 5);
        // The total counts what matches, not what fits on the page: 5, though only two books are
        // asked for.
        QCOMPARE(total("{'group': 3, 'size': 2}"), 5);
        // A group that isn't a number, as 3 and '3' are, is no filter, so all twelve count.
        QCOMPARE(total("{'group': 'x'}"), 12);
        QCOMPARE(ask("POST /api/book/list", "[]").status, 500);
        // The address of the book is its key. It is percent-encoded, or its slashes and question
        // mark would be read as parts of the path.
        QCOMPARE(ask("DELETE /api/book/https%3A%2F%2Fa.example%2F3%3Fx%3D1").count(), 1);
        // The count is that of books really deleted; the unknown address adds nothing and is no
        // error.
        QCOMPARE(ask("POST /api/book/delete", json("{'ids': ['https://a.example/4?x=1', 'none']}")).count(), 1);
        QCOMPARE(ask("POST /api/book/delete", json("{'ids': [4]}")).status, 500);
        // Twelve less the two deleted; the request that failed took none.
        QCOMPARE(total("{}"), 10);
    }

    void groupsKeepTheirLook()
    {
        QCOMPARE(ask("POST /api/group", json("{'name': '甲'}")).status, 200);
        const auto group = await(Dbm::group().gets()).first();
        const QByteArray id = QByteArray::number(group->groupId);
        await(Dbm::group().changeCover(group, u"a.jpg"_qs));
        // Sends just the name. The cover that was set behind the server's back must survive.
        QCOMPARE(ask("PUT /api/group/" + id, json("{'name': '乙'}")).count(), 1);
        const auto renamed = await(Dbm::group().getById(group->groupId));
        QCOMPARE(renamed->groupName, u"乙");
        QCOMPARE(renamed->cover, u"a.jpg");
        // A name that is taken gives code -1 in the body.
        QVERIFY(ask("POST /api/group", json("{'name': '乙'}")).body.contains("\"code\":-1"));
        // Ids of groups must be numbers. The same id as a text deletes nothing, so the group is
        // still there for the next line.
        QCOMPARE(ask("POST /api/group/delete", json("{'ids': ['" + id + "']}")).count(), 0);
        QCOMPARE(ask("POST /api/group/delete", json("{'ids': [" + id + "]}")).count(), 1);
    }

    void sites()
    {
        QVERIFY(ask("POST /api/site", json("{'url': 'https://a.example', 'name': 'A'}")).count() > 0);
        // The address is there already, so nothing is added.
        QCOMPARE(ask("POST /api/site", json("{'url': 'https://a.example', 'name': 'A'}")).count(), 0);
        const QByteArray id = await(Dbm::favorite().gets()).first().id.toUtf8();
        // Sends a name without an address; the site must keep the one it has.
        QCOMPARE(ask("PUT /api/site/" + id, json("{'name': 'B'}")).count(), 1);
        const auto site = await(Dbm::favorite().getById(QString::fromUtf8(id)));
        QCOMPARE(site->name + site->url, u"Bhttps://a.example");
        QCOMPARE(ask("PUT /api/site/none", json("{'name': 'B'}")).count(), 0);
        QCOMPARE(ask("DELETE /api/site/" + id).count(), 1);
    }

    void sources()
    {
        QCOMPARE(ask("POST /api/source",
                     json("{'bookSourceUrl': 'https://a.example/x', 'bookSourceName': 'A', 'ruleToc': {'chapterList': '.c'}}"))
                     .count(),
            1);
        QCOMPARE(ask("POST /api/source", json("{'bookSourceUrl': 'https://b.example', 'bookSourceName': 'B'}")).count(), 1);
        // A lone slash is no address for a source, and nothing is stored.
        QCOMPARE(ask("POST /api/source", json("{'bookSourceUrl': '/', 'bookSourceName': 'B'}")).count(), 0);
        const QByteArray path = "PUT /api/source/https%3A%2F%2Fa.example%2Fx";
        // Neither the other source nor the rules that weren't sent are lost.
        QCOMPARE(ask(path, json("{'bookSourceUrl': 'https://b.example'}")).count(), 0);
        // Only the name is sent. The rule for chapters must stay, so name and rule together read
        // "C" + ".c".
        QCOMPARE(ask(path, json("{'bookSourceName': 'C'}")).count(), 1);
        const auto source = await(Dbm::bookSource().get(u"https://a.example/x"_qs));
        QCOMPARE(source->bookSourceName + source->ruleToc.chapterList, u"C.c");
        QCOMPARE(await(Dbm::bookSource().get(u"https://b.example"_qs))->bookSourceName, u"B");

        // Its books follow it to a new address.
        await(Dbm::book().upsertAll(
            {std::make_shared<Book>(BookFields {.bookUrl = u"u"_qs, .origin = u"https://a.example/x"_qs})}));
        // Changes the key of the source itself, and the books that name it as their origin have to
        // change with it.
        QCOMPARE(ask(path, json("{'bookSourceUrl': 'https://c.example'}")).count(), 1);
        QCOMPARE(await(Dbm::book().get(u"u"_qs))->origin, u"https://c.example");
        QCOMPARE(ask("POST /api/source/toggle", json("{'ids': ['https://c.example'], 'enable': false}")).count(), 1);
        QVERIFY(!await(Dbm::bookSource().get(u"https://c.example"_qs))->enabled);
    }

    void uploads()
    {
        // A heading and 300 lines, so that there is a chapter with text in it to import.
        const QByteArray novel = QString(u"第一章 头\n"_qs + u"正文很长。\n"_qs.repeated(300)).toUtf8();
        // Two files of one name, one without text and one of an unknown kind.
        const Answer answer = upload(part("C:\\books\\../甲.txt", novel)
            + part("乙.json", json("[{'bookSourceUrl': 'https://u.example', 'bookSourceName': 'U'}]"))
            + part("乙.json", json("[{'bookSourceUrl': 'https://v.example', 'bookSourceName': 'V'}]")) + part("空.txt", "")
            + part("a.exe", "MZ") + part("..", "x") + "--cut--\r\n");
        // Six parts give five entries: the novel and both JSON files are taken, the empty text and
        // the unknown kind fail, and the part named ".." leaves no file name and appears in
        // neither list.
        QCOMPARE(at(answer.data(), "list").size(), 3);
        QCOMPARE(at(answer.data(), "failures").size(), 2);
        // The folders in the sent name are gone; the bare file name is the key of the book.
        QVERIFY(await(Dbm::book().get(u"甲.txt"_qs)));
        // Both sources are there, so the second file of the same name didn't replace the first.
        QVERIFY(await(Dbm::bookSource().get(u"https://u.example"_qs)) && await(Dbm::bookSource().get(u"https://v.example"_qs)));

        // This form ends without its closing boundary and fails as a whole.
        QCOMPARE(upload(part("甲.txt", novel)).status, 500);
        QVERIFY(ask("POST /api/book/upload", "x").body.contains("不是文件上传"));
        // The connection breaks off.
        const auto cut = runOnPool([=] {
            // Sends about five thousand of the 100000 bytes that are announced. The socket is
            // closed when the function returns, so the rest never comes.
            QTcpSocket socket;
            socket.connectToHost(kOwn, 10101);
            socket.write(
                "POST /api/book/upload HTTP/1.1\r\nHost: localhost\r\nContent-Type: multipart/form-data; boundary=cut\r\n"
                "Content-Length: 100000\r\n\r\n"
                + part("丙.txt", novel));
            return socket.waitForBytesWritten(30'000);
        });
        QVERIFY(wait(cut));
        const auto left
            = [] { return QDir(Folder::temp().directory()).entryList({u"upload-*"_qs, u"sent-*"_qs}, QDir::AllEntries); };
        // The server notices the closed connection a little later, so the folder is looked at
        // until its temporary files are gone.
        QTRY_COMPARE(left(), QStringList());
        QVERIFY(!await(Dbm::book().get(u"丙.txt"_qs)));
    }

    void sentNames_data()
    {
        QTest::addColumn<QString>("sent");
        QTest::addColumn<QString>("kept");
        QTest::newRow("plain") << u"a b.txt"_qs << u"a b.txt"_qs;
        QTest::newRow("folders") << u"/etc/../x.txt"_qs << u"x.txt"_qs;
        QTest::newRow("another system's folders") << u"C:\\a\\x.txt"_qs << u"x.txt"_qs;
        QTest::newRow("parent") << u"a/.."_qs << QString();
        QTest::newRow("none") << u"a/"_qs << QString();
        // Names are cut to 200 bytes of UTF-8, not to a number of characters, and the ending is
        // kept: 65 characters of 3 bytes and the 5 bytes of ".epub".
        QTest::newRow("long") << u"长"_qs.repeated(100) + u".epub"_qs << u"长"_qs.repeated(65) + u".epub"_qs;
    }
    void sentNames()
    {
        QFETCH(QString, sent);
        QTEST(sentFileName(sent.toUtf8()), "kept");
    }

    void logGoesToTheNewestBrowser()
    {
        QWebSocket first, second;
        // Waits for each connection before opening the next, so that `second` is surely the
        // newest.
        for (QWebSocket* socket : {&first, &second}) {
            QSignalSpy connected(socket, &QWebSocket::connected);
            socket->open(QUrl(u"ws://127.0.0.1:10101/"_qs));
            QTRY_COMPARE(connected.size(), 1);
        }
        QSignalSpy old(&first, &QWebSocket::textMessageReceived), lines(&second, &QWebSocket::textMessageReceived);
        // Logs again on each try, because the server may not have switched to the new socket when
        // its client already reports the connection.
        QTRY_VERIFY((Server::shared().logger()->log(AnaLogLevel::INFO, u"hello"_qs), QTest::qWait(20), !lines.isEmpty()));
        QCOMPARE(lines.first().first().toString(), u"INFO: com.mirt.reader.server: hello");
        QVERIFY(ask("POST /api/source/inspect", json("{'source': {}}")).body.contains("无效的参数"));
        // The request is answered at once with 200, whatever becomes of the source. How the
        // attempt went is told over the socket, whose last line marks the end.
        QCOMPARE(ask("POST /api/source/discovery", json("{'source': {'bookSourceUrl': 'http://127.0.0.1:1'}}")).status, 200);
        QTRY_COMPARE(lines.last().first().toString(), u"[END]调试结束!");
        QVERIFY(old.isEmpty());

        // Only for devices that are let in.
        const QByteArray upgrade = "GET / HTTP/1.1\r\nHost: localhost\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
                                   "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n";
        // The page under the same path is open to strangers, but the log isn't: the device is
        // refused, and without a question.
        QCOMPARE(wait(sendRaw(upgrade, kPhone)).status, 403);
        QVERIFY(m_screen->questions.isEmpty());
    }

    void address_data()
    {
        QTest::addColumn<QList<NetworkLink>>("links");
        QTest::addColumn<QString>("stopped");
        QTest::addColumn<QString>("running");
        // The two flags after an address mark Wi-Fi and a tunnel.
        const NetworkLink wifi {QHostAddress(u"192.168.1.5"_qs), true}, cable {QHostAddress(u"10.0.0.5"_qs)},
            routed {QHostAddress(u"10.0.0.7"_qs)}, tunnel {QHostAddress(u"10.8.0.2"_qs), false, true};
        const QString none = u"0.0.0.0"_qs;
        QTest::newRow("nothing") << QList<NetworkLink>() << none << none;
        // Wi-Fi wins even when it is listed last and the traffic goes over a cable. While the
        // server is stopped it is the only kind that counts.
        QTest::newRow("Wi-Fi") << QList {cable, routed, wifi} << u"192.168.1.5"_qs << u"192.168.1.5"_qs;
        QTest::newRow("cable") << QList {tunnel, cable, routed} << none << u"10.0.0.7"_qs;
        // The address that carries the traffic isn't among these links, so the first link that is
        // no tunnel stands in.
        QTest::newRow("all goes through a tunnel") << QList {tunnel, cable} << none << u"10.0.0.5"_qs;
        QTest::newRow("only a tunnel") << QList {tunnel} << none << none;
    }
    void address()
    {
        QFETCH(QList<NetworkLink>, links);
        QTEST(localAddress(links, {}, false), "stopped");
        QTEST(localAddress(links, QHostAddress(u"10.0.0.7"_qs), true), "running");
    }
};

// Runs without a graphical interface, as the screen is a fake. The moc output is included below
// because the class with Q_OBJECT is defined in this source file.
QTEST_GUILESS_MAIN(ServerTest)
#include "server_test.moc"
