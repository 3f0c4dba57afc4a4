/*
 * Lists the books that were read last, and offers what can be done with the selected ones. load()
 * fills the list at the start and again after events of the shelf; actions() serves the editor,
 * and builds its entries from the selection at the moment of the call.
 */
#include "screens/mine/read_history_logic.h"

#include "base/events.h"
#include "base/screen.h"
#include "base/user_action.h"
#include "books/book_utils.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/dbm.h"

namespace reader {

namespace {

Task<> move(QList<BookPtr> books)
{
    // Of three books with one off the shelf, two are moved and nothing is said; the message
    // appears only when none is left.
    books.removeIf([](const BookPtr& book) { return !book->shelf; });
    if (books.isEmpty())
        Screen::shared().toast(Trans::tr("shelf_moveToShelfOnly"));
    else
        co_await BookUtils::moveBooksToGroup(books);
}

// Those that are on the shelf already stay where they are.
Task<> shiftIn(QList<BookPtr> books)
{
    books.removeIf([](const BookPtr& book) { return book->shelf; });
    co_await BookUtils::shifts(books, true);
}

}

void ReadHistoryLogic::onReady()
{
    m_reload.now();
    follow<ShelfEvent>([this](const ShelfEvent&) { m_reload.soon(); });
}

PageTask<> ReadHistoryLogic::load()
{
    BookFetch fetch;
    fetch.page = 1;
    // There is no second fetch, so the list ends after a hundred books.
    fetch.size = 100;
    fetch.collation = Collation::readFirst;
    fetch.hasRead = true;
    for (const BookGroupPtr& group : co_await Dbm::group().gets(false))
        fetch.excludeGroups += group->groupId;
    m_books.setBooks(co_await Dbm::book().gets(fetch));
}

void ReadHistoryLogic::shift(const QVariant& book)
{
    const auto shown = book.value<BookPtr>();
    if (!shown->shelf)
        startForUser(BookUtils::shift(shown, true), u"shelf_shiftIn"_qs);
}

Actions ReadHistoryLogic::actions()
{
    const QList<BookPtr> books = m_books.selected();
    const bool any = !books.isEmpty();
    const bool isOff = std::ranges::any_of(books, [](const BookPtr& book) { return !book->shelf; });
    // What moves elsewhere is selected no more.
    const auto deselect = [list = QPointer(&m_books)] {
        if (list)
            list->clearSelection();
    };
    // The action holds its own copy of the books, so clearing the selection first doesn't empty
    // what the change gets.
    const auto with = [=](Task<> (*change)(QList<BookPtr>)) {
        return [=] {
            deselect();
            return change(books);
        };
    };
    // Two books on the shelf and one off it give the action for shifting in, which then takes only
    // the one. Shifting out needs all of them on the shelf, and gets deselect handed over instead
    // of calling it beforehand.
    const Action shift = isOff || !any
        ? Action {"shelf_shiftIn", "playlist_add", with(shiftIn), any}
        : Action {"shelf_shiftOut", "playlist_remove", [=] { return BookUtils::shiftOut(books, deselect); }, any};
    return {
        {"common_delete", "delete", [books] { return BookUtils::removeBooks(books); }, any},
        {"shelf_moveTo", "drive_file_move", with(move), any},
        shift,
    };
}

}
