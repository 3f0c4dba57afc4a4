/*
 * Reads, writes and copies a shelf group, and sums up the books it is given. The sums are made
 * only in setBooks, so later changes to a book show after the next call.
 */
#include "model/book_group.h"

#include "model/book.h"
#include "model/json_fields.h"

namespace reader {

using namespace jsonFields;

BookGroupPtr BookGroup::fromJson(const Json& map)
{
    object(map);
    BookGroupFields group;
    group.groupId = looseNumber(map, "groupId", -1);
    group.groupName = text(map, "groupName");
    group.cover = text(map, "cover");
    group.order = looseNumber(map, "order");
    group.enableRefresh = looseFlag(map, "enableRefresh");
    group.show = looseFlag(map, "show");
    group.bookSort = looseNumber(map, "bookSort", -1);
    return std::make_shared<BookGroup>(std::move(group));
}

// Only the stored fields are copied; the books, times and count of the new group start empty.
BookGroupPtr BookGroup::copyWith(qint64 groupId, const QString& groupName) const
{
    const auto copy = std::make_shared<BookGroup>(static_cast<const BookGroupFields&>(*this));
    copy->groupId = groupId;
    copy->groupName = groupName;
    return copy;
}

Json BookGroup::toJson() const
{
    return {{"groupId", groupId}, {"groupName", groupName}, {"cover", cover}, {"order", order}, {"enableRefresh", enableRefresh},
        {"show", show}, {"bookSort", bookSort}};
}

void BookGroup::setBooks(const QList<BookPtr>& books)
{
    m_books = books;
    // The count starts again for each list, while the two times only ever grow.
    m_unseenCount = 0;
    for (const auto& book : books) {
        m_latestReadTime = std::max(m_latestReadTime, book->durChapterTime);
        m_latestCheckTime = std::max(m_latestCheckTime, book->lastCheckTime);
        // A book whose lastCheckCount is still 0 counts as unseen, since textHash never returns 0.
        if (book->lastCheckCount != textHash(book->latestChapterTitle))
            ++m_unseenCount;
    }
}

}
