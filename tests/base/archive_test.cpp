/*
 * Tests unpacking, listing and writing of archives on real files, in a temporary folder that init
 * makes anew for each row of each test. makeArchive builds the input with libarchive directly, not
 * with the code under test, so it can hold links and paths that lead outside. Cut, damaged and
 * unmarked archives come from changing the bytes of a finished one. Small helpers then turn the
 * outcome into values to compare: a file's content, the list of files, the message of a thrown
 * Error.
 */
#include "base/archive.h"
#include "base/charset.h"

#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>

#include <archive.h>
#include <archive_entry.h>

#include <csignal>
#include <filesystem>

#include <sys/resource.h>

using namespace reader;

namespace {

// A name that ends with a slash makes a folder, and a set link makes a symbolic link whatever the
// name. The name and link are bare pointers, so their text must live until makeArchive returns.
struct Entry {
    const char* name;
    QByteArray content;
    const char* link = nullptr;
};

// The ending chooses format and compression: a.tar.gz and a.tgz both end with gz and give a tar
// through gzip. Zip is recognised in capitals too. The options are passed to libarchive as they
// are.
void makeArchive(const QString& path, const QList<Entry>& entries, const char* options = "")
{
    auto* archive = archive_write_new();
    if (path.endsWith(u"zip", Qt::CaseInsensitive))
        archive_write_set_format_zip(archive);
    else
        archive_write_set_format_pax_restricted(archive);
    if (path.endsWith(u"gz"))
        archive_write_add_filter_gzip(archive);
    if (path.endsWith(u"bz2"))
        archive_write_add_filter_bzip2(archive);
    if (path.endsWith(u"xz"))
        archive_write_add_filter_xz(archive);
    archive_write_set_options(archive, options);
    // Format, compression and options have to be settled before the archive is opened.
    archive_write_open_filename(archive, qPrintable(path));
    for (const auto& [name, content, link] : entries) {
        auto* entry = archive_entry_new();
        archive_entry_set_pathname_utf8(entry, name);
        // Even plain files are marked executable, which lets unpacksEachFormat see that extraction
        // drops the mark.
        archive_entry_set_perm(entry, 0755);
        // The size stands in the header, ahead of the content, so it must be set before the header
        // is written.
        archive_entry_set_size(entry, content.size());
        archive_entry_set_filetype(entry, link ? AE_IFLNK : QByteArray(name).endsWith('/') ? AE_IFDIR : AE_IFREG);
        if (link)
            archive_entry_set_symlink_utf8(entry, link);
        archive_write_header(archive, entry);
        archive_write_data(archive, content.constData(), size_t(content.size()));
        archive_entry_free(entry);
    }
    // Freeing also closes the archive, which writes out its end; the file is complete only after
    // this.
    archive_write_free(archive);
}

// A missing file gives "none", so it can be told from an empty one.
QByteArray read(const QString& path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray("none");
}

void write(const QString& path, const QByteArray& content)
{
    QFile file(path);
    // A failure marks the test as failed but leaves only this function; the caller runs on.
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write(content);
}

// An empty text means that nothing was thrown. Exceptions of other types pass through to the test
// framework.
QString errorOf(const std::function<void()>& action)
{
    try {
        action();
    } catch (const Error& error) {
        return error.message();
    }
    return {};
}

// Every file beneath the folder, so that tests see what lies where it should not.
QStringList filesIn(const QString& folder)
{
    QStringList files;
    // QDir::System is what makes links with a missing target show up. The iterator doesn't enter
    // linked folders.
    for (QDirIterator it(
             folder, QDir::AllEntries | QDir::System | QDir::Hidden | QDir::NoDotAndDotDot, QDirIterator::Subdirectories);
        it.hasNext();) {
        it.next();
        // isDir follows links, so a link to a folder needs the second check to be listed.
        if (!it.fileInfo().isDir() || it.fileInfo().isSymLink())
            files += QDir(folder).relativeFilePath(it.filePath());
    }
    // The order of a folder's entries depends on the file system.
    files.sort();
    return files;
}

}

class ArchiveTest : public QObject {
    Q_OBJECT

    std::unique_ptr<QTemporaryDir> m_folder;
    QString at(const QString& name) const { return m_folder->filePath(name); }

private slots:
    void init() { m_folder = std::make_unique<QTemporaryDir>(); }

    void unpacksEachFormat_data()
    {
        QTest::addColumn<QString>("ending");
        for (const auto* ending : {"zip", "ZIP", "tar", "tar.gz", "tgz", "tar.bz2", "tar.xz"})
            QTest::newRow(ending) << ending;
    }
    void unpacksEachFormat()
    {
        QFETCH(QString, ending);
        const auto path = at("a." + ending);
        // The folder 书 has no entry of its own and must be made for its file. The text for
        // folder/a.txt is shorter than the old one there, so leftovers of the old text would show.
        makeArchive(path, {{"folder/", {}}, {"folder/a.txt", "new"}, {"书/b.txt", QByteArray(300'000, 'b')}, {"empty", {}}});
        QDir().mkpath(at("out/folder"));
        write(at("out/folder/a.txt"), "a longer old text");
        write(at("out/kept"), "kept");
        bool done = false;
        // Takes everything as parameters, which are copied into the coroutine's frame; captures
        // would stay in the lambda object instead.
        const auto run = [](QString path, QString out, bool* done) -> Task<> {
            co_await myExtractFileToDisk(path, out);
            *done = true;
        };
        start(run(path, at("out"), &done), "test");
        QTRY_VERIFY(done);
        QCOMPARE(filesIn(at("out")), (QStringList {"empty", "folder/a.txt", "kept", QString::fromUtf8("书/b.txt")}));
        QCOMPARE(read(at("out/folder/a.txt")), "new");
        QCOMPARE(read(at("out/书/b.txt")).size(), 300'000);
        QVERIFY(!QFileInfo(at("out/folder/a.txt")).isExecutable());
    }

    void staysInsideItsFolder()
    {
        QDir().mkpath(at("out/a/b"));
        QDir().mkpath(at("elsewhere"));
        // This link leads outside but was there before the archive came. Files may go through it,
        // so linked/5 is expected in elsewhere, whereas the archive's own link linked/up must not
        // be made there.
        std::filesystem::create_directory_symlink(at("elsewhere").toStdString(), at("out/linked").toStdString());
        makeArchive(at("x.tar"),
            {{"../evil", "1"}, {"/tmp/reader-evil", "2"}, {"a/../../evil", "3"}, {"good", "4"}, {"linked/5", "5"},
                {"a/up", {}, "../.."}, {"a/absolute", {}, "/etc"}, {"a/sibling", {}, "../good"}, {"linked/up", {}, ".."},
                // Each of these looks harmless by its text.
                {"short", {}, "a/b"}, {"short/out", {}, "../../.."}, {"later", {}, "a/b/top/../../evil"},
                {"a/b/top", {}, "../../a"}, {"a/evil/", {}}, {"later/x", "6"}, {"short/out/evil", "7"}});
        extractArchive(at("x.tar"), at("out"));
        // This path lies outside the temporary folder, so the search below wouldn't find it.
        QVERIFY(!QFile::exists("/tmp/reader-evil"));
        // Searches the whole temporary folder, so a file beside out would show. From out/a/b the
        // target of short/out climbs three levels, past out; evil must land in a plain folder
        // named out instead. With top leading to out/a, the path a/b/top/../../evil would end
        // beside out, though by its text it means a/evil, where x is expected.
        QCOMPARE(filesIn(at("")).filter("evil"), QStringList({"out/a/b/out/evil", "out/a/evil/x"}));
        QCOMPARE(read(at("elsewhere/5")), "5");
        // From out/a the link ../good leads to out/good, which stays inside, so it works.
        QCOMPARE(read(at("out/a/sibling")), "4");
        QVERIFY(!QFileInfo(at("out/a/up")).isSymLink() && !QFileInfo(at("out/a/absolute")).isSymLink());
        QVERIFY(!QFileInfo(at("elsewhere/up")).isSymLink());
    }

    // One file that can't be written fails the call, after the others.
    void reportsUnwrittenFiles()
    {
        // The entry that fails stands in the middle, so b shows that the work went on after it.
        makeArchive(at("x.zip"), {{"a", "1"}, {"taken", "2"}, {"b", "3"}});
        // A folder with something in it can't give way to a file of the same name.
        QDir().mkpath(at("out/taken/folder"));
        QVERIFY(errorOf([&] { extractArchive(at("x.zip"), at("out")); }).contains("taken"));
        QCOMPARE(filesIn(at("out")), (QStringList {"a", "b"}));
    }

    void refusesBadArchives_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("error");
        // No x.rar is ever written, so the ending alone has to be refused. The expected text is a
        // part of the message, not the whole.
        QTest::newRow("unknown") << "x.rar" << "Must end tar.gz, tgz, tar.bz2, tbz, tar.xz, txz, tar or zip.";
        QTest::newRow("missing") << "missing.zip" << "missing.zip";
        QTest::newRow("no archive") << "text.zip" << "text.zip";
        QTest::newRow("cut off") << "cut.zip" << "cut.zip";
        QTest::newRow("cut off, tar") << "cut.tar.gz" << "cut.tar.gz";
        // Here the message has to name the damaged entry; the rows above expect the name of the
        // archive.
        QTest::newRow("damaged") << "damaged.zip" << "kept";
        QTest::newRow("bomb") << "bomb.zip" << "far more than its size";
        QTest::newRow("bomb, tar") << "bomb.tar.xz" << "far more than its size";
    }
    void refusesBadArchives()
    {
        QFETCH(QString, name);
        QFETCH(QString, error);
        QByteArray noise(200'000, 0);
        // Random bytes hardly shrink, so sizes in the archive stay close to those of the content.
        // The fixed seed gives the same bytes in each run.
        QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(noise.data()), noise.size() / 4);
        write(at("text.zip"), "no archive");
        for (const QString kind : {"zip", "tar.gz"}) {
            makeArchive(at("whole." + kind), {{"kept", noise}, {"last", noise}});
            // Each whole archive holds about 400'000 bytes, so the cut at 150'000 falls inside the
            // first entry.
            write(at("cut." + kind), read(at("whole." + kind)).left(150'000));
        }
        auto damaged = read(at("whole.zip"));
        // Byte 1000 lies past the first header, within the content of kept; the zip's structure
        // stays intact.
        damaged[1000] = char(~damaged[1000]);
        write(at("damaged.zip"), damaged);
        // Ten million zeros shrink to a tiny archive.
        if (name.startsWith(u"bomb"))
            makeArchive(at(name), {{"kept", QByteArray(10'000'000, 0)}});

        QDir().mkpath(at("out"));
        write(at("out/kept"), "old");
        const auto message = errorOf([&] { extractArchive(at(name), at("out")); });
        QVERIFY2(message.contains(error), qPrintable(message));
        // The old file must survive in each row, so new content may replace it only once it has
        // proved whole. Damage to one entry still lets last come out.
        QCOMPARE(read(at("out/kept")), "old");
        QCOMPARE(filesIn(at("out")), name == "damaged.zip" ? QStringList({"kept", "last"}) : QStringList("kept"));
    }

    // A few characters fit several charsets: the other names decide, except those that say that they are UTF-8.
    void judgesNamesTogether_data()
    {
        QTest::addColumn<QStringList>("names");
        QTest::newRow("gbk") << QStringList {u"雪.txt"_qs};
        QTest::newRow("gb18030") << QStringList {u"一.txt"_qs, u"第二章 中国.txt"_qs};
        QTest::newRow("big5") << QStringList {u"一.txt"_qs, u"紅樓夢.txt"_qs, u"水滸傳.txt"_qs};
        QTest::newRow("shift_jis") << QStringList {u"銀河鉄道の夜.txt"_qs, u"吾輩は猫である.txt"_qs, u"走れメロス.txt"_qs};
        QTest::newRow("utf-8") << QStringList {u"一.txt"_qs, u"café.txt"_qs};
    }
    void judgesNamesTogether()
    {
        QFETCH(QStringList, names);
        QByteArrayList stored;
        QList<Entry> entries {{"é.txt", "marked"}};
        // The row's name is also the name of the charset, so renaming a row changes what it tests.
        for (const QString& name : names)
            stored += charset::encode(name, QTest::currentDataTag());
        // Written without a mark, as they are in ASCII, and exchanged afterwards.
        QByteArrayList places;
        for (const QByteArray& name : stored)
            places += QByteArray(name.size(), char('a' + places.size()));
        // The entries point into places, which must stay unchanged until the archive is written.
        for (const QByteArray& place : places)
            entries += Entry {place.constData(), "unmarked"};
        makeArchive(at("x.zip"), entries);
        QByteArray zip = read(at("x.zip"));
        // A zip holds each name twice, beside the content and in the directory at its end; replace
        // changes both.
        for (qsizetype i = 0; i < places.size(); ++i)
            zip.replace(places[i], stored[i]);
        write(at("x.zip"), zip);

        QCOMPARE(archiveFileNames(at("x.zip")), QStringList {u"é.txt"_qs} + names);
        extractArchive(at("x.zip"), at("out"));
        QCOMPARE(read(at("out/" + names.last())), "unmarked");
    }

    void readsNamesWithoutCharset()
    {
        const QStringList names = {QString::fromUtf8("第一章.txt"), QString::fromUtf8("书/内容.txt")};
        for (const QByteArray separator : {"/", "\\"}) {
            makeArchive(at("x.zip"), {{"第一章.txt", "1"}, {"书" + separator, {}}, {"书" + separator + "内容.txt", "2"}},
                "hdrcharset=GBK");
            // Makes sure that the names were really stored in GBK, where 第 is B5 DA; otherwise the
            // rest would prove nothing.
            QVERIFY(read(at("x.zip")).contains("\xB5\xDA"));
            QCOMPARE(archiveFileNames(at("x.zip")), names);
            // Without this, the second round could read the file of the first.
            QDir(at("out")).removeRecursively();
            extractArchive(at("x.zip"), at("out"));
            QCOMPARE(read(at("out/" + names[1])), "2");
        }
    }

    void writesZips()
    {
        write(at("source"), QByteArray("text ").repeated(100'000));
        write(at("empty"), {});
        write(at("x.zip"), "old");
        const QList<ZipFile> files = {{at("source"), QString::fromUtf8("书/一.txt")}, {at("empty"), "empty"}};
        // The missing file comes last, after others have been read, and the old x.zip must still
        // be untouched.
        QVERIFY(errorOf([&] { writeZip(at("x.zip"), files + QList<ZipFile> {{at("missing"), "m"}}); }).contains("missing"));
        QCOMPARE(read(at("x.zip")), "old");
        QList<double> done;
        writeZip(at("x.zip"), files, [&](double share) { done += share; });
        // Progress has to come in several steps that never fall back, start low and end at exactly
        // 1.
        QVERIFY(done.size() > 3 && std::ranges::is_sorted(done) && done.first() < 0.2 && done.last() == 1);
        QCOMPARE(archiveFileNames(at("x.zip")), (QStringList {QString::fromUtf8("书/一.txt"), "empty"}));
        extractArchive(at("x.zip"), at("out"));
        QCOMPARE(read(at("out/书/一.txt")), read(at("source")));

        // As on a full disk. Not the file that goes in is to blame.
        QByteArray noise(500'000, 0);
        QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(noise.data()), noise.size() / 4);
        write(at("noise"), noise);
        // Writing past the limit sends this signal, which ends the program by default. Ignored, it
        // lets the write fail with an error instead.
        std::signal(SIGXFSZ, SIG_IGN);
        rlimit usual {};
        getrlimit(RLIMIT_FSIZE, &usual);
        // Only the soft limit is lowered, as a process without special rights couldn't raise the
        // hard one again.
        const rlimit small {100'000, usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
        const QString error = errorOf([&] { writeZip(at("x.zip"), {{at("noise"), "n"}}); });
        // Restored before the comparison: a failed QCOMPARE leaves the function, and later tests
        // would run under the small limit.
        setrlimit(RLIMIT_FSIZE, &usual);
        QCOMPARE(error, at("x.zip") + ": File too large");

        // No files at all must still give an archive that can be listed and unpacked.
        writeZip(at("none.zip"), {});
        QCOMPARE(archiveFileNames(at("none.zip")), QStringList());
        extractArchive(at("none.zip"), at("none"));
    }
};

QTEST_GUILESS_MAIN(ArchiveTest)
#include "archive_test.moc"
