/*
 * Presents a book's table of contents as a list that can be filtered, reversed and folded. The
 * book's chapters stay in their order, and each change of view makes the model's own list anew in
 * `rebuild`, so a row is valid only until the next one. Chapters are recognised by URL, for folds
 * and for the current one, which also holds when a reload brings new objects. `setBook` has to
 * come first, as the rebuild reads the book. Events about reading change the chapters in place and
 * refresh rows without a rebuild.
 */
#include "ui/books/toc_logic.h"

#include "base/event_bus.h"
#include "base/screen.h"
#include "books/book_on_read.h"
#include "books/simple_open_cc.h"

namespace reader {

TocLogic::TocLogic(QObject* parent) : QAbstractListModel(parent)
{
    m_reads = Event::bus().on<ReadEvent>([this](const ReadEvent& event) { onReadEvent(event); });
}

void TocLogic::setBook(const BookPtr& book)
{
    // First, while the old book is sure to live.
    m_loading = {};
    m_book = book;
    setFailed(false);
    // Loading has failed when it ended and the chapters are still missing; while a load runs, the
    // mark is taken back.
    m_loading = book->chaptersLoading.addNotifier([this] { setFailed(!m_book->chaptersLoading && isMissing()); });
    // Cleared directly, not through `setFilter`, so that the list is built only once.
    m_filter.clear();
    m_folded.clear();
    rebuild();
}

void TocLogic::rebuild()
{
    beginResetModel();
    // Filtering and reversing touch this list only: the current index counts in the book's own
    // order.
    m_chapters = m_book->chapters;
    if (!m_filter.isEmpty())
        m_chapters.removeIf([words = SimpleOpenCC::comparable(m_filter)](const ChapterPtr& chapter) {
            return !SimpleOpenCC::comparable(chapter->showTitle()).contains(words);
        });
    if (!m_positive)
        std::ranges::reverse(m_chapters);
    // It tells each chapter its level and its children.
    Chapter::fold(m_chapters);
    // Taken after the filter but before folding, so chapters inside a fold are counted.
    m_count = int(m_chapters.size());
    hideFolded();
    endResetModel();
    emit rebuilt();
    // A search for the current chapter that came too early is tried again with the new list. It
    // can't go round forever: `goToCurrent` clears the mark before it unfolds anything.
    if (m_seeksCurrent)
        goToCurrent();
}

void TocLogic::setFailed(bool failed)
{
    if (std::exchange(m_failed, failed) != failed)
        emit failedChanged();
}

void TocLogic::hideFolded()
{
    QSet<ChapterPtr> hidden;
    for (const ChapterPtr& chapter : std::as_const(m_chapters)) {
        if (!isFolded(*chapter))
            continue;
        const auto below = Chapter::expand(chapter->children);
        hidden.unite(QSet<ChapterPtr>(below.begin(), below.end()));
    }
    // Removed only after all folds were looked at, as a fold may lie within another and the loop
    // above runs over this list.
    m_chapters.removeIf([&](const ChapterPtr& chapter) { return hidden.contains(chapter); });
}

void TocLogic::toggleFold(int row)
{
    const ChapterPtr chapter = m_chapters.value(row);
    if (!chapter)
        return;
    // Removing fails when the URL isn't there, and then it is added: one press folds, the next
    // unfolds.
    if (!m_folded.remove(chapter->url))
        m_folded.insert(chapter->url);
    rebuild();
}

void TocLogic::unfoldAbove(const ChapterPtr& chapter)
{
    const auto above
        = [&](const ChapterPtr& other) { return isFolded(*other) && Chapter::expand(other->children).contains(chapter); };
    bool isHidden = false;
    // Goes through the book's chapters, not the visible rows, since a folded parent may be hidden
    // by another fold. One rebuild follows for all that were opened.
    for (const ChapterPtr& other : std::as_const(m_book->chapters)) {
        if (above(other))
            isHidden |= m_folded.remove(other->url);
    }
    if (isHidden)
        rebuild();
}

void TocLogic::setFilter(const QString& filter)
{
    if (filter == m_filter)
        return;
    m_filter = filter;
    rebuild();
    // Shows what was found from its beginning.
    filter.isEmpty() ? goToCurrent() : goToFirst();
}

void TocLogic::toggleOrder()
{
    m_positive = !m_positive;
    rebuild();
}

// An index past the end gives null as well, for instance while the chapters aren't loaded yet.
ChapterPtr TocLogic::chapterOfBook() const { return currentIdx() < 0 ? nullptr : m_book->chapters.value(currentIdx()); }

void TocLogic::followBook()
{
    // Scrolls only when the chapter has really changed, so the user's place in the list is kept
    // otherwise.
    const ChapterPtr current = chapterOfBook();
    if (current && m_current && current->url != m_current->url)
        goToCurrent();
}

void TocLogic::goToCurrent()
{
    const ChapterPtr current = chapterOfBook();
    // With index 120 and no chapters loaded, the wish is kept for the next rebuild; with a
    // negative index there is nothing to seek.
    m_seeksCurrent = !current && currentIdx() >= 0;
    if (!current)
        return;
    m_current = current;
    unfoldAbove(current);
    // Both the former and the new current row change, so all are reported. An empty list has no
    // valid last row to name.
    if (!m_chapters.isEmpty())
        emit dataChanged(index(0), index(rowCount() - 1), {Current});
    // The row differs from the book's index: reversed, index 2 of 100 chapters is row 97. A
    // chapter that the filter left out isn't scrolled to.
    const auto row = std::ranges::find(m_chapters, current->url, &Chapter::url);
    if (row != m_chapters.end())
        goToIndex(int(row - m_chapters.begin()));
}

void TocLogic::goToIndex(int row)
{
    if (row >= 0 && row < rowCount())
        emit scrollTo(row);
}

void TocLogic::onRefresh()
{
    if (!m_refreshing)
        start(refresh(), QStringLiteral("looking for new chapters"));
}

PageTask<> TocLogic::refresh()
{
    m_refreshing = true;
    emit refreshingChanged();
    QString error;
    try {
        // What failed may be tried again at once.
        if (isMissing())
            co_await BookOnRead::api_getChapters(m_book);
        else
            co_await BookOnRead::api_upgradeChapters(m_book);
    } catch (...) {
        // Caught so that the mark below is cleared after a failure too; if it stayed set,
        // `onRefresh` would ignore further pulls.
        error = Screen::shared().reasonOf(std::current_exception());
    }
    m_refreshing = false;
    emit refreshingChanged();
    if (error.isEmpty())
        rebuild();
    else
        Screen::shared().toast(error, ToastKind::error);
}

void TocLogic::toChapter(int row)
{
    // Fetched before the filter is cleared, because the rebuild gives the rows new numbers.
    const ChapterPtr chapter = m_chapters.value(row);
    if (!chapter)
        return;
    setFilter({});
    if (onSelect)
        onSelect(chapter);
}

void TocLogic::onReadEvent(const ReadEvent& event)
{
    if (event.boolUrl != m_book->bookUrl)
        return;
    const QSet<QString> urls(event.chapterUrls.begin(), event.chapterUrls.end());
    for (const ChapterPtr& chapter : std::as_const(m_book->chapters)) {
        if (!urls.contains(chapter->url))
            continue;
        // An event may carry just one of the two states; the other keeps its value.
        chapter->isRead = event.read.value_or(int(chapter->isRead));
        chapter->isGain = event.gain.value_or(int(chapter->isGain));
    }
    if (!m_chapters.isEmpty())
        emit dataChanged(index(0), index(rowCount() - 1), {Read, Cached});
}

QVariant TocLogic::data(const QModelIndex& index, int role) const
{
    const Chapter& chapter = *m_chapters[index.row()];
    switch (role) {
    case Title:
        return chapter.showTitle();
    case Level:
        return int(chapter.level);
    case Current:
        // Compared by URL, as a reload may have replaced the object that was remembered.
        return m_current && chapter.url == m_current->url;
    case Read:
        return chapter.isRead >= 1;
    case Cached:
        return chapter.isGain >= 1;
    case Parent:
        return !chapter.children.isEmpty();
    case Folded:
        return isFolded(chapter);
    default:
        return {};
    }
}

QHash<int, QByteArray> TocLogic::roleNames() const
{
    // A role called `parent` would clash with the property of that name in QML's Item.
    return {{Title, "title"}, {Level, "level"}, {Current, "current"}, {Read, "read"}, {Cached, "cached"}, {Parent, "isParent"},
        {Folded, "folded"}};
}

}
