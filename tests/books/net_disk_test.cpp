// Libraries on their way to net disks and back.
#include "support/device.h"
#include "support/test_site.h"
#include "support/web_dav_disk.h"

// Each test lets one or more Devices work with a WebDavDisk or a TestSite. run() takes commands
// whose fields are separated by tabs, and goes on with the library that earlier runs have left.
// What it returns is compared as text; for a transfer that is a title, a '|' and the outcome. fill
// puts books and a mark into the library, and marks tells which marks are found, so a mix of two
// libraries shows up as two marks.
class NetDiskTest : public QObject {
    Q_OBJECT

    QTemporaryDir m_folder;

    // The counts at the end of an outcome. A library has four files besides its books, so two
    // books make 6 and three make 7.
    static QString result(int done, int failed = 0)
    {
        return Trans::tr("backup_netdisk_result", {{"m", QString::number(done)}, {"n", QString::number(failed)}});
    }

private slots:
    void synchronises()
    {
        const WebDavDisk disk(true);
        Device first, second;
        const QString uploaded = Trans::tr("common_beginUpload") + '|' + Trans::tr("backup_netdisk_uploaded") + ": ";
        const QString downloaded = Trans::tr("common_downloading") + '|' + Trans::tr("backup_netdisk_downloaded") + ": ";
        // Two databases, two files of settings, and the books.
        QCOMPARE(first.run({"fill\t新\t2", "account\tother\thttp://other", "upload\t" + disk.url()}), uploaded + result(6));
        // Nothing has changed since, so no file goes a second time.
        QCOMPARE(first.run({"upload\t" + disk.url()}), uploaded + result(0));
        // Neither traces of an upload nor a journal of SQLite may lie beside the library.
        // entryList() looks into this one folder, not below it.
        QVERIFY(QDir(disk.path()).entryList({".upload*", "*-journal"}, QDir::Files | QDir::Hidden).isEmpty());

        // What it shows right after, and after a new start. Site logins stay where they are.
        second.run({"fill\t旧\t1", "account\tdisk\t" + disk.url()});
        // The first time, its accounts may be somebody else's: without a yes they are left out, and asked about again.
        Device careful;
        // run() gives a question on one line, hence the space for the line break. m is the number
        // of logins, names lists them.
        const QString question = Trans::tr("backup_logins_question", {{"m", "1"}, {"names", "other"}}).replace(u'\n', u' ');
        careful.run({"account\tdisk\t" + disk.url()});
        QCOMPARE(careful.run({"download\t" + disk.url(), "questions"}), question);
        QCOMPARE(careful.run({"accounts"}), "1 disk");
        // Without an answer the logins are left out, but that isn't remembered as a no.
        QCOMPARE(careful.run({"download\t" + disk.url(), "questions"}), question);
        QCOMPARE(second.run({"answer\t1", "download\t" + disk.url()}), downloaded + result(6));
        // The books are replaced, not merged. The 旧 that marks still finds below comes from the
        // site logins.
        QCOMPARE(second.run({"sql\tSELECT DISTINCT name FROM books"}), "新");
        QCOMPARE(second.run({"marks"}), "新 旧");
        // The way to this disk isn't lost with the library.
        QCOMPARE(second.run({"accounts"}), "1 other 2 disk");
        // One file differs now, because the account for this disk was added to the library that
        // came. In staysOnItsComputer(), where no account is added, the same step sends 0.
        QCOMPARE(second.run({"upload\t" + disk.url()}), uploaded + result(1));
        QCOMPARE(second.run({"download\t" + disk.url()}), downloaded + result(0));
        QCOMPARE(second.run({"upload\t" + disk.url()}), uploaded + result(0));
        second.run({"read\t9\t9"});
        // After read two files differ from those on the disk; the others don't go again.
        QCOMPARE(second.run({"upload\t" + disk.url()}), uploaded + result(2));

        // What another one has sent, or all books, don't go without a question.
        const QString cancelled = Trans::tr("common_beginUpload") + '|' + Trans::tr("backup_netdisk_uploadCancelled");
        // The disk holds what second has sent, which first hasn't seen. Without an answer the
        // upload is cancelled; the next line fetches the question itself.
        QCOMPARE(first.run({"upload\t" + disk.url()}), cancelled);
        QCOMPARE(first.run({"upload\t" + disk.url(), "questions"}), Trans::tr("backup_netdisk_otherLibrary"));
        // A yes sends the 2 files that differ, not all 6.
        QCOMPARE(first.run({"answer\t1", "upload\t" + disk.url()}), uploaded + result(2));
        // Nor what is newer than a backup that has come back.
        const QString old = m_folder.filePath("old.zip");
        // The order matters: the backup is taken before 更 is filled in, 更 goes to the disk, and
        // then the backup comes back. The disk is now ahead of the device, although the device
        // itself has filled it.
        first.run({"backup\t" + old + "\tdata", "fill\t更\t3", "answer\t1", "upload\t" + disk.url(), "restore\t" + old});
        QCOMPARE(first.run({"upload\t" + disk.url(), "questions"}), Trans::tr("backup_netdisk_otherLibrary"));
        Device empty;
        // An empty library gets a question of its own instead of the one about another library.
        QCOMPARE(empty.run({"upload\t" + disk.url(), "questions"}), Trans::tr("backup_netdisk_emptyLibrary"));
        // Nor a whole library for what is left of it.
        first.run({"answer\t1", "upload\t" + disk.url()});
        QFile database(first.root() + "/data/reader.sqlite");
        // The last 8192 bytes are overwritten in place, so the file keeps its size. The upload
        // just before has made disk and device equal, which leaves the damage as the reason to
        // ask.
        QVERIFY(database.open(QIODevice::ReadWrite) && database.seek(database.size() - 8192)
            && database.write(QByteArray(8192, 'x')) > 0);
        database.close();
        // marks may put its own output in front of the question, hence contains() below.
        const QString asked = first.run({"marks", "upload\t" + disk.url(), "questions"});
        QVERIFY2(asked.contains(Trans::tr("backup_netdisk_damagedLibrary")), qPrintable(asked));
        first.run({"answer\t1", "upload\t" + disk.url()});
        // After the yes the disk holds this library, and the question isn't repeated.
        QCOMPARE(first.run({"upload\t" + disk.url(), "questions"}), "");

        QCOMPARE(second.run({"upload\t" + disk.url().replace("disk", "none")}).startsWith(uploaded), false);
    }

    void badDisks()
    {
        TestSite site;
        // entry() holds it by reference: a new value shows in lists that are built afterwards, not
        // in those the site already has.
        QByteArray time = "Thu, 31 Dec 2026 22:04:11 GMT";
        // One file in a WebDAV listing, with its size and time. Further down a changed time makes
        // a kept download out of date.
        const auto entry = [&time](const QByteArray& path, int size) {
            return "<d:response><d:href>/com.mirt.reader/" + path + "</d:href><d:propstat><d:prop><d:getcontentlength>"
                + QByteArray::number(size) + "</d:getcontentlength><d:getlastmodified>" + time
                + "</d:getlastmodified></d:prop></d:propstat></d:response>";
        };
        // 207 is Multi-Status, the usual answer to PROPFIND.
        const auto list = [&](const QByteArray& entries) {
            TestSite::Answer answer("<d:multistatus xmlns:d=\"DAV:\">" + entries + "</d:multistatus>");
            answer.status = 207;
            return answer;
        };
        const QByteArray folder
            = "<d:response><d:href>/com.mirt.reader/</d:href><d:propstat><d:prop><d:resourcetype><d:collection/>"
              "</d:resourcetype></d:prop></d:propstat></d:response>";
        site.on("/", list({}));
        Device device;
        device.run({"fill\t旧\t2"});
        // Puts up the listing, downloads, and cuts off the title before the first '|', which
        // leaves the outcome.
        const auto download = [&](const TestSite::Answer& listing) {
            site.on("/com.mirt.reader/", listing);
            const QString answer = device.run({"download\t" + site.url()});
            return answer.section('|', 1);
        };
        const QString failed = "! " + Trans::tr("common_downloadFailure") + ": ";
        QCOMPARE(download("<html>"), failed + Trans::tr("backup_netdisk_noWebDav"));
        QCOMPARE(download(TestSite::Answer::error(401, "Unauthorized")), failed + Trans::tr("backup_netdisk_login"));

        // All or nothing. What has come is there at the next try, unless it has changed meanwhile.
        const QString kept = Trans::tr("backup_netdisk_downloadCancelled") + ' ' + Trans::tr("backup_netdisk_kept");
        // Built anew at each call, to take in the current time. The sizes fit the contents: "text"
        // has 4 bytes, "half a file" has 11.
        const auto files
            = [&] { return list(folder + entry("PrefsBox.7", 4) + entry("PrefsBox.8", 4) + entry("PrefsBox.9", 11)); };
        const auto isIn = [&](const char* name) { return QFileInfo::exists(device.root() + '/' + QString::fromLatin1(name)); };
        site.on("/com.mirt.reader/PrefsBox.7", TestSite::Answer("text"));
        site.on("/com.mirt.reader/PrefsBox.8", TestSite::Answer("text"));
        site.on("/com.mirt.reader/PrefsBox.9", TestSite::Answer::error(500, "Broken"));
        site.on("/com.mirt.reader/", files());
        // It is cancelled when one of the two files has come. Which one is left open, so the
        // counts are added.
        QCOMPARE(device.run({"download\t" + site.url() + "\tcancel"}).section('|', 1), kept);
        QCOMPARE(site.count("/com.mirt.reader/PrefsBox.7") + site.count("/com.mirt.reader/PrefsBox.8"), 1);
        // The file that had come isn't fetched again: the sum goes from 1 to 2, not to 3.
        // PrefsBox.9 still fails, and without an answer to the question about it nothing gets into
        // the library.
        QCOMPARE(download(files()), kept);
        QCOMPARE(site.count("/com.mirt.reader/PrefsBox.7") + site.count("/com.mirt.reader/PrefsBox.8"), 2);
        QVERIFY(!isIn("PrefsBox.7") && !isIn("PrefsBox.8"));
        const QString question = device.run({"download\t" + site.url(), "questions"});
        QVERIFY2(question.contains("PrefsBox.9: " + Trans::tr("dio_badResponse")), qPrintable(question));
        time = "Thu, 31 Dec 2026 23:04:11 GMT";
        site.on("/com.mirt.reader/", files());
        // Counting starts from zero here. The new time makes the kept PrefsBox.7 out of date, so
        // one request for it is expected; using the kept copy would give 0.
        site.forget();
        // With a yes the library takes the two files that came and does without the third.
        device.run({"answer\t1", "download\t" + site.url()});
        QVERIFY(isIn("PrefsBox.7") && isIn("PrefsBox.8") && !isIn("PrefsBox.9"));
        QCOMPARE(site.count("/com.mirt.reader/PrefsBox.7"), 1);

        // The connection breaks.
        site.on("/com.mirt.reader/PrefsBox.9", TestSite::Answer("half a file").with(TestSite::Ending::cut));
        // An error status for a single file leads to a question, but a connection that breaks off
        // makes the whole download fail.
        QVERIFY(download(files()).startsWith(failed));
        // Not what has no place in the library.
        site.on("/com.mirt.reader/.lock", TestSite::Answer("text"));
        site.on("/com.mirt.reader/x", TestSite::Answer("text"));
        // An unknown name, a hidden file, a plain file named like the folder of the books, and a
        // path that climbs out of that folder: they are skipped without a request, and the
        // download doesn't fail because of them.
        QVERIFY(!download(list(folder + entry("x", 4) + entry(".lock", 4) + entry("book", 4) + entry("book/../../x", 4)))
                .startsWith(failed));
        QCOMPARE(
            site.count("/com.mirt.reader/x") + site.count("/com.mirt.reader/.lock") + site.count("/com.mirt.reader/book"), 0);
        QCOMPARE(device.run({"marks"}), "旧");

        // Nothing can be stored: it isn't tried for each file.
        site.on("/com.mirt.reader/", [&](const TestSite::Request& request) {
            // 405 to MKCOL says that the folder exists already, so the upload goes on to its files
            // and fails there.
            return request.method == "MKCOL" ? TestSite::Answer::error(405, "Exists") : list(folder);
        });
        site.forget();
        QVERIFY(device.run({"upload\t" + site.url()}).contains(Trans::tr("common_uploadFailure")));
        // The PUTs of the library's files. id.txt is left out, as it names the disk and isn't part
        // of the library.
        const auto sent = [&] {
            auto requests = site.requests();
            requests.removeIf(
                [](const TestSite::Request& request) { return request.method != "PUT" || request.path.endsWith("/id.txt"); });
            return requests;
        };
        // At least six files are waiting, but after two failures the upload gives up.
        QCOMPARE(sent().size(), 2);
        // One file is too large: the next one may not be.
        std::atomic<int> count = 0;
        site.onOthers([&count](const TestSite::Request& request) {
            // The && keeps the counter from moving for anything but a file. The first file gets
            // 413, the later ones 404.
            const bool isFile = request.method == "PUT" && request.path.contains("/files/");
            return isFile && ++count == 1 ? TestSite::Answer::error(413, "Too large") : TestSite::Answer::error(404, "Not Found");
        });
        site.forget();
        QVERIFY(device.run({"upload\t" + site.url()}).contains(Trans::tr("common_uploadFailure")));
        // 413 concerns one file and doesn't count towards giving up: 413, 404 and 404 make 3.
        QCOMPARE(sent().size(), 3);
    }

    // A name that the server doesn't take, and a book that the user deletes meanwhile.
    void leavesOutSingleFiles()
    {
        WebDavDisk disk;
        Device first, second;
        first.run({"fill\t旧\t1", "upload\t" + disk.brokenUrl()});
        disk.refuse({"PUT"}, "/1.txt");
        // The three books are 0.txt, 1.txt and 2.txt. The server refuses the second, and the third
        // is deleted during the upload. The outcome names both, and is a success all the same.
        const QString told = first.run({"fill\t新\t3", "upload\t" + disk.brokenUrl() + "\tdelete"});
        for (const QString& part : {Trans::tr("backup_netdisk_uploaded"), u"1.txt: "_qs, u"2.txt: "_qs})
            QVERIFY2(told.contains(part), qPrintable(told));
        second.run({"download\t" + disk.url()});
        QCOMPARE(second.run({"marks"}), "新");

        // The texts have grown too large for the server: all the rest goes on.
        disk.refuse({"PUT"}, "/content.sqlite");
        const QString rest = first.run({"fill\t更\t1", "upload\t" + disk.brokenUrl()});
        QVERIFY2(rest.contains(Trans::tr("backup_netdisk_uploaded")) && rest.contains("content.sqlite: "), qPrintable(rest));
        second.run({"download\t" + disk.url()});
        // 更 comes with the files that got through, 新 with the texts that still lie there from the
        // upload before.
        QCOMPARE(second.run({"marks"}), "更 新");

        // Some let nobody see what begins with a dot.
        disk.refuse({"PROPFIND"}, "/.upload/");
        Device third;
        // A folder for uploads that can't be listed mustn't stop a download.
        third.run({"download\t" + disk.brokenUrl()});
        QCOMPARE(third.run({"marks"}), "更 新");
    }

    // Each keeps its own times of the same files, and its own library.
    void twoDisks()
    {
        const WebDavDisk one, two;
        Device device, third;
        // What follows the last ": " is the count alone, whatever stands before it.
        const auto sent = [&](const WebDavDisk& disk) { return device.run({"upload\t" + disk.url()}).section(": ", -1); };
        device.run({"fill\t旧\t3"});
        // Four files and three books in the first round, none in the second. The zeros show that
        // sending to one disk doesn't spoil the notes about the other.
        for (const int files : {7, 0}) {
            QCOMPARE(sent(one), result(files));
            QCOMPARE(sent(two), result(files));
        }
        // Another computer goes from one to the other: only the databases come again.
        for (const auto& [disk, files] : {std::pair(&one, 7), {&two, 7}, {&one, 2}, {&two, 2}})
            QCOMPARE(third.run({"download\t" + disk->url()}).section(": ", -1), result(files));
        device.run({"fill\t新\t3", "upload\t" + two.url()});

        // The older library has come back from the one: it doesn't go to the other without a question.
        device.run({"download\t" + one.url()});
        // The device has sent 新 to this disk itself, but holds 旧 again. What counts is the library
        // it has now, not who filled the disk.
        QCOMPARE(device.run({"upload\t" + two.url(), "questions"}), Trans::tr("backup_netdisk_otherLibrary"));
        QCOMPARE(sent(one), result(0));

        // Whichever comes first: it is a whole one that arrives.
        device.run({"answer\t1", "exchange\t" + two.url() + '\t' + one.url()});
        third.run({"download\t" + one.url()});
        // The library of the second disk has to be on the first one now. A mix of both would show
        // 旧 beside it.
        QCOMPARE(third.run({"marks"}), "新");
    }

    // At home it has another one than outside.
    void oneDiskWithTwoAddresses()
    {
        const WebDavDisk disk;
        Device device;
        const auto sent = [&](const QString& url) { return device.run({"upload\t" + url}).section(": ", -1); };
        device.run({"fill\t旧\t2", "upload\t" + disk.url()});
        // The disk is recognised by its id.txt and not by its address, so the same notes serve
        // both.
        QCOMPARE(sent(disk.brokenUrl()), result(0));
        // As older versions left it: notes by address, and a disk without a name.
        QVERIFY(QFile::remove(disk.path("id.txt")));
        QDirIterator notes(device.home(), {"*.json"}, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
        // next() moves on to a file and returns its path. filePath() and fileInfo() below speak of
        // the file at which the loop has stopped.
        while (!notes.next().contains("/disks/")) { }
        const QString former = DiskNotes::nameOf({.url = disk.url(), .username = "me"});
        QVERIFY(QFile::rename(notes.filePath(), notes.fileInfo().path() + '/' + former + ".json"));
        // The order matters: the notes are now named after the first address. That upload has to
        // find them and give the disk a name again, by which the second address finds them too.
        for (const QString& url : {disk.url(), disk.brokenUrl()})
            QCOMPARE(sent(url), result(0));
    }

    // Whoever began with a copy of this one's library has logins of his own.
    void copiedDisk()
    {
        const WebDavDisk disk, copy;
        Device device, other;
        device.run({"fill\t旧\t1", "upload\t" + disk.url()});
        // -a keeps the times of the files, and id.txt comes along, so the copy looks like the disk
        // that device already knows.
        QCOMPARE(QProcess::execute("cp", {"-a", disk.path(), copy.path()}), 0);
        other.run({"fill\t新\t1", "account\tother\thttp://other", "answer\t1", "upload\t" + copy.url()});
        // other has put a login of its own there, so device is asked in spite of the familiar id.
        // Its own disk raises no question.
        QVERIFY(device.run({"download\t" + copy.url(), "questions"}).contains("other"));
        QCOMPARE(device.run({"download\t" + disk.url(), "questions"}), "");
    }

    // Some servers don't list what begins with a dot, and some change a file's time long after it has come.
    void listsOfOddServers()
    {
        WebDavDisk disk(true);
        Device device, third;
        // At a request for ready, the times of all files sent so far move five seconds ahead.
        // nullopt leaves the request itself to the disk's usual answer.
        disk.onRequest([&disk](const TestSite::Request& request) -> std::optional<TestSite::Answer> {
            QDirIterator sent(disk.path(".upload"), QDir::Files, QDirIterator::Subdirectories);
            while (request.path.endsWith("/ready") && sent.hasNext()) {
                QFile file(sent.next());
                if (file.open(QIODevice::ReadWrite))
                    file.setFileTime(QDateTime::currentDateTime().addSecs(5), QFile::FileModificationTime);
            }
            return std::nullopt;
        });
        device.run({"fill\t新\t1"});
        QVERIFY(QFile::copy(device.root() + "/book/0.txt", device.root() + "/book/.0.txt"));
        // Four files and two books. The book whose name begins with a dot counts as sent although
        // it may be missing from the list, and the shifted times don't make the other files look
        // like failures.
        QVERIFY(device.run({"upload\t" + disk.url()}).contains(result(6)));
        third.run({"download\t" + disk.url()});
        QCOMPARE(third.run({"marks"}), "新");
    }

    // Another upload comes in between, just before this one's files are to take the library's place.
    void twoUploadsAtOnce_data()
    {
        // begun is added to an upload before the copy of the device is taken, end to the one that
        // comes in between. outcome is what the interrupted device is told, left is the library
        // that the disk has in the end.
        QTest::addColumn<bool>("isCopy");
        QTest::addColumn<QString>("begun");
        QTest::addColumn<QString>("end");
        QTest::addColumn<QString>("outcome");
        QTest::addColumn<QString>("left");
        QTest::newRow("another computer") << false << "" << "" << "backup_netdisk_changed" << "二";
        QTest::newRow("a copy of this one, which is cut off") << true << "" << "\tkill" << "backup_netdisk_uploaded" << "一";
        // Both go on with the same unfinished upload, and the one in between completes it. The
        // outer one then has to fail and leave that library whole.
        QTest::newRow("a copy that goes on with its upload") << true << "\tkill" << "" << "common_uploadFailure" << "二";
    }
    void twoUploadsAtOnce()
    {
        QFETCH(bool, isCopy);
        QFETCH(QString, begun);
        QFETCH(QString, end);
        QFETCH(QString, outcome);
        QFETCH(QString, left);
        WebDavDisk disk;
        Device device, third;
        device.run({"fill\t旧\t3", "upload\t" + disk.brokenUrl()});
        if (!begun.isEmpty())
            device.run({"fill\t二\t3", "upload\t" + disk.brokenUrl() + begun});
        // Taken before 一 is filled in: the copy knows the same disk and, in the third row, the
        // same unfinished upload.
        const Device image(device.home());
        bool isFirst = true;
        disk.onRequest([&](const TestSite::Request& request) -> std::optional<TestSite::Answer> {
            // ready is sent when the files are there and before they are moved. isFirst is used up
            // at the first one, because the upload that is started in here sends a ready too and
            // would otherwise start yet another.
            if (request.method == "PUT" && request.path.endsWith("/ready") && std::exchange(isFirst, false)) {
                Device other;
                Device copy(image.home());
                (isCopy ? copy : other).run({"fill\t二\t3", "answer\t1", "upload\t" + disk.url() + end});
            }
            return std::nullopt;
        });
        const QString told = device.run({"fill\t一\t3", "upload\t" + disk.brokenUrl()});
        QVERIFY2(told.contains(Trans::tr(outcome)), qPrintable(told));
        third.run({"download\t" + disk.url()});
        QCOMPARE(third.run({"marks"}), left);
    }

    // Some services lock out who asks for too much.
    void limitedDisk()
    {
        WebDavDisk disk;
        Device device;
        int moves = 0;
        disk.onRequest([&moves](const TestSite::Request& request) -> std::optional<TestSite::Answer> {
            // The counter moves for MOVE requests alone. The second one is told to wait a second;
            // its repetition is at least the third and goes through.
            if (request.method != "MOVE" || ++moves != 2)
                return std::nullopt;
            return TestSite::Answer::error(429, "Too Many Requests").with("Retry-After", "1");
        });
        // Nor is the account's folder there yet.
        const QString told = device.run({"fill\t新\t1", "upload\t" + disk.brokenUrl() + "new/书"});
        // Four files and one book, with none reported as failed in spite of the 429.
        QVERIFY2(told.contains(result(5)), qPrintable(told));
        // No file goes twice because it couldn't be moved at once.
        QCOMPARE(disk.sentFiles().removeDuplicates(), 0);
    }

    void refusedNames()
    {
        WebDavDisk disk;
        Device device;
        disk.onRequest([](const TestSite::Request& request) {
            // Each path with a name that begins with a dot is refused, .upload among them, so the
            // files have nowhere to wait. The outcome has to give the dots as the reason.
            return request.path.contains("/.") ? std::optional(TestSite::Answer::error(403, "Forbidden")) : std::nullopt;
        });
        const QString told = device.run({"fill\t新\t1", "upload\t" + disk.brokenUrl()});
        QVERIFY2(told.contains(Trans::tr("backup_netdisk_dots")), qPrintable(told));
    }

    // With each library that comes.
    void staysOnItsComputer()
    {
        const WebDavDisk disk;
        Device first, second;
        // %1 stands twice, for url and for index, and arg() fills in both. is_gain is 1 for the
        // chapters made here.
        const QString chapter
            = "sql\tINSERT INTO chapters (url, title, is_volume, base_url, book_url, \"index\", is_vip, is_pay, "
              "is_read, is_gain, resource_url, tag, start, \"end\", start_fragment_id, end_fragment_id, variable) "
              "VALUES ('%1', '', 0, '', 'https://a/1', %1, 0, 0, 0, 1, '', '', 0, 0, '', '', '')";
        first.run({"fill\t旧\t1", chapter.arg(1), chapter.arg(2), "upload\t" + disk.url()});
        second.run({"answer\t1", "download\t" + disk.url()});
        // Both chapters were sent with is_gain set, but just the first still has it on the other
        // computer.
        QCOMPARE(second.run({"sql\tSELECT url FROM chapters WHERE is_gain"}), "1");
        // That difference doesn't count as a change; otherwise a download would at once call for
        // an upload.
        QCOMPARE(second.run({"upload\t" + disk.url()}).section(": ", -1), result(0));

        second.run({"account\tmine\thttp://mine",
            "sql\tINSERT INTO tts_provider (api, app_id, api_key, api_secret, region, api_url, reserved) "
            "VALUES ('openaiCompatible', '', 'key', '', '', 'http://a', '')"});
        first.run({"fill\t新\t1", "upload\t" + disk.url()});
        // The yes from the first download still holds for this disk.
        QCOMPARE(second.run({"download\t" + disk.url(), "questions"}), "");
        QCOMPARE(second.run({"marks"}), "新");
        // The library that came has neither this account nor the key below. Both are carried over
        // from the library that it replaces.
        QCOMPARE(second.run({"accounts"}), "1 mine");
        QCOMPARE(second.run({"sql\tSELECT api_key FROM tts_provider"}), "key");
    }

    void restoredMeanwhile_data()
    {
        // end goes behind the path of the backup and decides at which point of the upload it is
        // restored.
        QTest::addColumn<QString>("end");
        QTest::addColumn<QString>("outcome");
        QTest::addColumn<QString>("left");
        // What has been sent is half of the one library, and half of the other.
        QTest::newRow("after the first file") << "" << "backup_netdisk_replaced" << "旧";
        QTest::newRow("when all are there") << "\tlate" << "backup_netdisk_uploaded" << "新";
    }
    void restoredMeanwhile()
    {
        QFETCH(QString, end);
        QFETCH(QString, outcome);
        QFETCH(QString, left);
        const WebDavDisk disk;
        Device device, third;
        const QString old = m_folder.filePath("other.zip");
        // The disk and the backup both hold 旧 now, while the device goes into the next upload with
        // 新.
        device.run({"fill\t旧\t3", "upload\t" + disk.url(), "backup\t" + old + "\tdata,PrefsBox,book,content", "fill\t新\t3"});
        // The backup is restored while this upload runs. In the first row the upload stops, and 旧
        // stays whole on the disk. In the second all files of 新 have been sent by then, so it can
        // be completed.
        const QString told = device.run({"upload\t" + disk.url() + '\t' + old + end});
        QVERIFY2(told.contains(Trans::tr(outcome)), qPrintable(told));
        // The library that has come back isn't the one there.
        QCOMPARE(device.run({"upload\t" + disk.url(), "questions"}), Trans::tr("backup_netdisk_otherLibrary"));
        third.run({"download\t" + disk.url()});
        QCOMPARE(third.run({"marks"}), left);
    }

    // Nobody waits for a disk that doesn't answer.
    void cancelsAtOnce()
    {
        TestSite site;
        Device device;
        device.run({"fill\t旧\t1"});
        QByteArray silent;
        // silent is read at each request, so one handler serves both rounds. Other requests
        // succeed, and each path passes for a folder that exists.
        site.onOthers([&silent](const TestSite::Request& request) {
            if (request.method == silent)
                return TestSite::Answer("silence").with(TestSite::Ending::stall);
            TestSite::Answer list("<d:multistatus xmlns:d=\"DAV:\"><d:response><d:href>" + request.path
                + "</d:href><d:propstat><d:prop><d:resourcetype><d:collection/></d:resourcetype></d:prop></d:propstat>"
                  "</d:response></d:multistatus>");
            list.status = request.method == "PROPFIND" ? 207 : 201;
            return list;
        });
        // With MKCOL the disk falls silent while folders are made, with PUT while files are sent.
        for (const char* method : {"MKCOL", "PUT"}) {
            silent = method;
            QElapsedTimer time;
            time.start();
            const QString told = device.run({"upload\t" + site.url() + "\t2500"});
            QVERIFY2(told.contains(Trans::tr("backup_netdisk_uploadCancelled")), qPrintable(told));
            // The time is in milliseconds and covers the whole run, not just the wait after
            // cancelling.
            QVERIFY2(time.elapsed() < 10'000, method);
        }
    }

    // What it has sent doesn't pass for another one's.
    void killedUpload()
    {
        WebDavDisk disk;
        Device device;
        // A killed run has no outcome to tell.
        QCOMPARE(device.run({"fill\t旧\t5", "upload\t" + disk.brokenUrl() + "\tkill"}), "");
        // Something waits in .upload, but the database hasn't reached its place in the library.
        QVERIFY(!QDir(disk.path(".upload")).isEmpty() && !QFileInfo::exists(disk.path("data/reader.sqlite")));
        // Nor does it stay for ever when nobody comes back to it.
        for (const int days : {1, 40}) {
            const QString folder = disk.path(".upload/%1 days/files").arg(days);
            QFile file(folder + "/a.txt");
            // flush() has to come before the time is set: bytes written later, on closing, would
            // set it to the present again.
            QVERIFY(QDir().mkpath(folder) && file.open(QIODevice::WriteOnly) && file.write("text") == 4 && file.flush());
            QVERIFY(file.setFileTime(QDateTime::currentDateTime().addDays(-days), QFile::FileModificationTime));
        }
        // What it has sent in vain makes room before anything else comes.
        disk.breakAt("PUT", "", 1);
        // The first PUT breaks, so what is gone from the disk afterwards was cleared away before
        // it.
        device.run({"fill\t新\t5", "upload\t" + disk.brokenUrl()});
        disk.mend();
        // What is left are the folder of a day ago and that of the upload that has just broken
        // off. They hold a single .txt, so the folder of 40 days ago and the books of the killed
        // upload are gone.
        QVERIFY(QDir(disk.path(".upload")).entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot).size() == 2);
        QDirIterator left(disk.path(".upload"), {"*.txt"}, QDir::Files, QDirIterator::Subdirectories);
        QCOMPARE(QFileInfo(left.next()).fileName(), "a.txt");
        QVERIFY(!left.hasNext());
        QCOMPARE(device.run({"upload\t" + disk.brokenUrl(), "questions"}), "");
        // A finished upload takes its own folder away, while a recent one that isn't its own
        // stays.
        QCOMPARE(QDir(disk.path(".upload")).entryList(QDir::Dirs | QDir::NoDotAndDotDot), QStringList("1 days"));
    }

    // Before some servers have moved a large folder, the connection has ended.
    void slowlyMovedFolder()
    {
        WebDavDisk disk;
        Device device;
        device.run({"fill\t新\t5", "upload\t" + disk.brokenUrl() + "\tkill"});
        QString from, to;
        disk.onRequest([&](const TestSite::Request& request) -> std::optional<TestSite::Answer> {
            // Turns an address into a path on the disk: all from .upload on, without the slash at
            // its end.
            const auto placeOf = [&](const QByteArray& address) {
                return disk.path(QString::fromUtf8(address.sliced(address.indexOf(".upload")).chopped(1)));
            };
            // The answer is 504 while the folder is still in its old place. It moves at the next
            // PUT, when the client has already had its error. exchange() empties from, so that one
            // move is made up for once.
            if (request.method == "MOVE" && request.path.endsWith('/')) {
                from = placeOf(request.path);
                to = placeOf(request.headers["destination"]);
                return TestSite::Answer::error(504, "Gateway Timeout");
            }
            if (request.method == "PUT" && !from.isEmpty())
                QDir().rename(std::exchange(from, {}), to);
            return std::nullopt;
        });
        device.run({"upload\t" + disk.brokenUrl()});
        const auto sent = disk.sentFiles().count("0.txt");
        const QString told = device.run({"upload\t" + disk.brokenUrl()});
        QVERIFY2(told.contains(Trans::tr("backup_netdisk_uploaded")), qPrintable(told));
        // The files that reached their new place late are found there and don't go again.
        QCOMPARE(disk.sentFiles().count("0.txt"), sent);
    }

    // Whenever the connection breaks, whole libraries lie there, and the next upload goes on.
    void cutUpload_data()
    {
        QTest::addColumn<bool>("isStrict");
        QTest::newRow("usual server") << false;
        QTest::newRow("strict server") << true;
    }
    void cutUpload()
    {
        QFETCH(bool, isStrict);
        WebDavDisk disk(isStrict);
        Device other, device, third;
        other.run({"fill\t旧\t2", "upload\t" + disk.url()});
        device.run({"fill\t新\t2"});
        // Breaks the nth request of this method whose path has this end, and gives the marks that
        // a third device then downloads. isDone says whether the server still carries the broken
        // request out. The download uses the other address. If the upload hasn't failed, the text
        // returned says so and matches no mark.
        const auto cutAt = [&](const char* method, const char* end, int nth, bool isDone) {
            disk.breakAt(method, end, nth, isDone);
            const QString told = device.run({"answer\t1", "upload\t" + disk.brokenUrl()});
            disk.mend();
            third.run({"download\t" + disk.url()});
            return told.contains(Trans::tr("common_uploadFailure")) ? third.run({"marks"}) : "no failure: " + told;
        };
        // A question would stand in front of the marks, so comparing with the mark alone also
        // checks that none was asked.
        const auto upload = [&] {
            // What it has sent before is known.
            const QString asked = device.run({"upload\t" + disk.brokenUrl(), "questions"});
            third.run({"download\t" + disk.url()});
            return asked + third.run({"marks"});
        };
        // The steps build on one another: each goes on with what the cut before has left on the
        // disk.
        QCOMPARE(cutAt("PUT", "", 3, true), "旧");
        const auto sent = disk.sentFiles().count("PrefsBox.gs");
        device.run({"answer\t1", "upload\t" + disk.brokenUrl()});
        // PrefsBox.gs got through before the cut, so its count stays the same.
        QCOMPARE(disk.sentFiles().count("PrefsBox.gs"), sent);
        QCOMPARE(upload(), "新");

        device.run({"fill\t更\t2"});
        // ready decides. While it is missing, the files already sent don't count and 新 stays. Once
        // it is stored, as at the next cut, a download gets the new library even before the files
        // are moved.
        QCOMPARE(cutAt("PUT", "/ready", 1, false), "新");
        // What has changed since is sent again, though it may be as large as before.
        device.run({"fill\t又\t2"});
        QCOMPARE(cutAt("PUT", "/ready", 1, true), "又");
        // By now some files may have moved while others still wait in .upload. A download has to
        // put one whole library together from both.
        QCOMPARE(cutAt("MOVE", "", 3, true), "又");
        QCOMPARE(cutAt("DELETE", "", 1, false), "又");
        QCOMPARE(upload(), "又");
        QVERIFY(QDir(disk.path(".upload")).isEmpty());
    }

    void uploadsWhereNothingMoves()
    {
        WebDavDisk disk;
        // Where nothing can be moved, a file is sent twice: first to wait in .upload, then to its
        // place in the library.
        disk.refuse({"MOVE", "DELETE"});
        Device first, second;
        for (const char* mark : {"旧", "新"}) {
            QVERIFY(first.run({"fill\t" + QString(mark) + "\t1", "upload\t" + disk.brokenUrl()})
                    .contains(Trans::tr("backup_netdisk_uploaded")));
            second.run({"download\t" + disk.url()});
            QCOMPARE(second.run({"marks"}), mark);
        }
        QCOMPARE(second.run({"upload\t" + disk.brokenUrl(), "questions"}), "");

        // Some servers keep half of what a broken connection sent: the whole file still waits.
        disk.breakAt("PUT", "/book/0.txt", 2, true);
        // The second PUT of 0.txt, the one to its place, is where this upload breaks.
        first.run({"fill\t更\t1", "answer\t1", "upload\t" + disk.brokenUrl()});
        disk.mend();
        QFile half(disk.path("book/0.txt"));
        QVERIFY(half.open(QIODevice::ReadWrite) && half.resize(10));
        // The half file is now shorter and newer than the whole one. Neither may mislead a
        // download into taking it.
        QVERIFY(half.setFileTime(QDateTime::currentDateTime().addSecs(60), QFile::FileModificationTime));
        half.close();
        second.run({"download\t" + disk.url()});
        QCOMPARE(second.run({"marks"}), "更");
    }

    void killedDownload()
    {
        const WebDavDisk disk;
        Device first;
        first.run({"fill\t新\t5", "upload\t" + disk.url()});
        // Site logins stay where they are.
        const auto marksAfter = [&](const char* step) {
            Device device;
            device.run({"fill\t旧\t5"});
            // dieAt names a part of a path at which the run ends. The next run, which asks for the
            // marks, starts from what was left there.
            device.run({"dieAt\t" + QString(step), "download\t" + disk.url()});
            return device.run({"marks"});
        };
        // Until the received files are marked as ready, the old library stays as it was.
        for (const char* step : {"/book/3.txt", "/received1/files", "/received1/ready"})
            QCOMPARE(marksAfter(step), "旧");
        // From then on the new library wins, whether the run ends while old files are put aside or
        // while new ones take their place.
        for (const char* step : {"/old/data/reader.sqlite", "com.mirt.reader/book/3.txt"})
            QCOMPARE(marksAfter(step), "新 旧");
    }
};

int main(int argc, char** argv) { return runWithDevices<NetDiskTest>(argc, argv); }

#include "net_disk_test.moc"
