#include "screens/shelf/shelf_editor.h"

#include "books/book_export.h"
#include "books/book_utils.h"
#include "screens/shelf/book_list.h"
#include "screens/shelf/shelf_updater.h"
#include "store/book_dbm.h"
#include "store/dbm.h"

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

Task<> cache(QList<BookPtr> books)
{
    for (const BookPtr& book : books)
        co_await BookUtils::startCache(book);
}

Task<> exportFiles(QList<BookPtr> books) { co_await BookOnRead::exports(books); }

Task<> remove(QList<BookPtr> books) { co_await BookUtils::removeBooks(books, true); }

}

ShelfEditor::ShelfEditor(BookList& books, ShelfUpdater& updater) : m_books(books), m_updater(updater)
{
    connect(&books, &BookList::selectionChanged, this, &ShelfEditor::actionsChanged);
    connect(&books, &BookList::dataChanged, this, &ShelfEditor::actionsChanged);
    connect(&books, &BookList::countChanged, this, &ShelfEditor::actionsChanged);
}

void ShelfEditor::setActive(bool active)
{
    if (active == m_active)
        return;
    m_active = active;
    m_books.clearSelection();
    emit activeChanged();
}

QVariantList ShelfEditor::actions() const
{
    const int count = m_books.selectedCount();
    const auto action = [](const char* key, const char* symbol, bool enabled, const char* label = nullptr) {
        return QVariantMap {{"key", key}, {"label", label ? label : key}, {"symbol", symbol}, {"enabled", enabled}};
    };
    const bool all = count > 0 && count == m_books.count();
    const bool pinned = areAllPinned();
    return {
        action("select", all ? "deselect" : "select_all", m_books.count() > 0, all ? "source_deselect" : "source_select"),
        action("common_pin", pinned ? "vertical_align_bottom" : "vertical_align_top", count > 0,
            pinned ? "common_unpin" : "common_pin"),
        action("shelf_moveTo", "drive_file_move", count > 0),
        action("shelf_update", "update", count > 0),
        action("shelf_cache", "cloud_download", count > 0),
        action("shelf_export", "share", count > 0),
        action("shelf_exportFile", "outbound", count > 0),
        action("shelf_shiftOut", "playlist_remove", count > 0),
        action("common_delete", "delete", count > 0),
    };
}

void ShelfEditor::onAction(const QString& key)
{
    if (key == QLatin1String("select")) {
        if (m_books.selectedCount() == m_books.count())
            m_books.clearSelection();
        else
            m_books.selectAll();
        return;
    }
    const QList<BookPtr> books = m_books.selected();
    if (books.isEmpty())
        return;
    if (key == QLatin1String("common_pin"))
        start(pin(books, !areAllPinned()), key);
    else if (key == QLatin1String("shelf_moveTo"))
        start(BookUtils::moveBooksToGroup(books), key);
    else if (key == QLatin1String("shelf_update"))
        m_updater.update(books);
    else if (key == QLatin1String("shelf_cache"))
        start(cache(books), key);
    else if (key == QLatin1String("shelf_export"))
        start(BookOnRead::shareList(books), key);
    else if (key == QLatin1String("shelf_exportFile"))
        start(exportFiles(books), key);
    else if (key == QLatin1String("shelf_shiftOut"))
        start(BookUtils::shifts(books, false), key);
    else if (key == QLatin1String("common_delete"))
        start(remove(books), key);
}

bool ShelfEditor::areAllPinned() const
{
    return m_books.selectedCount() > 0
        && std::ranges::all_of(m_books.selected(), [](const BookPtr& book) { return book->order > 0; });
}

}
