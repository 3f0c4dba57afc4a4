/*
 * Builds the actions of the manage mode from the books that are chosen when actionsOn is called.
 * They carry a copy of that selection, except for the move to a group, which asks the list again
 * when it runs. The list and the updater are held by reference, so both must outlive the editor.
 */
#include "screens/shelf/shelf_editor.h"

#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "books/cache_book_service.h"
#include "model/book_props.h"
#include "screens/shelf/shelf_updater.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "ui/books/book_list.h"

#include <algorithm>

namespace reader {

namespace {

Task<> pin(QList<BookPtr> books, bool pinned)
{
    QStringList urls;
    for (const BookPtr& book : books)
        urls.append(book->bookUrl);
    co_await Dbm::book().changePinMulti(urls, pinned);
}

// Moved, they are done with: the next group is for others.
Task<> moveToGroup(QPointer<BookList> list)
{
    // The selection is read before the wait. The list may be gone after it, hence the test of the
    // pointer before clearing.
    if (co_await BookUtils::moveBooksToGroup(list->selected()) && list)
        list->clearSelection();
}

Actions actionsOn(BookList& list, ShelfUpdater& updater)
{
    const QList<BookPtr> books = list.selected();
    const bool any = !books.isEmpty();
    // Unpins only if all chosen books are pinned: with the orders 5 and 0 the action pins both.
    // The test of any is needed because all_of is true for an empty list.
    const bool pinned = any && std::ranges::all_of(books, [](const BookPtr& book) { return book->order > 0; });
    // One book with text is enough to offer the export to files.
    const bool hasText = std::ranges::any_of(books, [](const BookPtr& book) { return BookProps::hasText(*book); });
    return {
        {pinned ? "common_unpin" : "common_pin", pinned ? "vertical_align_bottom" : "vertical_align_top",
            [=] { return pin(books, !pinned); }, any},
        {"shelf_moveTo", "drive_file_move", [&list] { return moveToGroup(&list); }, any},
        {"shelf_update", "update", [=, &updater] { updater.update(books); }, any},
        {"shelf_cache", "cloud_download", [=] { return CacheBookService::shared().cacheAll(books); }, any},
        {"shelf_export", "share", [=] { return BookOnRead::shareList(books); }, any},
        {"shelf_exportFile", "outbound", [=] { return BookOnRead::exports(books); }, hasText},
        {"shelf_shiftOut", "playlist_remove", [=] { return BookUtils::shiftOut(books); }, any},
        {"common_delete", "delete", [=] { return BookUtils::removeBooks(books, true); }, any},
    };
}

}

ShelfEditor::ShelfEditor(BookList& books, ShelfUpdater& updater)
    : ListEditor(books, [&] { return actionsOn(books, updater); }) { }

}
