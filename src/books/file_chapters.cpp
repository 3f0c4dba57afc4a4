#include "books/file_chapters.h"

#include "base/event_bus.h"
#include "base/executors.h"
#include "base/save_or_tell.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "books/file_copy.h"
#include "books/simple_open_cc.h"
#include "books/toc_load.h"
#include "model/book_parts.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"

namespace reader {

namespace {

// One at a time for each book.
Task<std::shared_ptr<void>> turnOf(QString bookUrl)
{
    static std::map<QString, SerialExecutor> cuts;
    return cuts[bookUrl].turn();
}

// What a file gives in place of the chapters that its book had.
struct Cut {
    // The file to read; null for the book's own.
    std::shared_ptr<const BookFile> file;
    // The book with the new chapters and their texts.
    BookPtr book;
    BookFields before;
    QList<ChapterPtr> former;
    std::shared_ptr<const RecutPlaces> places;
};

Task<> read(std::shared_ptr<Cut> cut)
{
    const BookFormat* format = BookFormat::of(BookOnRead::family(*cut->book));
    if (!format)
        throw Error(QStringLiteral("no file with chapters"));
    if (!cut->file && !QFileInfo::exists(BookProps::file(*cut->book)))
        throw Error(u"the file of the book is gone: "_qs + cut->book->bookUrl);
    co_await format->cut(cut->book, cut->file);
    if (cut->book->chapters.isEmpty())
        throw Error(QStringLiteral("no chapters found"));
    const bool hasPlace = !BookProps::isUntouched(cut->before);
    // The words of a place may have been kept in the other script.
    if (!cut->former.isEmpty() || hasPlace)
        co_await SimpleOpenCC::init();
    const QList<ChapterPtr> chapters = cut->book->chapters;
    cut->places = co_await runOnPool(
        [=, former = cut->former] { return std::make_shared<const RecutPlaces>(former, chapters, hasPlace); });
    qInfo().noquote() << u"更新章节[全部]: %1 -> %2, %3, %4"_qs.arg(cut->former.size())
                             .arg(chapters.size())
                             .arg(chapters.size() - cut->places->formerUrls().size())
                             .arg(cut->book->bookUrl);
}

// Whatever ends the program meanwhile, the next start finishes it.
Task<> store(std::shared_ptr<const Cut> cut, CancelToken load)
{
    const QString url = cut->book->bookUrl;
    QList<ChapterContent> texts;
    for (const ChapterPtr& chapter : cut->book->chapters)
        texts += ChapterContent::of(*chapter);
    load.throwIfCancelled();
    if (cut->before.lastCheckTime > 0)
        co_await Dbm::book().setUncut(url, true);
    load.throwIfCancelled();
    // Old ones would stand in the new chapters.
    if (cut->former.isEmpty())
        co_await BookUtils::keepTexts(texts);
    else
        co_await Dbm::content().upsertAll(texts);
    if (cut->file) {
        co_await runOnPool([path = cut->file->path, url] {
            if (!haveSameContent(path, Folder::book().filePath(url)))
                copyInto(Folder::book(), path, url);
        });
    }
    // Deleted meanwhile, the book would leave chapters behind.
    load.throwIfCancelled();
    co_await Dbm::book().changeChapters(
        cut->book, cut->before, cut->places->formerUrls(), [places = cut->places](PlacesInChapters& all) { places->move(all); });
}

// `waiting`: a copy of the book that has no chapters yet.
Task<> renewInTurn(
    QString bookUrl, std::shared_ptr<const BookFile> file, std::optional<QString> tocUrl, BookPtr waiting = nullptr)
{
    const BookOnRead::Load load(bookUrl);
    const auto cut = std::make_shared<Cut>();
    cut->file = file;
    cut->former = co_await Dbm::chapter().gets(bookUrl);
    cut->book = co_await Dbm::book().get(bookUrl);
    // The book was deleted while it waited for its turn.
    if (!cut->book)
        co_return;
    cut->before = *cut->book;
    cut->book->tocUrl = tocUrl.value_or(cut->book->tocUrl);
    std::exception_ptr failure;
    try {
        co_await read(cut);
    } catch (...) {
        failure = std::current_exception();
    }
    if (failure) {
        // The next start would find the same file, if there is one.
        if (!file && QFileInfo::exists(BookProps::file(cut->before)))
            co_await Dbm::book().setUncut(bookUrl, false);
        std::rethrow_exception(failure);
    }
    const QList<ChapterPtr> chapters = cut->book->chapters;
    BookUtils::noteLatest(*cut->book, cut->before);
    EditionEvent edition {bookUrl, fieldsOf(chapters), cut->places};
    if (cut->former.isEmpty()) {
        // The chapters can be read before they are stored, and on a full disk, too.
        if (waiting && edition.giveTo(waiting)) {
            waiting->chapters = chapters;
            LoadedPart::copyChanges(cut->before, *cut->book, *waiting);
            Event::bus().fire(TocEvent {bookUrl});
        }
        co_await saveOrTell(u"book_saveToc"_qs, store(cut, load.token()));
        for (const ChapterPtr& chapter : chapters)
            chapter->content.reset();
    } else {
        co_await store(cut, load.token());
        // The chapters as they are stored, with their marks.
        edition.chapters = fieldsOf(co_await Dbm::chapter().gets(bookUrl));
        if (waiting)
            edition.giveTo(waiting);
    }
    Event::bus().fire(edition);
    Event::bus().fire(TocEvent {bookUrl});
}

// `areLeft`: by the last run of the program.
Task<> cutWaiting(bool areLeft)
{
    const QStringList waiting = co_await Dbm::book().getUncut();
    // Books without their files keep the chapters that they have.
    const QStringList there = co_await runOnPool([waiting] {
        QStringList there;
        std::ranges::copy_if(waiting, std::back_inserter(there),
            [](const QString& url) { return familyOfFile(url) != BookFamily::unsupported && Folder::book().existsSync(url); });
        return there;
    });
    for (const QString& url : there) {
        try {
            const auto turn = co_await turnOf(url);
            // Whoever has opened it was faster.
            const BookPtr book = co_await Dbm::book().get(url);
            if (!book || book->lastCheckTime > 0)
                continue;
            // The last run of the program may have ended over this book.
            if (areLeft)
                co_await Dbm::book().retryUncut(url);
            co_await renewInTurn(url, nullptr, {});
        } catch (...) {
            qWarning().noquote() << "cutting" << url << "failed:" << currentErrorText();
        }
    }
}

}

bool EditionEvent::giveTo(const BookPtr& book) const
{
    if (!book->chapters.isEmpty() && !places->areFormer(book->chapters))
        return false;
    places->move(*book);
    book->chapters.clear();
    for (const ChapterFields& chapter : chapters)
        book->chapters += std::make_shared<Chapter>(chapter);
    book->totalChapterNum = chapters.size();
    book->txtContent.reset();
    start(BookOnRead::showPureTitles(book), QStringLiteral("converting the titles of a book"));
    return true;
}

Task<> FileChapters::load(BookPtr book)
{
    const auto turn = co_await turnOf(book->bookUrl);
    // Somebody else may have waited for the same ones.
    const BookPtr stored = co_await Dbm::book().get(book->bookUrl);
    const bool isCut = stored && stored->lastCheckTime > 0;
    const QList<ChapterPtr> chapters = isCut ? co_await Dbm::chapter().gets(book->bookUrl) : QList<ChapterPtr>();
    if (chapters.isEmpty())
        co_await renewInTurn(book->bookUrl, nullptr, book->tocUrl, book);
    else if (book->chapters.isEmpty())
        book->chapters = chapters;
}

Task<> FileChapters::renew(QString bookUrl, std::shared_ptr<const BookFile> file, std::optional<QString> tocUrl)
{
    const auto turn = co_await turnOf(bookUrl);
    co_await renewInTurn(bookUrl, file, tocUrl);
}

void FileChapters::cutOthers()
{
    static bool isRunning = false, isWanted = false, areLeft = true;
    isWanted = true;
    if (isRunning)
        return;
    start(
        []() -> Task<> {
            isRunning = true;
            const auto end = qScopeGuard([] { isRunning = false; });
            while (std::exchange(isWanted, false))
                co_await cutWaiting(std::exchange(areLeft, false));
        }(),
        QStringLiteral("cutting the imported books"));
}

}
