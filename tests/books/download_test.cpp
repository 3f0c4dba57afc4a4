/*
 * Runs downloads against a local HTTP site, from the first request to the import of the finished
 * file. A test sets answers on m_site, starts a transfer through m_service or FileImport, and then
 * polls, since the transfer goes on after the awaited call has returned. FileImport works with
 * DownloadService::shared(), which has its own list of tasks but the same download folder. Tests
 * that start transfers that way therefore clear the shared service themselves; cleanup() clears
 * m_service, then checks that the folder is empty and empties the library.
 */
#include "books/download_service.h"
#include "books/import/file_import.h"
#include "books/progressing_service.h"
#include "script/js_engine.h"
#include "store/book_dbm.h"
#include "store/book_source_dbm.h"
#include "store/down_task_dbm.h"
#include "store/library.h"
#include "store/rss_source_dbm.h"
#include "support/fake_screen.h"
#include "support/test_site.h"

#include <QTest>

#include <csignal>

#include <sys/resource.h>

using namespace reader;
using namespace std::chrono_literals;
using Answer = TestSite::Answer;
using Ending = TestSite::Ending;

namespace {

// People take their time: until all that they pressed is on its way.
class Person : public FakeScreen {
public:
    // While this is set, questions stay open, so a test can start several downloads before the
    // first of them gets its answer.
    bool isPressing = false;

private:
    Task<bool> confirm(QString title, QString text) override
    {
        // Waiting in a coroutine lets the event loop run on, so the other downloads reach their
        // own questions meanwhile.
        while (isPressing)
            co_await sleepFor(10ms);
        co_return co_await FakeScreen::confirm(title, text);
    }
};

}

class DownloadTest : public QObject {
    Q_OBJECT

    TestSite m_site;
    // Not owned here. It has to be set again whenever another screen is installed, or the checks
    // would look at the old one.
    FakeScreen* m_screen = nullptr;
    // A new one knows just what the one before has stored, like the program after a restart.
    std::unique_ptr<DownloadService> m_service;

    // Starts a download with m_service and returns its task, or null when the service refuses the
    // address. It relies on a new task being appended at the end of elements().
    DownTaskPtr begin(const QString& path)
    {
        if (!await(m_service->download(m_site.url(path))))
            return nullptr;
        return m_service->elements().last();
    }
    // Hidden files count too, so that no leftover goes unnoticed. QDir sorts by name, which is why
    // the expected lists are written in that order.
    static QStringList files() { return QDir(Folder("download").directory()).entryList(QDir::Files | QDir::Hidden); }

private slots:
    void initTestCase()
    {
        openLibrary();
        JsEngine::loadPresetJs();
    }
    void init()
    {
        m_screen = &FakeScreen::install();
        m_screen->answer = 1;
        // The records are read by loadRecords(), not by the constructor alone, so both steps
        // belong together, here as in restart().
        m_service = std::make_unique<DownloadService>();
        await(m_service->loadRecords());
    }
    void cleanup()
    {
        m_service->setStatusFilter({});
        await(m_service->clear(ClearRange::all));
        // Clearing the records has to take the files along. A part or a finished file left behind
        // fails the test that left it.
        QCOMPARE(files(), QStringList());
        emptyLibrary();
    }

    void endings_data()
    {
        QTest::addColumn<Answer>("answer");
        QTest::addColumn<int>("status");
        // 8 MiB is twice the file size limit that endings() sets, so the row for the full disk
        // fails in writing although its answer is complete. The 100,000 bytes of the first row
        // stay well below the limit.
        const QByteArray large(8 << 20, 'x');
        QTest::newRow("a file") << Answer(QByteArray(100'000, 'x')) << int(DownStatus::complete);
        QTest::newRow("an empty file") << Answer("") << int(DownStatus::complete);
        QTest::newRow("no such file") << Answer::error(404, "Not Found") << int(DownStatus::failed);
        QTest::newRow("no answer") << Answer(large).with(Ending::drop) << int(DownStatus::failed);
        QTest::newRow("half a file") << Answer(large).with(Ending::cut) << int(DownStatus::failed);
        // As far as this process is concerned.
        QTest::newRow("full disk") << Answer(large) << int(DownStatus::failed);
    }
    void endings()
    {
        QFETCH(Answer, answer);
        QFETCH(int, status);
        m_site.on("/file.bin", answer);
        // A write beyond RLIMIT_FSIZE raises SIGXFSZ, which by default ends the process. Ignored,
        // it lets the write fail with an error, as on a full disk.
        std::signal(SIGXFSZ, SIG_IGN);
        rlimit usual {};
        getrlimit(RLIMIT_FSIZE, &usual);
        // Just the soft limit drops to 4 MiB. The hard limit stays, because a process without
        // privileges can't raise it again afterwards.
        const rlimit small {4 << 20, usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
        const DownTaskPtr task = begin("/file.bin");
        // The limit has to hold until the transfer has ended, as the writing happens while this
        // line polls.
        QTRY_COMPARE(int(task->status), status);
        setrlimit(RLIMIT_FSIZE, &usual);

        const bool isWhole = task->status == DownStatus::complete;
        QCOMPARE(files(), isWhole ? QStringList("file.bin") : QStringList());
        // The record is polled as well, since it may reach the database later than the status
        // reaches the task.
        QTRY_COMPARE(int(await(Dbm::downTask().gets())[0]->status), status);
        if (isWhole)
            QCOMPARE(task->completedUnitCount, answer.body.size());
        else
            QVERIFY(m_screen->toasts.value(0).startsWith("! common_downloadFailure\nfile.bin\n"));
    }

    void pauseAndResume()
    {
        const QByteArray body(3 << 20, 'x');
        // The stalled answer keeps the transfer open, so that the task can be paused and resumed
        // at leisure.
        m_site.on("/slow.bin", Answer(body).with(Ending::stall));
        const DownTaskPtr task = begin("/slow.bin");
        QTRY_VERIFY(files() == QStringList("slow.bin.part"));
        await(m_service->processTask(task));
        QCOMPARE(task->status, DownStatus::paused);
        // %2E is an encoded dot, so this is the address of the paused task in another spelling. A
        // second download of it is refused.
        QVERIFY(!await(m_service->download(m_site.url("/slow%2Ebin"))));

        // Each press counts, and only the last transfer.
        for (int i = 0; i < 5; ++i) {
            // processTask() toggles. From paused, the passes with i = 0, 2 and 4 start a transfer
            // and those with 1 and 3 stop it, so the loop ends with a running one.
            await(m_service->processTask(task));
            QCOMPARE(task->status, i % 2 ? DownStatus::paused : DownStatus::running);
        }
        // Gives the transfers that were stopped in the loop time to report their end, which must
        // not change the status of the one now running.
        QTest::qWait(100);
        QCOMPARE(task->status, DownStatus::running);
        // Pausing deletes the part file.
        await(m_service->processTask(task));
        QTRY_COMPARE(files(), QStringList());
        m_site.on("/slow.bin", Answer(body));
        await(m_service->processTask(task));
        QTRY_COMPARE(task->status, DownStatus::complete);
        QCOMPARE(files(), QStringList("slow.bin"));
        // The exact size shows that the resumed transfer did not append to bytes of an earlier
        // one.
        QCOMPARE(QFileInfo(task->filePath()).size(), body.size());
    }

    void removal()
    {
        m_site.on("/slow.bin", Answer(QByteArray(1 << 20, 'x')).with(Ending::stall));
        const DownTaskPtr task = begin("/slow.bin");
        QTRY_VERIFY(!files().isEmpty());
        await(m_service->remove(task));
        QCOMPARE(m_screen->questions, QStringList("common_confirmDelete: mine_download_confirm"));
        // The end of the aborted transfer may arrive late. It must bring back neither the record
        // nor the file.
        QTest::qWait(100);
        QCOMPARE(m_service->elements().size(), 0);
        QCOMPARE(await(Dbm::downTask().count()), 0);
        QCOMPARE(files(), QStringList());
        // The name is free again at once.
        QCOMPARE(begin("/slow.bin")->fileName, "slow.bin");
    }

    // The program was killed while it ran.
    void restart()
    {
        // Builds what a killed program leaves behind: a record that still says running, and an
        // empty part file beside the final path.
        const DownTaskPtr cut = DownTask::fromUrl(m_site.url(u"/%E4%B9%A6.txt"_qs));
        cut->status = DownStatus::running;
        await(Dbm::downTask().add(cut));
        QFile part(cut->filePath() + ".part");
        QVERIFY(part.open(QIODevice::WriteOnly));
        part.close();

        // This downloader has been given no tasks, so hasTask() can find the address just through
        // the stored record.
        FileDownloader downloader([](const DownTaskPtr&) { });
        QVERIFY(await(downloader.hasTask(m_site.url(u"/%E4%B9%A6.txt"_qs))));
        QVERIFY(!await(downloader.hasTask(m_site.url("/other.txt"))));
        m_service = std::make_unique<DownloadService>();
        await(m_service->loadRecords());
        const DownTaskPtr task = m_service->elements().value(0);
        // No transfer stands behind the stored status any more, so loading turns running into
        // paused, and the user can resume.
        QCOMPARE(task->status, DownStatus::paused);
        QVERIFY(!await(m_service->download(m_site.url(u"/%E4%B9%A6.txt"_qs))));
        await(m_service->importDownloaded(task));
        QCOMPARE(m_screen->toasts, QStringList("! mine_download_incompleted"));
        await(m_service->remove(task));
        // Removing the task also deletes the part file, although this service did not create it.
        QCOMPARE(files(), QStringList());
    }

    // By cloud disks and short links.
    void namedByTheAnswer()
    {
        const QByteArray novel = u"第一章 开始\n正文。\n"_qs.repeated(20).toUtf8();
        Answer sent(novel, "application/octet-stream");
        // When both forms are present, filename* wins over filename. %E7%94%B2 is the UTF-8
        // encoding of 甲, so the file is called 甲.txt and not a.txt.
        sent.headers.emplaceBack("Content-Disposition", "attachment; filename=\"a.txt\"; filename*=UTF-8''%E7%94%B2.txt");
        m_site.on("/get", sent);
        // After a redirect the name comes from the final address: b.txt, not 1.
        m_site.on("/s/1", Answer::redirect("/b.txt"));
        // The added letter makes this text differ from the first, and the two count as two books.
        m_site.on("/b.txt", Answer(novel + "b", "text/plain"));
        begin("/get");
        QTRY_COMPARE(files(), QStringList(u"甲.txt"_qs));
        begin("/s/1");
        QTRY_COMPARE(files(), QStringList({"b.txt", u"甲.txt"_qs}));
        // Nothing here asks for an import: finished texts become books by themselves.
        QTRY_COMPARE(await(Dbm::book().count()), 2);
    }

    void finishedFiles()
    {
        m_site.on("/novel.txt", Answer(u"第一章 开始\n正文。\n第二章 继续\n正文。\n"_qs.repeated(20).toUtf8(), "text/plain"));
        // With true the addresses count as the user's own choice. Further down, the same call
        // replaces a stored source without a question, while false asks first.
        await(FileImport::importFromUrls({m_site.url("/novel.txt")}, true));
        QCOMPARE(m_screen->take(m_screen->toasts), QStringList("common_beginDownload"));
        QTRY_COMPARE(await(Dbm::book().count()), 1);

        const auto named = [] {
            const BookSourcePtr source = await(Dbm::bookSource().get("https://a.example"));
            return source ? source->bookSourceName : QString();
        };
        // That is how people refresh their sources.
        for (const char* name : {"old", "new"}) {
            // Both passes use the same address and the same bookSourceUrl, so the second has to
            // download again and replace the stored source instead of adding one.
            m_site.on("/mine.json",
                Answer("{\"bookSourceUrl\": \"https://a.example\", \"bookSourceName\": \"" + QByteArray(name) + "\"}",
                    "application/json"));
            await(FileImport::importFromUrls({m_site.url("/mine.json")}, true));
            QTRY_COMPARE(named(), name);
        }
        // What a page offers or a QR code holds, nobody has read.
        const QString list = "{\"bookSourceUrl\": \"https://a.example\", \"bookSourceName\": \"their\"}";
        m_site.on("/mine.json", Answer(list.toUtf8(), "application/json"));
        m_screen->questions.clear();
        m_screen->answer = 0;
        await(FileImport::importFromUrl(m_site.url("/mine.json"), {}));
        QTRY_COMPARE(m_screen->questions.size(), 1);
        // importFromUrls() takes the text of a list as well as a link. It brings the second
        // question, and with the answer 0 the name stays "new".
        await(FileImport::importFromUrls({list}, false));
        QCOMPARE(m_screen->questions.size(), 2);
        QCOMPARE(named(), "new");
        m_screen->answer = 1;
        // mine.json was fetched three times, yet one file of that name remains: a repeated
        // download takes the place of the earlier one.
        QCOMPARE(files(), QStringList({"mine.json", "novel.txt"}));
        await(DownloadService::shared().clear(ClearRange::all));

        // A page in place of a list of sources.
        m_site.on("/sources.json", Answer("<html>"));
        begin("/sources.json");
        QTRY_VERIFY(m_screen->toasts.contains("! error_import\nsources.json"));
        await(m_service->clear(ClearRange::all));

        m_site.on("/list", Answer("no list"));
        const DownTaskPtr task = begin("/list");
        QTRY_COMPARE(task->status, DownStatus::complete);
        // Leaves time for what follows the completion, so that its messages don't mix with those
        // counted below.
        QTest::qWait(50);
        QFile other(QFileInfo(task->filePath()).dir().filePath("taken.txt"));
        QVERIFY(other.open(QIODevice::WriteOnly));
        // A file without a suffix gets a name from the user before the import. Refused are a path
        // out of the folder, a name already in use, the parent folder and an empty name; the task
        // then keeps its old name.
        for (const char* name : {"../novel.txt", "taken.txt", "..", ""}) {
            m_screen->toasts.clear();
            m_screen->edited = QString::fromUtf8(name);
            await(m_service->importDownloaded(task));
            QCOMPARE(m_screen->toasts, QStringList("! mine_download_renameFail"));
            QCOMPARE(task->fileName, "list");
        }
        other.remove();
        // This name is valid, so file and record are renamed and stay so, even though the import
        // then fails on the unknown suffix.
        m_screen->edited = "list.zzz";
        await(m_service->importDownloaded(task));
        QCOMPARE(m_screen->toasts.last(), "! mine_download_importUnsupported");
        QCOMPARE(await(Dbm::downTask().gets())[0]->fileName, "list.zzz");
        QCOMPARE(files(), QStringList("list.zzz"));

        // The file disappears behind the service's back. The import has to notice that and say so,
        // although the record is still complete.
        QFile::remove(task->filePath());
        await(m_service->importDownloaded(task));
        QCOMPARE(m_screen->toasts.last(), "! status_download_notFound");
    }

    // What is wrong is the last thing that is said.
    void linkToNothing()
    {
        // Nothing is expected to listen on this local port, so the connection is refused at once.
        await(FileImport::importFromUrls({"http://127.0.0.1:9/a.json"}, true));
        // The first message announces the download, the second tells of its failure. In the other
        // order the announcement would hide the error.
        QTRY_COMPARE(m_screen->toasts.size(), 2);
        QVERIFY(m_screen->toasts.last().startsWith("! common_downloadFailure\na.json\n"));
        await(DownloadService::shared().clear(ClearRange::all));
    }

    void endlessAnswer()
    {
        m_site.on("/list.json", Answer(QByteArray(4 << 20, 'x')).with(Ending::endless));
        const DownTaskPtr task = begin("/list.json");
        // The service itself has to give up on an answer without an end. That may take longer than
        // the five seconds QTRY_COMPARE waits by default.
        QTRY_COMPARE_WITH_TIMEOUT(task->status, DownStatus::failed, 30'000);
        QCOMPARE(files(), QStringList());
    }

    // A text that is nothing else is a list of links. Of any other the user knows what it is.
    void linksInTexts()
    {
        m_site.on("/mine.json", Answer("{\"bookSourceUrl\": \"https://a.example\", \"bookSourceName\": \"A\"}"));
        const QString link = m_site.url("/mine.json");
        const QTemporaryDir folder;
        // Writes the text to a.txt, replacing what an earlier call wrote, and imports it as a file
        // the user has opened.
        const auto import = [&](const QString& text) {
            QFile file(folder.filePath("a.txt"));
            QVERIFY(file.open(QIODevice::WriteOnly));
            file.write(text.toUtf8());
            file.close();
            await(FileImport::dealFiles({file.fileName()}));
        };
        const QString novel = u"第一章 开始\n更多好书： "_qs + link + u"\n正文。\n"_qs;
        // The answer 0 declines the links, not the text: the novel still becomes a book, as the
        // count below shows.
        m_screen->answer = 0;
        import(novel);
        QCOMPARE(m_screen->take(m_screen->questions).size(), 1);
        // Notes, which can't be a book, may name lists all the same. One answer is for all texts of an import.
        QVERIFY(QFile::copy(folder.filePath("a.txt"), folder.filePath("b.md")));
        await(FileImport::dealFiles({folder.filePath("b.md"), folder.filePath("a.txt")}));
        QCOMPARE(m_screen->take(m_screen->questions).size(), 1);
        // The quiet import can't ask, so it leaves the links alone and begins no download.
        await(FileImport::dealQuietly({folder.filePath("a.txt")}));
        QVERIFY(m_screen->questions.isEmpty());
        QVERIFY(DownloadService::shared().elements().isEmpty());
        // The same novel was imported three times and is still one book.
        QCOMPARE(await(Dbm::book().count()), 1);
        m_screen->answer = 1;
        import(u"玄幻书源：%1，言情书源:%2复制导入"_qs.arg(link, m_site.url("/other.json?a=1")));
        QTRY_VERIFY(await(Dbm::bookSource().get("https://a.example")));
        QTRY_COMPARE(DownloadService::shared().elements().last()->status, DownStatus::failed);
        // The link ends before 复制导入, which follows it without a space, while its query a=1 is
        // kept.
        QCOMPARE(DownloadService::shared().elements().last()->url, m_site.url("/other.json?a=1"));
        QCOMPARE(await(Dbm::book().count()), 1);
        await(DownloadService::shared().clear(ClearRange::all));
        // Without this the check after the next import would find the source stored by the
        // previous one.
        await(Dbm::bookSource().remove("https://a.example"));
        import(link + u"\n\n"_qs + m_site.url("/other.json"));
        QTRY_VERIFY(await(Dbm::bookSource().get("https://a.example")));
        QCOMPARE(await(Dbm::book().count()), 1);
        QTRY_COMPARE(DownloadService::shared().elements().last()->status, DownStatus::failed);

        // Behind a link that somebody else has written, a list replaces nothing unasked.
        m_site.on("/mine.json", Answer("{\"bookSourceUrl\": \"https://a.example\", \"bookSourceName\": \"their\"}"));
        m_screen->questions.clear();
        m_screen->answer = 0;
        import(link);
        // A text of nothing but a link is followed without a question, so the single one counted
        // here is about replacing the source.
        QTRY_COMPARE(m_screen->questions.size(), 1);
        QCOMPARE(await(Dbm::bookSource().get("https://a.example"))->bookSourceName, "A");
        await(DownloadService::shared().clear(ClearRange::all));
        // What an import leaves out is named some seconds later.
        QTRY_VERIFY(m_screen->toasts.contains("! error_import\nb.md"));
    }

    // Into the local network links of others lead only when the user agrees, whose own address needs no question. One no is for
    // all of a list.
    void linksIntoTheLocalNetwork()
    {
        TestSite other;
        SourceHosts::s_reachAll = false;
        // Restores the setting even when a failed check leaves the test early. As a static it
        // would otherwise carry over into the following tests.
        const auto opened = qScopeGuard([] { SourceHosts::s_reachAll = true; });
        for (TestSite* site : {&m_site, &other})
            site->on("/a.bin", Answer("a"));
        m_site.on("/away", Answer::redirect(other.url("/a.bin").replace("127.0.0.1", "localhost").toUtf8()));
        m_site.forget();
        auto* const person = new Person;
        m_screen = person;
        // The screen takes ownership of the person; m_screen and person merely point at it from
        // here on.
        Screen::setShared(std::unique_ptr<Screen>(person));
        // Starts the downloads with the answers held back, then releases them and waits until no
        // task is in progress. Returns false if that takes more than 30 seconds.
        const auto fetch = [&](const QStringList& urls, bool isChosen) {
            person->isPressing = true;
            for (const QString& url : urls)
                await(m_service->download(url, {}, isChosen));
            person->isPressing = false;
            const auto isDone = [](const DownTaskPtr& task) { return !isNotFinalState(task->status); };
            return QTest::qWaitFor([&] { return std::ranges::all_of(m_service->elements(), isDone); }, 30'000);
        };
        QVERIFY(fetch({m_site.url("/a.bin"), other.url("/a.bin")}, false));
        // Both downloads were waiting when the first no came, and it settles the second too.
        // Neither site has received a request.
        QCOMPARE(m_screen->take(m_screen->questions).size(), 1);
        QCOMPARE(m_site.count() + other.count(), 0);
        QVERIFY(fetch({m_site.url("/a.bin"), m_site.url("/away")}, true));
        // The chosen address loads unasked, but its redirect into the network is dropped, equally
        // without a question.
        QVERIFY(m_screen->questions.isEmpty());
        QCOMPARE(m_site.count("/a.bin"), 1);
        QCOMPARE(other.count(), 0);
        m_screen->answer = 1;
        QVERIFY(fetch({m_site.url("/a.bin"), other.url("/a.bin")}, false));
        // Unlike a no, a yes holds for one of the two sites, so the other asks again.
        QCOMPARE(m_screen->take(m_screen->questions).size(), 2);
        // One request from the chosen download before and two from this batch make three.
        QCOMPARE(m_site.count("/a.bin") + other.count("/a.bin"), 3);
    }

    void pastedAddresses()
    {
        // Pairs a message with the paths that have to be begun from it, in sorted order; %1
        // becomes the root of m_site. The same sign can belong to a name or end it: the comma in
        // 你好，世界.txt stays, while in "a.txt，" followed by another address it separates.
        const QList<std::pair<QString, QStringList>> messages {
            {u"v1.2 %1a.bin v1.3\n%1b.bin"_qs, {"a.bin", "b.bin"}},
            {u"V1.2：%1a.bin，复制后导入\n[备用](%1b.bin)"_qs, {"a.bin", "b.bin"}},
            {u"%1你好，世界.txt"_qs, {u"你好，世界.txt"_qs}},
            {u"（%1【新闻】）点击下载"_qs, {u"【新闻】"_qs}},
            {u"三国：%1a.txt，红楼：%1b.txt（提取码 8888）"_qs, {"a.txt", "b.txt"}},
            {u"%1a.txt，%1b.txt"_qs, {"a.txt", "b.txt"}},
            {u"%1a.txt（备用：%1b.txt）"_qs, {"a.txt"}},
            {u"%1山海.txt下载/7"_qs, {u"山海.txt下载/7"_qs}},
        };
        for (const auto& [text, names] : messages) {
            await(FileImport::importFromUrls({text.arg(m_site.url("/"))}, true));
            QStringList begun;
            // Compares the addresses of the tasks, not their outcome, so most of these files need
            // no answer on the site.
            for (const DownTaskPtr& task : DownloadService::shared().elements())
                begun.prepend(task->url.sliced(m_site.url("/").size()));
            std::ranges::sort(begun);
            QCOMPARE(begun, names);
            await(DownloadService::shared().clear(ClearRange::all));
        }

        // A message may hide one that leads into the local network.
        TestSite router;
        SourceHosts::s_reachAll = false;
        const auto opened = qScopeGuard([] { SourceHosts::s_reachAll = true; });
        m_screen->questions.clear();
        m_screen->answer = 0;
        // Both addresses come in one text passed as the user's own choice. Still the second has to
        // ask, and after the no the router gets no request.
        await(FileImport::importFromUrls({m_site.url("/list.json") + u" "_qs + router.url("/restart")}, true));
        QTRY_VERIFY(std::ranges::all_of(
            DownloadService::shared().elements(), [](const DownTaskPtr& task) { return task->status == DownStatus::failed; }));
        QVERIFY(!m_screen->questions.isEmpty());
        QCOMPARE(router.count(), 0);
        m_screen->answer = 1;
        await(DownloadService::shared().clear(ClearRange::all));
    }

    void pastedList()
    {
        // A pasted list is imported directly, without a download. The line break before the
        // bracket must not hide it.
        await(FileImport::importFromUrls({"\n[{\"bookSourceUrl\": \"https://a.example\", \"bookSourceName\": \"A\"}]"}, true));
        QVERIFY(await(Dbm::bookSource().get("https://a.example")));
        QCOMPARE(m_screen->toasts.size(), 1);
        // Here the list is cut out of the words around it.
        await(FileImport::importFromUrls(
            {"两个书源：[{\"bookSourceUrl\": \"https://b.example\", \"bookSourceName\": \"B\"}]\n复制后导入"}, true));
        QVERIFY(await(Dbm::bookSource().get("https://b.example")));
        await(FileImport::importFromUrls({"{no list"}, true));
        // What starts like a list but can't be read is named by its own text, as there is no file
        // name.
        QTRY_COMPARE(m_screen->toasts.last(), "! error_import\n{no list");
    }

    void feed()
    {
        // The declaration, a comment containing ">" and the CDATA section must not keep the feed
        // from being recognised.
        m_site.on("/feed/",
            Answer("<?xml version=\"1.0\"?>\n<!-- a > b -->\n<rss><channel><title><![CDATA[每日 &amp; 新闻]]></title>"
                   "<item><title>一</title></item></channel></rss>",
                "text/xml"));
        await(FileImport::importFromUrls({m_site.url("/feed/")}, true));
        QTRY_COMPARE(await(Dbm::rssSource().count()), 1);
        const RssSourcePtr feed = await(Dbm::rssSource().gets()).first();
        QCOMPARE(feed->sourceUrl, m_site.url("/feed/"));
        // XML leaves &amp; inside CDATA as it stands, so the title needs one more unescaping to
        // become "&".
        QCOMPARE(feed->sourceName, u"每日 & 新闻"_qs);
        QVERIFY(!feed->singleUrl);
        QTRY_VERIFY(m_screen->toasts.last().contains("import_type_rssSource"));
        await(DownloadService::shared().clear(ClearRange::all));
    }

    // A novel is read there, of a blog one follows the feed.
    void pages()
    {
        // Both kinds of escape occur in the address: &amp; belongs to HTML and becomes &, while
        // %26 belongs to the address and has to stay encoded.
        const QByteArray head = "<!DOCTYPE html><link rel=alternate type='application/rss+xml' href='/news?a=1%262&amp;b=2'>";
        QByteArray chapters;
        // Eight numbered chapter links make the page look like a novel. The blog page has the same
        // head but no such list.
        for (int i = 1; i < 9; ++i)
            chapters += "<li><a href=" + QByteArray::number(i) + ".html>第" + QByteArray::number(i) + "章 灯</a>";
        m_site.on("/novel/7/", Answer(head + "<title>夜行记</title><h1>夜行记</h1><ul>" + chapters + "</ul>"));
        m_site.on("/blog", Answer(head + "<title>日志</title><h1>日志</h1><p>今天下雨。</p>"));
        m_site.on("/news", Answer("<rss><channel><title>日志</title></channel></rss>", "text/xml"));
        await(FileImport::importFromUrls({m_site.url("/novel/7/")}, true));
        // Although the page offers a feed, it is opened for reading and no feed is stored.
        QTRY_COMPARE(m_screen->questions, QStringList("/web url=" + m_site.url("/novel/7/") + " transcode=true page=true"));
        QCOMPARE(await(Dbm::rssSource().count()), 0);
        await(FileImport::importFromUrls({m_site.url("/blog")}, true));
        QTRY_COMPARE(await(Dbm::rssSource().count()), 1);
        QCOMPARE(await(Dbm::rssSource().gets()).first()->sourceUrl, m_site.url("/news?a=1%262&b=2"));
        // Still the question from the novel: for the blog the feed was added without opening the
        // page.
        QCOMPARE(m_screen->questions.size(), 1);
        // Without a feed in the head, the chapters alone are enough to open the page.
        m_site.on("/bare", Answer("<title>夜行记</title><h1>夜行记</h1><ul>" + chapters + "</ul>"));
        await(FileImport::importFromUrls({m_site.url("/bare")}, true));
        QTRY_COMPARE(m_screen->questions.size(), 2);
        await(DownloadService::shared().clear(ClearRange::all));
    }

    void groups()
    {
        // A fixed day keeps the titles independent of the clock.
        const QDateTime now(QDate(2026, 7, 30), QTime(12, 0));
        DownTask task({});
        const auto titleAfter = [&](int days) {
            task.createAt = now.addDays(-days).toMSecsSinceEpoch();
            return DownTaskExt::groupTitle(task, now);
        };
        // Six days before 30 July is the 24th, titled by day. Seven days before is the 23rd,
        // titled by month, and thirty days before is 30 June, titled by year.
        QCOMPARE(titleAfter(6), "2026-07-24");
        QCOMPARE(titleAfter(7), "2026-07");
        QCOMPARE(titleAfter(30), "2026");
        // Speeds are in bytes per second, with steps of 1000 and rounded to whole units: 2.6e6
        // becomes 3 MB/s. Zero counts as unknown.
        for (const auto& [speed, text] : {std::pair(0.0, "-- MB/s"), {4e5, "400 kB/s"}, {2.6e6, "3 MB/s"}}) {
            task.speed = speed;
            QCOMPARE(DownTaskExt::networkSpeedAsString(task), text);
        }
    }

    // What runs longer than a second has a badge, whatever else reports meanwhile.
    void badge()
    {
        ProgressingService service;
        QTimer reports;
        reports.callOnTimeout(
            [&] { service.updateItem({.id = "a", .progress = 0.5, .type = ProgressingType::download, .running = true}); });
        // If a report restarted the wait for the badge, one every 300 ms would keep it from ever
        // appearing.
        reports.start(300);
        service.updateItem({.id = "short", .running = true});
        service.updateItem({.id = "b", .running = true});
        // An update without running ends the item, so this one is gone before it could get a
        // badge.
        service.updateItem({.id = "short"});
        QTest::qWait(2000);
        QVERIFY(service.items().isEmpty());
        QTRY_COMPARE(service.items().size(), 2);
        // The first report for a comes 300 ms after b was started, yet a stands in front.
        QCOMPARE(service.getCurrent(0).item.id, "a");
        QCOMPARE(service.getCurrent(1).item.id, "b");
        // The timer has to stop first, or its next report would bring a back after its end.
        reports.stop();
        service.updateItem({.id = "a"});
        QCOMPARE(service.getCurrent(0).item.id, "b");
        service.updateItem({.id = "b"});
        // With both items ended, asking for a place that no longer exists gives a count of 0.
        QCOMPARE(service.getCurrent(1).count, 0);
    }
};

QTEST_GUILESS_MAIN(DownloadTest)
#include "download_test.moc"
