#include "ui/books/book_panel.h"

#include "books/book_export.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "ui/dialogs/toast.h"
#include "ui/navigation/navigator.h"

#include <QHash>

namespace reader {

namespace {

QVariantMap action(const char* key, const char* symbol, const char* label = nullptr)
{
    return {{"key", key}, {"label", label ? label : key}, {"symbol", symbol}};
}

using Action = Task<> (*)(BookPtr);

// Off the shelf, or away for good when it isn't there.
Task<> remove(BookPtr book)
{
    if (book->shelf)
        co_await BookUtils::shift(book, false);
    else
        co_await BookUtils::removeBooks({book}, true);
}

Task<> open(BookPtr book)
{
    Navigator::shared().open(QStringLiteral("/book"), QVariant::fromValue(book), {{"hasExtra", "true"}});
    co_return;
}

Task<> speak(BookPtr book)
{
    Navigator::shared().open(QStringLiteral("/speech"), QVariant::fromValue(book));
    co_return;
}

Action actionOf(const QString& key)
{
    static const QHash<QString, Action> actions {
        {"book_details", open},
        {"common_pin", [](BookPtr book) -> Task<> { co_await Dbm::book().togglePin(book); }},
        {"book_speech", speak},
        {"shelf_update", [](BookPtr book) -> Task<> { co_await BookOnRead::api_upgradeChapters(book, true); }},
        {"book_markFinished", [](BookPtr book) -> Task<> { co_await Dbm::book().toggleFinished(book); }},
        {"book_rename", [](BookPtr book) -> Task<> { co_await BookUtils::rename(book); }},
        {"book_cover", BookUtils::changeCover},
        {"shelf_moveTo", BookUtils::moveBookToGroup},
        {"book_cache", [](BookPtr book) -> Task<> { co_await BookUtils::toggleCache(book); }},
        {"common_delete", remove},
        {"shelf_shiftOut", [](BookPtr book) { return BookUtils::shift(book, false); }},
        {"shelf_shiftIn", [](BookPtr book) { return BookUtils::shift(book, true); }},
        {"common_export", BookOnRead::export_},
        {"shelf_export", [](BookPtr book) { return BookOnRead::shareList({book}); }},
    };
    return actions.value(key, nullptr);
}

}

void BookPanel::open(const BookPtr& book)
{
    Navigator::shared().show(
        Route::Sheet, {QStringLiteral("Ui/ActionPanel.qml"), {}, nullptr, std::make_unique<BookPanel>(book)});
}

QVariantList BookPanel::actions() const
{
    const bool pinned = m_book->order >= 1;
    const bool finished = m_book->isRead();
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
    if (m_book->goods)
        return;
    if (const Action action = actionOf(key))
        start(action(m_book), key);
    else
        Toast::show(Trans::tr(QStringLiteral("common_unsupported")));
}

}
