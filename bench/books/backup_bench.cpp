// Backups against bsdtar, and net disks against rclone, over the same files. `ratio` is our time by theirs; `held_ms` and
// `worked_ms` tell how long the interface thread was held at most.
#include "books/backup/backup_file.h"
#include "books/backup/library_files.h"
#include "books/backup/net_synchro.h"
#include "own_library.h"
#include "store/chapter_content_dbm.h"
#include "support/web_dav_disk.h"

#include <QProcess>
#include <QRandomGenerator>

using namespace reader;

namespace {

// As dense as novels are.
QString novel(int size)
{
    QString text;
    // The cube favours small numbers: 0.5 becomes 0.125 and picks character 750 of 6,000. Half the
    // text thus comes from the first eighth of the range, which gives a packer something to save.
    while (text.size() < size)
        text += QChar(0x4E00 + int(std::pow(QRandomGenerator::global()->generateDouble(), 3) * 6000));
    return text;
}

void writeFiles(const QString& folder, int count, int size)
{
    // These characters take three bytes each in UTF-8: for 1,000,000 bytes, 333,333 of them make
    // 999,999, and the first number put in front fills the gap.
    QByteArray text = novel(size / 3).toUtf8();
    for (int i = 0; i < count; ++i) {
        QFile file(folder + '/' + QString::number(i) + ".txt");
        // The numbers pile up, so that no two files are alike: file 2 begins with 210.
        text.prepend(QByteArray::number(i));
        if (file.open(QIODevice::WriteOnly))
            file.write(text.first(size));
    }
}

double run(const QString& program, const QStringList& arguments)
{
    QElapsedTimer timer;
    timer.start();
    // A program that can't be started or crashes gives a negative code and ends the run here, too.
    if (QProcess::execute(program, arguments) != 0)
        qFatal("%s failed", qPrintable(program));
    return milliseconds(timer);
}

void report(benchmark::State& state, double own, double theirs, const Pulse& pulse)
{
    // The library wants seconds. A ratio of 0.5 means that we take half their time.
    state.SetIterationTime(own / 1000);
    state.counters["ratio"] = own / theirs;
    state.counters["held_ms"] = pulse.longest();
    state.counters["worked_ms"] = pulse.longestWork();
}

// So many megabytes: 60 % of them cached chapters, and books.
void backup(benchmark::State& state)
{
    openOwnLibrary();
    // For 100 this writes 40 books of 1 MB. The loop below adds 10 times 100 chapters of 20,000
    // characters, 60 KB each.
    writeFiles(Folder::book().directory(), 40, int(state.range(0)) * 10'000);
    const QString chapter = novel(20'000);
    for (int step = 0; step < state.range(0) / 10; ++step) {
        QList<ChapterContent> contents;
        // Each chapter is the same text begun i characters later, with the skipped part at its
        // end.
        for (int i = 0; i < 100; ++i)
            contents.append(
                {.url = QString::number(i), .bookUrl = QString::number(step), .content = chapter.mid(i) + chapter.first(i)});
        await(Dbm::content().upsertAll(contents));
    }
    const QTemporaryDir folder;
    for (auto _ : state) {
        const double theirs = run("bsdtar",
            {"-c", "--format", "zip", "-f", folder.filePath("theirs.zip"), "-C", FsEntities::rootPath(), "content", "book"});
        // Made only now, since run() blocks this thread while the other program works.
        const Pulse pulse;
        QElapsedTimer timer;
        timer.start();
        const auto zip = std::make_shared<UnfinishedBackup>(folder.filePath("own.zip"));
        await(writeBackup(zip, {"content", "book"}, std::make_shared<MyProgress>()));
        zip->finish();
        report(state, milliseconds(timer), theirs, pulse);
    }
    QDir(Folder::book().directory()).removeRecursively();
    emptyLibrary();
}
// Manual time, because the loop also holds the run of bsdtar.
BENCHMARK(backup)->Arg(100)->Arg(1000)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(1);

void fetchFiles(benchmark::State& state)
{
    openOwnLibrary();
    const WebDavDisk disk;
    QDir().mkpath(disk.path("book"));
    writeFiles(disk.path("book"), 500, 1'000'000);
    const QTemporaryDir folder;
    for (auto _ : state) {
        // Both targets are emptied, as rclone skips files that are already there.
        QDir(Folder::book().directory()).removeRecursively();
        QDir(folder.path()).removeRecursively();
        // rclone takes a password in its settings only in this form.
        QProcess obscure;
        obscure.start("rclone", {"obscure", "pass: wörd"});
        obscure.waitForFinished();
        const QString remote
            = ":webdav,url='" + disk.url() + "',user=me,pass='" + obscure.readAll().trimmed() + "':com.mirt.reader";
        // By itself rclone would copy four files at once.
        const double theirs = run("rclone", {"copy", "--transfers", "1", remote, folder.path()});
        const Pulse pulse;
        QElapsedTimer timer;
        timer.start();
        await(NetSynchro::of({.id = 1, .url = disk.url(), .username = "me", .password = "pass: wörd"})->download({"book"}));
        report(state, milliseconds(timer), theirs, pulse);
        // The count includes "." and ".." beside the 500 files.
        if (QDir(Folder::book().directory()).count() != 502)
            state.SkipWithError("files are missing");
    }
    QDir(Folder::book().directory()).removeRecursively();
}
BENCHMARK(fetchFiles)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(1)->Repetitions(2);

}
