/*
 * Turns books into text files, alone or many in one zip, and shares lists of books as JSON. Both
 * text exports go through textOf, which prefers texts in memory, then stored ones, and asks for
 * the others unless the stored ones are all there is. A single book is written to the temp folder
 * and shared from there. Many are written one by one into a temporary folder, then zipped to the
 * place picked beforehand, as one job with progress and cancel.
 */
#include "books/book_on_read.h"

#include "base/archive.h"
#include "base/freed_memory.h"
#include "base/regex.h"
#include "base/save_file.h"
#include "base/screen.h"
#include "books/book_utils.h"
#include "books/cache_book_service.h"
#include "books/file_care.h"
#include "books/import/shared_list.h"
#include "books/long_job.h"
#include "books/stored_book_props.h"
#include "model/book_props.h"
#include "settings/date_time_ext.h"
#include "settings/folder.h"
#include "settings/trans.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"

#include <QTemporaryDir>

namespace reader {

using namespace std::chrono_literals;

namespace {

QString tr(const char* key) { return Trans::tr(QString::fromLatin1(key)); }

void tellSuccess(const QString& what) { Screen::shared().toast(Trans::joined({what, tr("common_success")}), ToastKind::success); }
void tellFailure(const QString& what) { Screen::shared().toast(Trans::joined({what, tr("common_failure")}), ToastKind::error); }

// The names of books come from anywhere. File systems take 255 bytes, and Windows and USB sticks no such signs.
QString fileNameOf(const BookFields& book)
{
    static const Regex unsafe(u"[/\\\\:*?\"<>|\\x00-\\x1f\\x7f]"_qs);
    // 80 UTF-16 units take at most 240 bytes in UTF-8, which leaves room for the extension and a
    // number such as " (2)".
    return unsafe.replace(book.name, u"_"_qs).left(80);
}

QString serial() { return DateTimeExt::toSerialString(QDateTime::currentDateTime()); }

// Whether the user wants the book without the texts that were never loaded.
Task<bool> confirmMissing(BookPtr book, qint64 count)
{
    // The values are the places of the answers in the list below, so both must keep the same
    // order.
    enum Answer { cancel, cache, goOn };
    const Question question {.title = tr("common_prompt"),
        .text = Trans::tr(QStringLiteral("common_exportUncached"), {{"m", QString::number(count)}}),
        .answers
        = {{tr("common_cancel"), Question::Tone::quiet}, {tr("book_cache")}, {tr("common_continue"), Question::Tone::danger}}};
    const auto answer = co_await Screen::shared().ask(question);
    if (answer == cache)
        co_await CacheBookService::shared().resume(book->bookUrl);
    co_return answer == goOn;
}

Task<QList<ChapterPtr>> chaptersOf(BookPtr book)
{
    // Loaded once and then kept in the book. The caller gets its own list, but the chapters in it
    // are the same objects.
    if (book->chapters.isEmpty())
        book->chapters = co_await Dbm::chapter().gets(book->bookUrl);
    co_return QList<ChapterPtr>(book->chapters);
}

// Whether the stored texts are all that there is. Else a book can be read out of its file.
bool isOnlyStored(const BookFields& book) { return BookOnRead::isWeb(book) || BookProps::isLastCopy(book.bookUrl); }

// Every chapter's title and text; none when not a single chapter has one.
Task<QByteArrayList> textOf(BookPtr book)
{
    const bool onlyDb = isOnlyStored(*book);
    const QList<ChapterPtr> chapters = co_await chaptersOf(book);
    // Also of those without a text. It forgets what former rules have made of the stored ones.
    co_await BookOnRead::pureChapterTitles(book);
    const QHash<QString, ChapterContent> stored = co_await Dbm::content().gets(book->bookUrl);
    QByteArrayList parts;
    bool hasText = false;
    for (qsizetype i = 0; i < chapters.size(); ++i) {
        // A copy, so that the book doesn't hold all its texts from now on.
        const auto chapter = std::make_shared<Chapter>(ChapterFields(*chapters[i]));
        chapter->content = chapters[i]->content;
        chapter->pureTitle = chapters[i]->pureTitle;
        chapter->pureContent = chapters[i]->pureContent;
        const auto text = stored.constFind(chapter->url);
        // The stored text is taken only when the chapter shows nothing yet, and never when it is a
        // mere placeholder.
        if (text != stored.cend() && chapter->showContent().isEmpty() && !BookUtils::isPlaceholder(text->content)) {
            chapter->title = text->title;
            chapter->content = text->content;
            chapter->pureTitle = text->pureTitle;
            chapter->pureContent = text->pureContent;
            // Nothing has to be stored about the chapter.
            chapter->isGain = 1;
        }
        // With onlyDb a chapter without a text is skipped here and goes into the file with its
        // title alone. Otherwise each chapter is asked for, also one that already has a text.
        if (!onlyDb || !chapter->showContent().isEmpty())
            co_await BookOnRead::api_getChapterContent(book, chapter, onlyDb);
        const QString content = chapter->showContent();
        // Titles don't count: if one of three chapters has a text, all three are written, but with
        // no text at all the result is an empty list, which writeBooks takes for an empty book.
        hasText |= !content.isEmpty();
        parts += (chapter->showTitle() + u"\n\n"_qs + content + u"\n\n"_qs).toUtf8();
        if (i % 20 == 0)
            co_await roundRobin();
    }
    co_return hasText ? parts : QByteArrayList();
}

Task<> write(QByteArrayList parts, QString path)
{
    co_await runOnPool([=] { saveFile(path, parts.join()); });
}

// What became of many books.
struct Exported {
    // The books' names in the zip, without their extension.
    QStringList names;
    QStringList empty;
    QStringList failed;
};

// Writes the books into the folder first, one file each.
Task<Exported> writeBooks(QList<BookPtr> books, QString folder, QString zip, CancelToken cancel)
{
    // Of the whole work, the zip takes about as long as that.
    constexpr double shareOfZip = 0.2;
    Exported result;
    QSet<QString> names;
    QList<ZipFile> files;
    for (qsizetype i = 0; i < books.size(); ++i) {
        // Stands outside the try: inside, a cancel would count as this book's failure and the loop
        // would go on.
        cancel.throwIfCancelled();
        // On a copy: the chapters of a whole shelf would fill the memory.
        const auto book = std::make_shared<Book>(BookFields(*books[i]));
        const QString plain = fileNameOf(*book);
        QString name = plain;
        // Three books named A become A, A (2) and A (3). A name is taken only once its text is
        // written, so an empty or failed book doesn't use up a number.
        for (int number = 2; names.contains(name); ++number)
            name = plain + u" (%1)"_qs.arg(number);
        try {
            const QByteArrayList text = BookProps::hasText(*book) ? co_await textOf(book) : QByteArrayList();
            if (text.isEmpty()) {
                result.empty += book->name;
            } else {
                // The place in the list names the temporary file, so equal titles can't collide
                // there. The readable name is used only inside the zip.
                const QString path = folder + '/' + QString::number(i);
                co_await write(text, path);
                names.insert(name);
                result.names += name;
                files.append({path, name + u".txt"_qs});
            }
        } catch (const DiskFullError&) {
            // A full disk would stop the next books too, so it ends the whole export. Other errors
            // cost only their own book.
            throw;
        } catch (...) {
            qWarning().noquote() << "exporting" << book->name + ':' << currentErrorText();
            result.failed += book->name;
        }
        // The books fill the first 0.8: after the second of four it stands at 0.8 * 2 / 4 = 0.4.
        // The zip goes on from there, and half of it gives 1 - 0.2 * 0.5 = 0.9.
        BookOnRead::exportJob().setProgress((1 - shareOfZip) * double(i + 1) / double(books.size()));
    }
    if (files.isEmpty())
        co_return result;
    co_await runOnPool([=] {
        writeZip(zip, files, [=](double share) {
            cancel.throwIfCancelled();
            post([=] { BookOnRead::exportJob().setProgress(1 - shareOfZip * (1 - share)); });
        });
    });
    co_return result;
}

}

Task<> BookOnRead::export_(BookPtr book)
{
    const QList<ChapterPtr> chapters = co_await chaptersOf(book);
    if (chapters.isEmpty() || !BookProps::hasText(*book)) {
        Screen::shared().toast(tr("common_exportEmpty"));
        co_return;
    }
    const auto missing = std::ranges::count_if(chapters, [](const ChapterPtr& chapter) { return chapter->isGain < 1; });
    if (isOnlyStored(*book) && missing > 0) {
        if (!co_await confirmMissing(book, missing))
            co_return;
        // Even after consent: with no stored text at all, the file would hold nothing but titles.
        if ((co_await Dbm::content().counts({book->bookUrl})).isEmpty()) {
            Screen::shared().toast(tr("common_exportEmpty"));
            co_return;
        }
    }

    auto busy = Screen::shared().busy();
    const QString what = Trans::joined({tr("common_export"), tr("book_title")});
    const QString path = Folder::temp().filePath(fileNameOf(*book) + u".txt"_qs);
    const bool isWritten = co_await saveTo(book, path);
    busy.reset();
    if (!isWritten)
        tellFailure(what);
    else if (co_await shareFile(path))
        tellSuccess(what);
}

Task<bool> BookOnRead::saveTo(BookPtr book, QString path)
{
    // An error ends here as false and a line in the log, so export_ needs no try of its own.
    try {
        co_await write(co_await textOf(book), path);
        co_return true;
    } catch (...) {
        qWarning().noquote() << "writing" << book->name + ':' << currentErrorText();
        co_return false;
    }
}

LongJob& BookOnRead::exportJob()
{
    // Outlives the program's end, when timers can't be stopped any more.
    static auto& job = *new LongJob;
    return job;
}

Task<> BookOnRead::shareList(QList<BookPtr> books)
{
    if (books.isEmpty()) {
        Screen::shared().toast(tr("shelf_exportTips"));
        co_return;
    }
    auto busy = Screen::shared().busy();
    const QString path = Folder::temp().filePath(tr("import_type_bookList") + '-' + serial() + u".json"_qs);
    try {
        QList<BookFields> rows;
        for (const BookPtr& book : books) {
            co_await BookProps::getBookSource(book);
            // Copies of the fields, so that the pool doesn't read books that may change meanwhile.
            rows.append(*book);
            co_await roundRobin();
        }
        const auto list = std::make_shared<Json>(Json::array());
        co_await runOnPool([rows, list] {
            for (const BookFields& row : rows)
                list->push_back(Json {{"book", row.toShareJson()}});
        });
        // The question comes without the busy state, which starts anew for the writing.
        // askAboutSecrets gets the very list that is written, so whatever it changes there goes
        // into the file.
        busy.reset();
        // The books' sources come along.
        if (!co_await askAboutSecrets(list))
            co_return;
        busy = Screen::shared().busy();
        co_await runOnPool([list, path] { saveFile(path, toUtf8(Json {{"bookList", std::exchange(*list, {})}})); });
    } catch (...) {
        qWarning().noquote() << "sharing books:" << currentErrorText();
        tellFailure(tr("shelf_export"));
        co_return;
    }
    busy.reset();
    if (co_await shareFile(path))
        tellSuccess(tr("shelf_export"));
}

Task<QStringList> BookOnRead::exports(QList<BookPtr> books)
{
    LongJob& job = exportJob();
    if (job.isRunning()) {
        Screen::shared().toast(job.text());
        co_return {};
    }
    const Question question {.title = tr("common_prompt"),
        .text = tr("shelf_exportWarning"),
        .answers = {{tr("common_cancel")}, {tr("common_continue"), Question::Tone::danger}}};
    if (co_await Screen::shared().ask(question) != 1)
        co_return {};
    // Before the work: who waits for it may be reading when it ends.
    const QString zip = co_await Screen::shared().pickTarget(tr("common_saveFile"), u"books-"_qs + serial() + u".zip"_qs);
    // Another export may have begun while the question and the file dialog were open, so the job
    // is asked once more right before begin().
    if (zip.isEmpty() || job.isRunning())
        co_return {};

    const CancelToken cancel = job.begin(tr("shelf_exportFile"));
    const auto folder = std::make_shared<QTemporaryDir>(Folder::temp().filePath(QStringLiteral("export-XXXXXX")));
    Exported exported;
    std::exception_ptr failure;
    try {
        exported = co_await writeBooks(books, folder->path(), zip, cancel);
    } catch (...) {
        // Kept for later, because co_await isn't allowed in a catch block and the folder has to be
        // removed in either case.
        failure = std::current_exception();
    }
    co_await runOnPool([folder] { folder->remove(); });
    giveBackFreedMemory();
    if (failure) {
        job.end();
        // A cancel also arrives here as a failure, but is no error to report.
        if (!cancel.isCancelled())
            Screen::shared().tellFailure(QStringLiteral("shelf_exportFile"), failure);
        co_return {};
    }
    const auto count = [](const char* key, const QStringList& names) {
        return names.isEmpty() ? QStringList()
                               : QStringList(Trans::tr(QString::fromLatin1(key), {{"m", QString::number(names.size())}}));
    };
    const QStringList left = count("shelf_exportEmpty", exported.empty) + count("shelf_exportFailed", exported.failed);
    // The job ends with the counts as its text and the names behind them, failed ones first. When
    // every book was written, both are empty.
    job.end(left.join(u' '), exported.failed + exported.empty);
    if (!exported.names.isEmpty())
        tellSuccess(Trans::joined({tr("shelf_exportFile"), '"' + someOf(exported.names) + '"'}));
    co_return QStringList(exported.names);
}

}
