// Backups and what becomes of them.
#include "base/archive.h"
#include "support/device.h"

namespace {

// The parts as the backup command takes them, separated by commas. Fonts aren't among them; a test
// that wants them adds ",font".
const QString everything = QStringLiteral("data,PrefsBox,book,content,.cookies");

}

// The tests drive devices through commands whose fields are separated by tabs. fill puts a mark
// into a library, and marks later tells whose contents are there: usually 旧 is the device's own
// state and 新 that of the backup. The zips lie in one folder for the whole class, and new.zip and
// reinstall.zip come from initTestCase, so a test that writes another zip must not take their
// names.
class BackupTest : public QObject {
    Q_OBJECT

    QTemporaryDir m_folder;
    // Gives the path alone; whether the zip exists depends on the test.
    QString zip(const char* name) const { return m_folder.filePath(QString::fromLatin1(name)); }

private slots:
    // Qt Test calls this before the other tests, which rely on both zips. The 40 must stay large
    // enough for killedRestore, which stops the program at book/17.txt.
    void initTestCase()
    {
        Device device;
        QCOMPARE(device.run({"fill\t新\t40", "backup\t" + zip("new.zip") + '\t' + everything + "\tclean"}),
            Trans::tr("backup_back_success"));
        // Neither the group nor others may read the backup. The mask leaves out the owner's
        // rights, which don't matter here.
        QCOMPARE(QFile::permissions(zip("new.zip")) & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
        QCOMPARE(device.run({"reinstall\t" + zip("reinstall.zip")}), Trans::tr("backup_back_success"));
    }

    void restores()
    {
        Device device;
        QCOMPARE(device.run({"fill\t旧\t2", "restore\t" + zip("new.zip"), "marks"}), "新");
        // Neither does the program that ends write anything old.
        QCOMPARE(device.run({"marks"}), "新");
    }

    // The texts that are stored here are of another edition than the file that comes back.
    void restoresOlderEdition()
    {
        Device device;
        const QString backup = zip("edition.zip");
        device.run({"fill\t旧\t2", "backup\t" + backup + "\tdata,book"});
        // The backup has no content part, so the stored texts are the device's own. 0.txt differs
        // from the file that comes back, and its text goes; 1.txt is the same, and its text stays.
        device.run({"fill\t新\t1", "text\t0.txt\tnewer", "text\t1.txt\tsame", "restore\t" + backup});
        QCOMPARE(device.run({"texts"}), "https://a/1:新 1.txt:same");
        // So are the chapters, where none come.
        device.run({"library", "reinstall\t" + backup, "sql\tUPDATE chapters SET book_url = '0.txt'", "fill\t新\t1",
            "restore\t" + backup + "\treinstall"});
        // The backup for a reinstallation was written before the chapters were given to 0.txt, so
        // it brings none for that file. Those on the device belong to the edition that was
        // replaced and must not stay.
        QCOMPARE(device.run({"sql\tSELECT 1 FROM chapters WHERE book_url = '0.txt'"}), "");
    }

    // Since the backup another file was cut, or the same one by another rule.
    void otherChapters_data()
    {
        QTest::addColumn<QString>("backup");
        QTest::addColumn<QString>("chapters");
        // The first column is a command with %1 for the path of the zip, the second what is left
        // of the chapters once the device has cut the file by another rule. Chapters come back
        // where the backup brings the file along with the data.
        QTest::newRow("for a new installation") << "reinstall\t%1" << "";
        QTest::newRow("without the file") << "backup\t%1\tdata" << "";
        QTest::newRow("with the file") << "backup\t%1\tdata,book" << "g1 g2";
    }
    void otherChapters()
    {
        QFETCH(QString, backup);
        Device device;
        const QString file = zip("chapters.zip");
        // The restore has to be told which kind of backup it gets, so the word is added for those
        // that the reinstall command wrote.
        const QString restore = "restore\t" + file + (backup.startsWith("reinstall") ? "\treinstall" : "");
        const QString chapters = "sql\tSELECT url FROM chapters WHERE book_url = '0.txt'";
        // library brings a book gone.txt with the chapters g1 and g2. Giving its address to 0.txt,
        // which fill has made, yields a book that has both a file and chapters. The backup comes
        // last, so that it holds these changes and the bookmark in chapter 0.
        device.run({"fill\t书\t1", "library", "sql\tUPDATE chapters SET book_url = '0.txt' WHERE book_url = 'gone.txt'",
            "sql\tUPDATE books SET book_url = '0.txt', last_check_time = 1 WHERE book_url = 'gone.txt'",
            "sql\tINSERT INTO bookmarks VALUES (1, '0.txt', '书', '', 0, 0, '一', '', 'words')", backup.arg(file)});
        QCOMPARE(device.run({restore, chapters}), "g1 g2");
        // A computer that has cut the same file at another time keeps the chapters and the texts, in which people search.
        device.run({"sql\tUPDATE books SET last_check_time = 3 WHERE book_url = '0.txt'", "text\t0.txt\tsame", restore});
        // The check times differ, 3 here and 1 in the backup, but the rule and the chapters are
        // the same.
        QCOMPARE(device.run({chapters}), "g1 g2");
        QVERIFY(device.run({"texts"}).contains("0.txt:same"));
        // Now the device differs in the rule, in the ends of the chapters and in the bookmark, and
        // its text was cut by the other rule.
        device.run({"sql\tUPDATE books SET toc_url = '5' WHERE book_url = '0.txt'", "sql\tUPDATE chapters SET \"end\" = 9",
            "sql\tUPDATE bookmarks SET chapter_index = 1", "text\t0.txt\tof another rule", restore});
        QTEST(device.run({chapters}), "chapters");
        // Whoever opens the book after a reinstallation has its texts made anew with the chapters.
        QCOMPARE(device.run({"texts"}).contains("0.txt:"), backup.startsWith("reinstall"));
        // The bookmark has the index from the backup again, 0, and not the 1 that was set above.
        QCOMPARE(device.run({"sql\tSELECT chapter_index FROM bookmarks"}), "0");
    }

    void killedRestore_data()
    {
        QTest::addColumn<QString>("step");
        QTest::addColumn<QString>("marks");
        // The step is the path at which the program dies, the mark what the next start must find.
        // The file "ready" is the turning point: as long as it isn't there, the old library stays,
        // and from then on the next start completes the restore.
        QTest::newRow("half unpacked") << "com.mirt.reader.restored/files/book/17.txt" << "旧";
        QTest::newRow("complete, but nobody says so") << "com.mirt.reader.restored/ready" << "旧";
        QTest::newRow("the first one goes") << "com.mirt.reader.restored/old/data/reader.sqlite" << "新";
        QTest::newRow("nothing in its place") << "com.mirt.reader/data/reader.sqlite" << "新";
        QTest::newRow("among the books") << "com.mirt.reader/book/17.txt" << "新";
    }
    void killedRestore()
    {
        QFETCH(QString, step);
        Device device;
        device.run({"fill\t旧\t20"});
        // The program dies before it can answer, so nothing comes back.
        QCOMPARE(device.run({"dieAt\t" + step, "restore\t" + zip("new.zip")}), "");
        QTEST(device.run({"marks"}), "marks");
    }

    // The desktop changed its language, and made another documents folder.
    void renamedDocuments()
    {
        Device device;
        device.run({"fill\t旧\t2"});
        // The library lies in the documents folder, so the home folder is two levels above it.
        const QString home = QFileInfo(device.root() + "/../..").canonicalFilePath();
        QVERIFY(QDir(home).mkpath(".config") && QDir(home).mkpath("文档"));
        QFile folders(home + "/.config/user-dirs.dirs");
        QVERIFY(folders.open(QIODevice::WriteOnly) && folders.write("XDG_DOCUMENTS_DIR=\"$HOME/文档\"\n") > 0);
        // Closing writes out what is buffered, before the device is started and looks for its
        // folders.
        folders.close();
        // The new documents folder exists but holds no library yet, so the one in the old place
        // must still be found.
        QCOMPARE(device.run({"marks"}), "旧");
        // The user takes the library there.
        QVERIFY(QFile::rename(device.root(), home + "/文档/com.mirt.reader"));
        QCOMPARE(device.run({"marks"}), "旧");
    }

    // At each of the moves.
    void cutOffMoves()
    {
        Device device;
        device.run({"fill\t旧\t4"});
        const QString staging = device.root() + ".restored";
        // The state of an interrupted restore is built by hand here: the unpacked files lie in
        // "files", and what they replace would go to "old".
        extractArchive(zip("new.zip"), staging + "/files");
        // Nothing says that it is complete.
        QCOMPARE(device.run({"marks"}), "旧");
        // One piece of the old library is already set aside in each round, a different one each
        // time. fill makes the library old again, since the round before has ended with the new
        // one.
        for (const QString& moved : {"data/reader.sqlite", "PrefsBox.gs", "book/3.txt"}) {
            device.run({"fill\t旧\t4"});
            extractArchive(zip("new.zip"), staging + "/files");
            // The temporary file object creates an empty file and closes it at once. That it
            // exists is what counts.
            QVERIFY(QFile(staging + "/ready").open(QIODevice::WriteOnly));
            QDir().mkpath(QFileInfo(staging + "/old/" + moved).path());
            QVERIFY(QFile::rename(device.root() + '/' + moved, staging + "/old/" + moved));
            QCOMPARE(device.run({"marks"}), "新");
        }
        // It was on its way back.
        device.run({"fill\t旧\t40"});
        QVERIFY(QDir().mkpath(staging + "/old/data"));
        QVERIFY(QFile::rename(device.root() + "/data/reader.sqlite", staging + "/old/data/reader.sqlite"));
        // With this file the direction is reversed: the database in "old" goes back to its place
        // instead of being replaced.
        QVERIFY(QFile(staging + "/undo").open(QIODevice::WriteOnly));
        QCOMPARE(device.run({"marks"}), "旧");
    }

    void badBackups_data()
    {
        QTest::addColumn<QString>("file");
        QTest::addColumn<QByteArray>("content");
        QTest::newRow("empty database") << "data/reader.sqlite" << QByteArray();
        // The header is that of a real database, so looking at the first bytes isn't enough. The
        // length 34 is given because the text contains a zero byte, at which it would otherwise
        // end.
        QTest::newRow("broken database") << "data/reader.sqlite"
                                         << QByteArray("SQLite format 3\0 and then nonsense", 34).repeated(999);
        QTest::newRow("other database") << "content/content.sqlite" << QByteArray("text");
        // The device has a file book/1.txt, where this backup needs a folder.
        QTest::newRow("folder for a file") << "book/1.txt/x" << QByteArray("text");
        QTest::newRow("nothing of ours") << "etc/reader.sqlite" << QByteArray("text");
    }
    void badBackups()
    {
        QFETCH(QString, file);
        QFETCH(QByteArray, content);
        const QString source = m_folder.filePath("source"), bad = zip("bad.zip");
        QFile written(source);
        QVERIFY(written.open(QIODevice::WriteOnly) && written.write(content) == content.size());
        written.close();
        // QFile::copy doesn't overwrite, so the copy from the row before has to go first.
        QFile::remove(m_folder.filePath("book"));
        QVERIFY(QFile::copy(source, m_folder.filePath("book")));
        // Except for the foreign path, a book goes along that could be restored by itself. The
        // restore must still take all or nothing. With the foreign path it is left out, as the
        // backup would otherwise hold something that belongs here.
        writeZip(bad,
            file.startsWith("etc") || file == "data"
                ? QList<ZipFile> {{source, file}}
                : QList<ZipFile> {{m_folder.filePath("book"), "book/0.txt"}, {source, file}});
        Device device;
        device.run({"fill\t旧\t2"});
        // The message says that nothing was changed, and the marks below check that it is true.
        QVERIFY(device.run({"restore\t" + bad}).startsWith(Trans::tr("backup_restore_unchanged")));
        QCOMPARE(device.run({"marks"}), "旧");
    }

    void damagedZip()
    {
        QFile whole(zip("new.zip"));
        QVERIFY(whole.open(QIODevice::ReadOnly));
        QByteArray bytes = whole.readAll();
        Device device;
        device.run({"fill\t旧\t2"});
        const auto restore = [&](const QByteArray& bytes) {
            QFile damaged(zip("damaged.zip"));
            if (damaged.open(QIODevice::WriteOnly))
                damaged.write(bytes);
            damaged.close();
            return device.run({"restore\t" + zip("damaged.zip")});
        };
        // A zip has its directory at the end, so half of the file has none.
        QVERIFY(restore(bytes.first(bytes.size() / 2)).startsWith(Trans::tr("backup_restore_unchanged")));
        // Here the length is right and 200 bytes in the middle are wrong. Inverting changes each
        // of them for certain, whatever it was.
        for (qsizetype i = bytes.size() / 3; i < bytes.size() / 3 + 200; ++i)
            bytes[i] = char(~bytes[i]);
        QVERIFY(restore(bytes).startsWith(Trans::tr("backup_restore_unchanged")));
        QCOMPARE(device.run({"marks"}), "旧");
    }

    void fullDisk()
    {
        Device device;
        const QString backup = zip("large.zip");
        // The font is twice as large as the higher of the two limits below, so neither lets the
        // whole backup through.
        device.run({"fill\t新\t2", "font\t2000000", "backup\t" + backup + '\t' + everything + ",font"});
        device.run({"fill\t旧\t2"});
        for (const QString& limit : {"limit\t1", "limit\t1000000"}) {
            QVERIFY(device.run({"marks", limit, "restore\t" + backup}).startsWith(Trans::tr("backup_restore_unchanged")));
            QCOMPARE(device.run({"marks"}), "旧");
            QVERIFY(device.run({limit, "backup\t" + zip("no.zip") + '\t' + everything + ",font"})
                    .contains(Trans::tr("backup_back_failure")));
            // A backup that failed leaves nothing under the name that was asked for.
            QVERIFY(!QFileInfo::exists(zip("no.zip")));
        }
    }

    // To make room.
    void deletesOnFullDisk()
    {
        // unshare gives the command a user and mount namespace of its own, in which it may mount
        // without being root. The trial mount ends with it. Where the system forbids this, the
        // test is skipped.
        if (QProcess::execute("unshare", {"-rm", "mount", "-t", "tmpfs", "tmpfs", "/mnt"}) != 0)
            QSKIP("no small disk can be made here");
        Device device;
        const QString count = "sql\tSELECT count(1) FROM books";
        // fill makes 50 books, whatever its number, so 48 remain. Deleting is not free: SQLite
        // writes to its journal before the rows are gone, and the disk has to have room for that.
        QCOMPARE(device.runOnDisk("60m", {"fill\t新\t2", "full", "delete\thttps://a/1", "delete\thttps://a/2", count}), "48");
    }

    // Also without the texts that lie beside it, which then stay as they are.
    void keepsReadingTime()
    {
        // With the content part the texts of the backup replace the one that the device has; with
        // data alone that text stays.
        for (const auto& [parts, texts] : {std::pair("data,content", ""), {"data", "https://a/1:kept"}}) {
            const QString backup = zip("time.zip");
            Device device, other;
            device.run({"read\t1\t100", "read\t2\t100", "read\t3\t500", "backup\t" + backup + '\t' + parts});
            const QStringList own {"read\t2\t300", "read\t3\t50", "read\t4\t7", "text\thttps://a/1\tkept"};
            // Times are neither added up nor replaced: the longer one counts for each entry. 2
            // keeps its own 300 against 100, 3 takes 500 over 50, and 4, which the backup doesn't
            // know, stays.
            QCOMPARE(other.run(own + QStringList {"restore\t" + backup, "durations"}), "1=100 2=300 3=500 4=7");
            QCOMPARE(other.run({"texts"}), texts);
        }
        // A backup knows more than a database that was lost.
        Device damaged;
        const QString backup = "backup\t" + zip("damaged.zip") + "\tdata";
        damaged.run({"read\t1\t100", backup});
        QFile database(damaged.root() + "/content/content.sqlite");
        QVERIFY(database.open(QIODevice::WriteOnly) && database.write(QByteArray(100'000, 'x')) > 0);
        database.close();
        // The 100 were read before the database was overwritten and are there again, beside the 5
        // read since.
        QCOMPARE(damaged.run({"read\t2\t5", backup, "durations"}), "1=100 2=5");

        // The next start adds it.
        Device killed;
        // time.zip is left from the last round of the loop above, with 100, 100 and 500. The
        // program dies at the file that carries these times, so the next start has to join them
        // with its own 7.
        killed.run({"read\t4\t7", "dieAt\tcom.mirt.reader/data/reading_time.json", "restore\t" + zip("time.zip")});
        QCOMPARE(killed.run({"durations"}), "1=100 2=100 3=500 4=7");
    }

    // It holds passwords.
    void unfinishedBackups()
    {
        const QTemporaryDir folder;
        // Hidden files count too, as an unfinished backup may lie under a hidden name.
        const auto left = [&] { return QDir(folder.path()).entryInfoList(QDir::Files | QDir::Hidden, QDir::Name); };
        Device device;
        // The program dies at the final name, so what is left is the file in which the backup was
        // written until then.
        device.run({"fill\t新\t2", "dieAt\t/a.zip", "backup\t" + folder.filePath("a.zip") + '\t' + everything});
        QCOMPARE(left().size(), 1);
        // The unfinished file is closed to others as well, and not just the finished one.
        QCOMPARE(left()[0].permissions() & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
        QCOMPARE(device.run({"backup\t" + folder.filePath("b.zip") + '\t' + everything}), Trans::tr("backup_back_success"));
        // The next backup into the same folder has cleared away what the killed one left.
        QCOMPARE(left().size(), 1);
        QCOMPARE(left()[0].fileName(), "b.zip");

        // A large font, so that the backup is long enough to be cancelled on its way.
        device.run({"font\t50000000"});
        for (const char* share : {"0", "0.05", "0.5"}) {
            const QString again = "backup\t" + folder.filePath("b.zip") + '\t' + everything + ",font";
            QCOMPARE(device.run({"cancelAt\t" + QString(share), again}), Trans::tr("backup_back_cancelled"));
            QCOMPARE(left().size(), 1);
            // The earlier backup of the same name is still whole: a cancelled one must not have
            // touched it.
            QVERIFY(archiveFileNames(folder.filePath("b.zip")).contains("data/reader.sqlite"));
        }

        // Nobody chose a place, or it is none.
        QCOMPARE(device.run({"backup\t\tdata"}), Trans::tr("backup_back_cancelled"));
        // No file can be created in /proc, so this is a failure, while the empty path above counts
        // as cancelled.
        QVERIFY(device.run({"backup\t/proc/a.zip\tdata"}).contains(Trans::tr("backup_back_failure")));
    }

    // Somebody else's backup.
    void asksForLogins()
    {
        // %1 stands there twice, and arg replaces both, so the cookie and the referer get the same
        // word and show whose header it is.
        const QString backup = zip("logins.zip"), header = "source\thttps://b.cn\t{\"Cookie\":\"%1\",\"Referer\":\"%1\"}";
        // The address stands before the header, so that a rule taken from the stranger shows
        // together with the login it would get.
        const QString headers = "sql\tSELECT search_url || header FROM book_sources WHERE header <> '' ORDER BY book_source_url";
        Device stranger, device, fresh;
        // The command for the books is a raw string, in which \t would not become a tab. A real
        // tab stands behind its "sql" and must not be turned into spaces.
        stranger.run(
            {"fill\t他\t0", header.arg("他"), "sql\tUPDATE book_sources SET search_url = 'https://he.test/' WHERE header <> ''",
                R"(sql	UPDATE books SET book_source = '{"bookSourceUrl":"https://b.cn","header":"{\"Cookie\":\"他\"}"}')",
                "source\thttps://c.cn\t", "account\tdisk\thttps://disk.test", "backup\t" + backup + '\t' + everything});
        // The device has logins of its own for b.cn and c.cn. In the backup b.cn has another one
        // and c.cn none.
        const QStringList own {
            "fill\t我\t0", header.arg("我"), "source\thttps://c.cn\t{\"Cookie\":\"c\"}", "account\tmine\thttps://mine.test"};

        // The answer 0 is a no, and it has to be given before the restore asks. The question must
        // name the sites whose logins the backup would bring.
        QString asked = device.run(own + QStringList {"answer\t0", "restore\t" + backup, "questions"});
        for (const char* name : {"a.cn", "b.cn", "disk.test"})
            QVERIFY2(asked.contains(name), qPrintable(asked));
        // After a no both marks are there: the library comes from the backup, and the device's own
        // login stays.
        QCOMPARE(device.run({"marks"}), "他 我");
        QCOMPARE(device.run({"accounts"}), "1 mine");
        // The stranger's rules don't get the login.
        QCOMPARE(device.run({headers}), R"({"Cookie":"我","Referer":"我"} {"Cookie":"c"})");
        // A device without own sources takes the stranger's rules, but the cookie is cut out of
        // the header. The referer is no login and stays.
        QCOMPARE(fresh.run({"answer\t0", "restore\t" + backup, headers}), R"(https://he.test/{"Referer":"他"})");
        // Nor do the sources that books bring along sign in as the stranger.
        const QString copies = "sql\tSELECT DISTINCT json_extract(book_source, '$.header') FROM books";
        // Copies of a source within the books get the header that the device has for that source,
        // and not the one they came with.
        QCOMPARE(device.run({copies}), R"({"Cookie":"我","Referer":"我"})");
        QCOMPARE(fresh.run({copies}), "{}");

        // With a yes, what isn't in it still stays.
        device.run({"answer\t1", "restore\t" + backup});
        QCOMPARE(device.run({"marks"}), "他");
        // With a yes the stranger's account is added. The device's own isn't in the backup, so it
        // is kept and gets the next number.
        QCOMPARE(device.run({"accounts"}), "1 disk 2 mine");
        // The logins are now the same on both sides, so nothing is asked and the message of
        // success is the whole output.
        asked = device.run({"restore\t" + backup, "questions"});
        QCOMPARE(asked, Trans::tr("backup_restore_success"));
    }

    // In a list that is called like another one.
    void misnamedLists()
    {
        const QString list = m_folder.filePath("list"), backup = zip("misnamed.zip");
        QFile file(list);
        // A proper book source with a cookie, so that its contents alone give no reason to refuse
        // it.
        const Json source {{"bookSourceUrl", "https://b.cn"}, {"bookSourceName", "b"}, {"header", R"({"Cookie":"x"})"}};
        QVERIFY(file.open(QIODevice::WriteOnly) && file.write(toUtf8(Json::array({source}))) > 0);
        file.close();
        writeZip(
            backup, {{list, ".reinstall/book_groups.json"}, {list, ".reinstall/more.json"}, {list, ".reinstall/voice.json"}});
        Device device;
        device.run({"restore\t" + backup + "\treinstall"});
        // The name of a list decides what it is read as. None of the three is that of the sources,
        // so none of them may bring one in.
        QCOMPARE(device.run({"sql\tSELECT book_source_url FROM book_sources"}), "");
    }

    // Into a new installation.
    void reinstall()
    {
        Device device;
        const QString backup = zip("again.zip");
        QFile font(device.root() + "/font/a.ttf");
        QDir().mkpath(device.root() + "/font");
        QVERIFY(font.open(QIODevice::WriteOnly) && font.write("font") == 4);
        font.close();
        const QString mark = "sql\tINSERT INTO bookmarks VALUES (1, 'https://b/2', 'runs', '', 3, 7, '', 'words', 'note')";
        QCOMPARE(device.run({"library", mark, "reinstall\t" + backup}), Trans::tr("backup_back_success"));
        // The backup for a new installation holds lists in JSON and no database file.
        QVERIFY(!archiveFileNames(backup).filter("sqlite").size());
        Device fresh;
        QCOMPARE(fresh.run({"restore\t" + backup + "\treinstall"}), "");
        QVERIFY(QFileInfo::exists(fresh.root() + "/font/a.ttf"));
        // The lists are removed once they have been taken in.
        QVERIFY(!QFileInfo::exists(fresh.root() + "/.reinstall"));
        // Name and chapter are joined without a space: "runs5" is the book "runs" at chapter 5.
        // The queries below join their columns in the same way.
        QCOMPARE(fresh.run({"sql\tSELECT name || dur_chapter_index FROM books ORDER BY 1"}), "done2 gone1 runs5");
        QCOMPARE(fresh.run({"sql\tSELECT book_url || url FROM chapters ORDER BY 1"}),
            "gone.txtg1 gone.txtg2 https://b/1c1 https://b/1c2");
        QCOMPARE(fresh.run({"texts"}), "gone.txt:the only copy");
        QCOMPARE(
            fresh.run({"sql\tSELECT book_url || chapter_index || chapter_pos || content FROM bookmarks"}), "https://b/237note");
        QCOMPARE(fresh.run({"sql\tSELECT id || name || enable FROM txtTocRules"}), "77mine0");

        const QString rules = ".reinstall/txtTocRules.json";
        QVERIFY(archiveFileNames(backup).contains(rules));
        // The same zip is written again, now with an empty table, for which it must hold no list.
        // One left from before would bring the deleted rule back.
        device.run({"sql\tDELETE FROM txtTocRules", "reinstall\t" + backup});
        QVERIFY(!archiveFileNames(backup).contains(rules));
    }

    void reinstallThatFails()
    {
        // SQLite accepts a view on a table that doesn't exist and reports it when the view is
        // read. So the failure comes in the middle of the backup, as intended here.
        Device device;
        device.run({"library"});
        // A table that can't be read is no success.
        QVERIFY(device
                .run({"sql\tDROP TABLE role_rules", "sql\tCREATE VIEW role_rules AS SELECT * FROM lost",
                    "reinstall\t" + zip("none.zip")})
                .contains(Trans::tr("backup_back_failure")));
        QVERIFY(!QFileInfo::exists(zip("none.zip")));

        // Opening for writing makes an empty file, and an empty text isn't valid JSON.
        const QString source = m_folder.filePath("nonsense");
        QVERIFY(QFile(source).open(QIODevice::WriteOnly));
        writeZip(zip("nonsense.zip"), {{source, ".reinstall/books.json"}});
        Device fresh;
        QVERIFY(
            fresh.run({"restore\t" + zip("nonsense.zip") + "\treinstall"}).startsWith(Trans::tr("backup_restore_incomplete")));
        // The list that couldn't be read is kept, but the sign that the import is unfinished goes,
        // so this one isn't taken for an import that was cut off.
        QVERIFY(QFileInfo::exists(fresh.root() + "/.reinstall/books.json"));
        QVERIFY(!QFileInfo::exists(fresh.root() + "/.reinstall/unfinished"));
    }

    // It goes on by itself.
    void killedImport()
    {
        // The first step is among the files that are put in place, the second is at the sign
        // itself. In both cases the sign must still be there after the end of the program.
        for (const char* step : {"com.mirt.reader/book/3.txt", "com.mirt.reader/.reinstall/unfinished"}) {
            Device fresh;
            fresh.run({"dieAt\t" + QString(step), "restore\t" + zip("reinstall.zip") + "\treinstall"});
            QVERIFY(QFileInfo::exists(fresh.root() + "/.reinstall/unfinished"));
            QCOMPARE(fresh.run({"finishImport"}), "finished");
            // Going on must neither lose books nor add any twice: reinstall.zip holds the 50 that
            // fill makes.
            QCOMPARE(fresh.run({"sql\tSELECT count(1) FROM books"}), "50");
            QVERIFY(!QFileInfo::exists(fresh.root() + "/.reinstall"));
        }
    }
};

int main(int argc, char** argv) { return runWithDevices<BackupTest>(argc, argv); }

#include "backup_test.moc"
