/*
 * Builds the list of actions for one book from its state: pinned, finished, from the web, with
 * text, on the shelf. The sheet puts the details and, where possible, speech before that list; the
 * list can also be had alone. Each entry holds the shared pointer to the book and starts a task or
 * opens a page when it is pressed. Labels and conditions are fixed when the list is built, so a
 * list that stays visible must be built again after a change.
 */
#include "ui/books/book_panel.h"

#include "base/screen.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "books/cache_book_service.h"
#include "books/stored_book_props.h"
#include "model/book_props.h"
#include "settings/trans.h"
#include "speech/tts_service.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/dbm.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/routes.h"
#include "ui/web/open_link.h"

namespace reader {

namespace {

// Takes the pointer by value, like the other coroutines here: the frame must own the book, as the
// sheet with its captured pointers may be gone when the task resumes.
Task<> takeOffShelf(BookPtr book)
{
    // Read before the wait, so that the toast rests on the book as it was when pressed.
    const bool wasRead = book->durChapterTime > 0;
    co_await BookUtils::shift(book, false);
    if (wasRead)
        Screen::shared().toast(Trans::tr("shelf_staysInHistory", {{"m", book->name}}));
}

// The texts are fetched anew when they are read.
Task<> clearCache(BookPtr book)
{
    const QString question = Trans::tr("book_clearCacheTips", {{"m", book->name}});
    if (!co_await Screen::shared().confirm(Trans::tr("book_clearCache"), question))
        co_return;
    co_await CacheBookService::shared().remove(book->bookUrl);
    co_await Dbm::content().removeBook(book->bookUrl);
    // Loaded chapters hold their texts in memory beside the stored ones. Without this loop the old
    // text would still be there after the store was emptied.
    for (const ChapterPtr& chapter : std::as_const(book->chapters)) {
        chapter->content.reset();
        chapter->pureTitle.reset();
        chapter->pureContent.reset();
    }
    co_await BookUtils::updateGains(book);
    // Told last, when both the store and the chapters in memory are cleared, so that an open
    // reader doesn't take up the old state.
    GetNavigationExt::updateReader(book->bookUrl, book);
    Screen::shared().toast(Trans::tr("common_operationSuccess"), ToastKind::success);
}

void goTo(const char* route, const BookPtr& book, const RouteParameters& parameters = {})
{
    Navigator::shared().open(QString::fromLatin1(route), QVariant::fromValue(book), parameters);
}

Task<> toWeb(BookPtr book)
{
    // The source is awaited first, and the page opens with it.
    co_await openPageFor(co_await BookProps::getBookSource(book), {{"url", book->fullUrl()}, {"title", book->name}});
}

// Its source may ask for a server at home.
Task<> update(BookPtr book)
{
    co_await BookProps::openBookSource(book);
    co_await BookOnRead::api_upgradeChapters(book, true);
}

}

void BookPanel::open(const BookPtr& book)
{
    Actions all {{"book_details", "info", [book] { goTo("/book", book, {{"hasExtra", "true"}}); }}};
    // Speech needs both the page in this build and a book that can be read aloud.
    if (routes::exists(QStringLiteral("/speech")) && TtsService::canRead(*book))
        all.append({"book_speech", "play_circle", [book] { goTo("/speech", book); }});
    ActionPanel::open(all + actions(book), book->name);
}

Actions BookPanel::actions(const BookPtr& book, bool isStored)
{
    // The sheet for an advertised item still opens, as its first entries are added outside this
    // function.
    if (book->goods)
        return {};
    // An order of 1 or more means pinned. As with the finished mark, the label names what a press
    // will do, not the present state.
    const bool pinned = book->order >= 1;
    const bool finished = book->isRead();
    const bool online = BookOnRead::isWeb(*book);
    Actions web;
    if (online)
        web = {{"read_toWeb", "public", [book] { return toWeb(book); }}};
    // What follows works on a stored book. Without one, a web book keeps its single link and a
    // local book gets an empty list.
    if (!isStored)
        return web;
    Actions actions {
        {pinned ? "common_unpin" : "common_pin", pinned ? "vertical_align_bottom" : "vertical_align_top",
            [book] { return Dbm::book().togglePin(book); }},
        {"shelf_update", "update", [book] { return update(book); }},
        {finished ? "book_markReading" : "book_markFinished", finished ? "mark_chat_unread" : "mark_chat_read",
            [book] { return Dbm::book().toggleFinished(book); }},
        {"book_rename", "drive_file_rename_outline", [book] { return BookUtils::rename(book); }},
        {"book_cover", "photo_album", [book] { return BookUtils::changeCover(book); }},
        {"shelf_moveTo", "drive_file_move", [book] { return BookUtils::moveBookToGroup(book); }},
    };
    if (!book->shelf)
        actions.append({"shelf_shiftIn", "playlist_add", [book] { return BookUtils::shift(book, true); }});
    const bool hasText = BookProps::hasText(*book);
    // Downloading needs a text to fetch, while clearing below is offered for every stored web
    // book.
    if (online && hasText)
        actions.append({"book_cache", "cloud_download", [book] { return BookUtils::toggleCache(book); }});
    if (online)
        actions.append({"book_clearCache", "cleaning_services", [book] { return clearCache(book); }});
    // A book on the shelf only leaves it; any other is deleted.
    const Action removal = book->shelf
        ? Action("shelf_shiftOut", "playlist_remove", [book] { return takeOffShelf(book); })
        : Action("common_delete", "delete", [book] { return BookUtils::removeBooks({book}, true); });
    const Actions file = {{"common_export", "outbound", [book] { return BookOnRead::export_(book); }}};
    // The removal stays last. A web book with text on the shelf gets 12 entries: the six fixed
    // ones, download, clear, web page, export, share and removal.
    return actions + web + (hasText ? file : Actions())
        + Actions {
            {"shelf_export", "share", [book] { return BookOnRead::shareList({book}); }},
            removal,
        };
}

}
