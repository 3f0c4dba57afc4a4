/*
 * Turns the wishes of screens about books into changes of the library. Where consent is needed, a
 * function first asks through Screen and gives up on a refusal; then it hands the change to the
 * stores behind Dbm and may report back with a toast. After a table of contents is loaded,
 * updateDbChapters() stores the list and updateBookInfo() the book's own fields. setup() hangs
 * this code into BookDbm, and has to come before CacheBookService is made, which wraps one of the
 * same hooks.
 */
#include "books/book_utils.h"

#include "base/executors.h"
#include "base/file_ext.h"
#include "base/save_file.h"
#include "base/screen.h"
#include "books/book_on_read.h"
#include "books/cache_book_service.h"
#include "books/refused_text.h"
#include "model/book_names.h"
#include "model/book_props.h"
#include "settings/folder.h"
#include "settings/prefs_other.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"

namespace reader {

using namespace std::chrono_literals;

namespace {

// A cover that can't be loaded yet may come in the first hour.
constexpr qint64 kCoverPatience = 3'600'000;

Task<> deleteFile(BookPtr book)
{
    // Only a local book has a file of its own here; for others the path stays empty and nothing is
    // deleted.
    const QString path = isLocal(BookOnRead::family(*book)) ? BookProps::file(*book) : QString();
    // The book may have been imported again meanwhile.
    if (!path.isEmpty() && !co_await Dbm::book().get(book->bookUrl))
        co_await FileExt::deleteWithoutException(path);
}

// Covers the window while many books go: what one could press meanwhile may concern them.
BookDbm::Report showRemoval(qsizetype count, const char* action)
{
    constexpr qsizetype few = 10;
    // Up to ten books go without a cover: the empty report shows nothing.
    if (count <= few)
        return {};
    const auto textOf = [action](double share) { return Trans::tr(action) + u" %1%"_qs.arg(int(share * 100)); };
    return
        [busy = Screen::shared().busy(textOf(0)), textOf](double share) { Screen::shared().showProgress(textOf(share), share); };
}

Task<> writeReadRecord()
{
    Json positions = co_await Dbm::book().getKeyValues(
        {"book_url", "dur_chapter_title", "dur_chapter_index", "dur_chapter_pos", "dur_chapter_time"});
    // The folder is asked for here, before the work moves to the pool; only building and writing
    // the JSON happens there.
    co_await runOnPool([positions = std::move(positions), path = Folder::doc().filePath(QStringLiteral("read_record.json"))] {
        const Json record {{"list", positions}, {"update_time", QDateTime::currentMSecsSinceEpoch()}};
        saveFile(path, toUtf8(record));
    });
}

}

void BookUtils::setup()
{
    // A plain assignment: if it came later, it would wipe out the hook that CacheBookService puts
    // around this one.
    BookDbm::endLoads = BookOnRead::endLoads;
    BookDbm::deleteLocalFile = deleteFile;
}

Task<BookPtr> BookUtils::ownBook(BookPtr book)
{
    const BookPtr stored = co_await Dbm::book().get(book->bookUrl);
    co_return stored ? stored : book;
}

Task<> BookUtils::shift(BookPtr book, bool add, bool fire)
{
    if (add)
        co_await Dbm::book().add(book, fire, co_await prefShiftGroup());
    else
        co_await Dbm::book().removeShelf(book);
}

Task<> BookUtils::shifts(QList<BookPtr> books, bool add)
{
    if (books.isEmpty())
        co_return;
    if (add)
        co_await Dbm::book().addAll(books, co_await prefShiftGroup());
    else
        co_await Dbm::book().removeShelves(books, showRemoval(books.size(), "shelf_shiftOut"));
}

Task<> BookUtils::shiftOut(QList<BookPtr> books, std::function<void()> agreed)
{
    const QString question = Trans::tr("shelf_shiftOutTips", {{"m", QString::number(books.size())}});
    if (books.size() != 1 && !co_await Screen::shared().confirm(Trans::tr("shelf_shiftOut"), question))
        co_return;
    // Comes after the user's consent and before the first book goes; a refusal skips it.
    if (agreed)
        agreed();
    co_await shifts(books, false);
}

Task<BookGroupPtr> BookUtils::prefShiftGroup()
{
    if (!PrefsOther::addToGroup().value_or(false))
        co_return {};
    const BookGroupPtr group = co_await Dbm::group().getById(PrefsOther::shelfGroup());
    // The preferred group may not be found. Ids of 0 or less don't name a target; moveBooksTo()
    // draws the same line.
    co_return group && group->groupId > 0 ? BookGroupPtr(group) : nullptr;
}

void BookUtils::divideBooksToGroups(const QList<BookPtr>& books, const QList<BookGroupPtr>& groups)
{
    // Read books leave their own group only when there is a group for them and the user wants them
    // hidden elsewhere.
    const bool readApart = PrefsSystem::hasReadGroup() && PrefsSystem::hideReadInNormalGroup();
    // Needs a pass of its own: a hidden group further down the list already matters to the groups
    // before it.
    QSet<qint64> hidden;
    for (const BookGroupPtr& group : groups) {
        if (!group->show)
            hidden.insert(group->groupId);
    }
    for (const BookGroupPtr& group : groups) {
        QList<BookPtr> members;
        std::ranges::copy_if(books, std::back_inserter(members), [&](const BookPtr& book) {
            if (!book->shelf)
                return false;
            if (group->groupId == PresetGroup::all)
                return !hidden.contains(book->group);
            if (group->groupId == PresetGroup::finished)
                return !hidden.contains(book->group) && book->isRead();
            // With `readApart`, a read book of group 5 shows under finished instead of 5. If 5 is
            // hidden, it stays in 5 and is missing from both preset groups.
            return book->group == group->groupId && !(group->show && readApart && book->isRead());
        });
        group->setBooks(members);
    }
}

Task<> BookUtils::moveBookToGroup(BookPtr book) { co_await moveBooksToGroup({book}); }

Task<bool> BookUtils::moveBooksToGroup(QList<BookPtr> books)
{
    const BookGroupPtr group = chooseGroup ? co_await chooseGroup() : nullptr;
    co_await moveBooksTo(books, group);
    co_return group != nullptr;
}

Task<> BookUtils::moveBooksTo(QList<BookPtr> books, BookGroupPtr group)
{
    if (!group)
        co_return;
    const QString message = group->groupId > 0 ? Trans::joined({Trans::tr("shelf_moveTo"), '<' + group->groupName + '>'})
                                               : Trans::tr("shelf_moveOut");
    co_await Dbm::book().move(books, group);
    Screen::shared().toast(Trans::joined({message, Trans::tr("common_success")}), ToastKind::success);
}

Task<QStringList> BookUtils::removeBooks(QList<BookPtr> books, bool force)
{
    QStringList urls;
    for (const BookPtr& book : books) {
        if (force || !book->shelf)
            urls.append(book->bookUrl);
    }
    // Without force, all chosen books are on the shelf, or none was chosen: nothing to ask about.
    if (urls.isEmpty()) {
        Screen::shared().toast(Trans::tr(QStringLiteral("book_keepTips")));
        co_return {};
    }
    const QString question = force ? QStringLiteral("book_removeForceTips") : QStringLiteral("book_removeTips");
    // The number is of the books that will go: of five chosen with two on the shelf, three, unless
    // forced.
    const QString text = books.size() == 1 ? Trans::tr("book_removeOneTips", {{"m", books.first()->name}})
                                           : Trans::tr(question, {{"m", QString::number(urls.size())}});
    if (!co_await Screen::shared().confirm(Trans::tr(QStringLiteral("common_confirmDelete")), text))
        co_return {};
    const qint64 count = co_await Dbm::book().deleteAll(urls, showRemoval(urls.size(), "common_delete"));
    co_return count > 0 ? urls : QStringList();
}

Task<bool> BookUtils::rename(BookPtr book)
{
    const auto name = co_await Screen::shared().edit(Trans::tr(QStringLiteral("book_rename")), book->name);
    // None means that there is no new name. An unchanged name counts as confirmed but isn't
    // stored.
    if (!name)
        co_return false;
    if (*name != book->name)
        co_await Dbm::book().rename(book, *name);
    co_return true;
}

Task<> BookUtils::changeCover(BookPtr book)
{
    const QString current = book->customCoverUrl.isEmpty() ? book->coverUrl : book->customCoverUrl;
    const QVariant chosen = co_await Screen::shared().open(
        QStringLiteral("/changeCover"), {}, {{"book", BookNames::toSearch(*book)}, {"cover", current}});
    // Only a string counts as a choice; with any other result the cover stays.
    if (chosen.typeId() == QMetaType::QString)
        co_await Dbm::book().changeCover(book, chosen.toString());
}

Task<> BookUtils::changeToDefaultCoverWhenError(BookPtr book)
{
    const auto coverOf
        = [](const BookFields& book) { return book.customCoverUrl.isEmpty() ? book.coverUrl : book.customCoverUrl; };
    // A hit of a search may have the address of a book in the library, and another cover.
    const BookPtr stored = co_await Dbm::book().get(book->bookUrl);
    if (!stored || coverOf(*stored) != coverOf(*book))
        co_return;
    // A book stored 20 minutes ago has an age of 1,200,000 ms, less than 3,600,000: its cover gets
    // more time.
    if (QDateTime::currentMSecsSinceEpoch() - stored->createTime < kCoverPatience)
        co_return;
    co_await Dbm::book().changeCover(book, defaultCover());
}

QString BookUtils::defaultCover()
{
    const QString cover = PrefsOther::defaultCover();
    return cover.isEmpty() ? QStringLiteral("assets/image/cover.png") : cover;
}

void BookUtils::noteLatest(Book& book, const BookFields& before)
{
    book.totalChapterNum = book.chapters.size();
    // The list must not be empty, or last() has nothing to give; updateBookInfo() checks that
    // first.
    const QString title = book.chapters.last()->title;
    // A last chapter without a title leaves the former one standing.
    if (!title.isEmpty())
        book.latestChapterTitle = title;
    // What the first load finds may be years old.
    if (before.totalChapterNum > 0 && book.latestChapterTitle != before.latestChapterTitle)
        book.latestChapterTime = QDateTime::currentMSecsSinceEpoch();
}

Task<> BookUtils::updateBookInfo(BookPtr book, BookFields before)
{
    // A load that found nothing must not overwrite what is stored.
    if (book->chapters.isEmpty())
        co_return;
    noteLatest(*book, before);
    co_await Dbm::book().updateBookInfo(book, before);
}

Task<> BookUtils::updateDbChapters(BookPtr book, QHash<QString, QString> formerUrls)
{
    // An empty list never replaces the stored one.
    if (!book->chapters.isEmpty())
        co_await Dbm::chapter().replaceAll(book->bookUrl, book->chapters, formerUrls);
    // Read back in both cases, so that after an empty load the book has the stored chapters again.
    book->chapters = co_await Dbm::chapter().gets(book->bookUrl);
}

bool BookUtils::isPlaceholder(const QString& text)
{
    return text.trimmed() == Trans::tr(QStringLiteral("book_emptyContent")) || RefusedText::isAll(text);
}

Task<std::optional<ChapterContent>> BookUtils::keptText(ChapterPtr chapter)
{
    try {
        const auto text = co_await Dbm::content().get(chapter->url, chapter->bookUrl);
        // To the caller a placeholder, a missing text and a failed read are the same: none.
        if (text && isPlaceholder(text->content))
            co_return std::nullopt;
        co_return text;
    } catch (...) {
        printFailure(QStringLiteral("reading a kept text"), std::current_exception());
    }
    co_return std::nullopt;
}

Task<> BookUtils::keepTexts(QList<ChapterContent> texts)
{
    try {
        co_await Dbm::content().upsertAll(std::move(texts));
    } catch (...) {
        printFailure(QStringLiteral("keeping the texts of a book"), std::current_exception());
    }
}

Task<qint64> BookUtils::updateGains(BookPtr book)
{
    // The marks need the chapters; a list that the book already has is used as it is, not read
    // again.
    if (book->chapters.isEmpty())
        book->chapters = co_await Dbm::chapter().gets(book->bookUrl);
    co_return co_await Dbm::chapter().updateGains(book, co_await Dbm::content().getGains(book->bookUrl));
}

Task<CacheBookPtr> BookUtils::toggleCache(BookPtr book, std::function<void()> onSuccess, bool showDialog, bool showToast)
{
    auto& service = CacheBookService::shared();
    const CacheBookPtr job = co_await service.getOrAddCacheBook(book->bookUrl);
    co_await service.toggleCache(job, {.showDialog = showDialog, .showToast = showToast});
    // By now the job runs or is paused; its chapters may still be far from complete.
    if (onSuccess)
        onSuccess();
    co_return job;
}

Task<CacheBookPtr> BookUtils::startCache(BookPtr book)
{
    auto& service = CacheBookService::shared();
    const CacheBookPtr job = co_await service.getOrAddCacheBook(book->bookUrl);
    // Never pauses a job, unlike toggleCache(). Without toasts a failure to begin is thrown to the
    // caller.
    co_await service.toggleCache(job, {.justStart = true, .showDialog = false, .showToast = false});
    co_return job;
}

Task<> BookUtils::exportReadRecord()
{
    // Outlives the program's end, when timers can't be stopped any more.
    static auto& executor = *new DebounceExecutor(1s, 60s);
    // Gets the function, not its result: the positions are read when it runs, so a late run writes
    // the newest.
    return executor.run(writeReadRecord);
}

}
