/*
 * Opens a sheet for one book, lists what can be done with it and carries out the chosen action.
 * The entries that actions builds and the table in onAction are tied by their key alone, so a new
 * action needs both. Most actions are tasks that are started and left to themselves; the others
 * open a route.
 */
#include "ui/book_panel.h"

#include "books/book_export.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "ui/navigator.h"
#include "ui/toast.h"

#include <QHash>

namespace reader {

namespace {

// A label is given only where the text differs from the key, as for entries that switch between
// two states.
QVariantMap action(const char* key, const char* symbol, const char* label = nullptr)
{
    return {{QStringLiteral("key"), QString::fromLatin1(key)},
        {QStringLiteral("label"), QString::fromLatin1(label ? label : key)},
        {QStringLiteral("symbol"), QString::fromLatin1(symbol)}};
}

bool isFinished(const Book& book)
{
    // A book that gets no updates counts as finished wherever the reader is. Otherwise the index
    // must have reached the total: 100 of 100 is finished, 99 is not. A total of 0 proves nothing,
    // hence the check.
    return book.canUpdate == 0 || (book.totalChapterNum > 0 && book.durChapterIndex >= book.totalChapterNum);
}

// Nobody waits for what the panel started.
template <typename T> void run(Task<T> task)
{
    // The task goes in as a parameter, so the coroutine's frame owns it until it ends; a capture
    // would die with the lambda. The wrapper also drops the result, which lets tasks of different
    // types share one way to start.
    start([](Task<T> task) -> Task<> { co_await task; }(std::move(task)), QStringLiteral("an action on a book"));
}

// From the shelf first, and only then for good.
Task<> remove(BookPtr book)
{
    // Deleting a book on the shelf only shifts it off; deleting it again once it is off removes
    // it.
    if (book->shelf)
        co_await BookUtils::shift(book, false);
    else
        co_await BookUtils::removeBooks({book}, true);
}

}

void BookPanel::open(const BookPtr& book)
{
    // The panel object is handed over with the page, and it keeps the book for as long as it
    // lives.
    Navigator::shared().show(Route::Sheet, {QStringLiteral("Ui/BookPanel.qml"), {}, nullptr, std::make_unique<BookPanel>(book)});
}

QVariantList BookPanel::actions() const
{
    // An order of 1 or more means pinned. The key stays common_pin either way, since the handler
    // toggles; only symbol and label change.
    const bool pinned = m_book->order >= 1;
    const bool finished = isFinished(*m_book);
    QVariantList list {
        action("book_details", "info"),
        action("common_pin", pinned ? "vertical_align_bottom" : "vertical_align_top", pinned ? "common_unpin" : "common_pin"),
        action("book_speech", "play_circle"),
        action("shelf_update", "update"),
        action("book_markFinished", finished ? "mark_chat_unread" : "mark_chat_read",
            finished ? "book_markReading" : "book_markFinished"),
        action("book_rename", "drive_file_rename_outline"),
        action("book_cover", "photo_album"),
        action("shelf_moveTo", "drive_file_move"),
    };
    // A book that is on the shelf already has no use for this entry.
    if (!m_book->shelf)
        list.append(action("shelf_shiftIn", "playlist_add"));
    list.append({
        action("book_cache", "cloud_download"),
        action("common_export", "outbound"),
        action("shelf_export", "share"),
        action("common_delete", "delete"),
    });
    return list;
}

void BookPanel::onAction(const QString& key)
{
    // Built at the first call and kept. The lambdas capture nothing, which lets them be stored as
    // plain function pointers; each gets the book as its argument.
    static const QHash<QString, void (*)(const BookPtr&)> all {
        {"book_details",
            [](const BookPtr& book) {
                Navigator::shared().open(QStringLiteral("/book"), QVariant::fromValue(book), {{"hasExtra", "true"}});
            }},
        {"common_pin", [](const BookPtr& book) { run(Dbm::book().togglePin(book)); }},
        {"book_speech",
            [](const BookPtr& book) { Navigator::shared().open(QStringLiteral("/speech"), QVariant::fromValue(book)); }},
        {"shelf_update", [](const BookPtr& book) { run(BookOnRead::api_upgradeChapters(book, true)); }},
        {"book_markFinished", [](const BookPtr& book) { run(Dbm::book().toggleFinished(book)); }},
        {"book_rename", [](const BookPtr& book) { run(BookUtils::rename(book)); }},
        {"book_cover", [](const BookPtr& book) { run(BookUtils::changeCover(book)); }},
        {"shelf_moveTo", [](const BookPtr& book) { run(BookUtils::moveBookToGroup(book)); }},
        {"shelf_shiftOut", [](const BookPtr& book) { run(BookUtils::shift(book, false)); }},
        {"shelf_shiftIn", [](const BookPtr& book) { run(BookUtils::shift(book, true)); }},
        {"book_cache", [](const BookPtr& book) { run(BookUtils::toggleCache(book)); }},
        {"common_export", [](const BookPtr& book) { run(BookOnRead::export_(book)); }},
        {"shelf_export", [](const BookPtr& book) { run(BookOnRead::shareList({book})); }},
        {"common_delete", [](const BookPtr& book) { run(remove(book)); }},
    };
    // It only stands for something that is advertised.
    if (m_book->goods)
        return;
    // An unknown key yields a null pointer, which leads to the toast instead of a call.
    if (const auto action = all.value(key))
        action(m_book);
    else
        Toast::show(Trans::tr(QStringLiteral("common_unsupported")));
}

}
