// A page's own copy of a book, which goes along with the library: what others store of the book, the copy takes over.
//
//   FollowedBook m_book {BookUse::look};
//   m_book.follow(FollowedBook::copyOf(*given));
//   connect(&m_book, &FollowedBook::changed, this, &BookInfoLogic::changed);
//
// No two pages hold the same object: whoever closes one ends the requests of its book.
#pragma once

#include "base/page_task.h"
#include "base/subscription.h"
#include "model/book.h"

#include <QObject>

namespace reader {

enum class BookUse {
    // Shows it, wherever others are in it.
    look,
    // Turns its pages, and so knows best where they are.
    read,
    // Reads it aloud, from the chapters with which it began.
    listen,
};

class FollowedBook : public QObject {
    Q_OBJECT

public:
    explicit FollowedBook(BookUse use);

    // A copy for a page that was given somebody else's book: without its chapters and loads.
    static BookPtr copyOf(const Book& book);
    // Goes on with another book, which is the page's own from now on; null ends it.
    void follow(BookPtr book);

    // A book without an address until there is one.
    const BookPtr& book() const { return m_book; }
    operator const BookPtr&() const { return m_book; }
    Book* operator->() const { return m_book.get(); }
    Book& operator*() const { return *m_book; }
    explicit operator bool() const { return bool(m_book); }

    // Ends when the copy is as the library has the book. Happens by itself when that changes.
    PageTask<> renew();
    // What each copy takes over from the library, and what it keeps.
    static void take(Book& book, const BookFields& stored, BookUse use);

signals:
    // The book was changed by others, who found the copy as it was `before`, or by the page. A page that it has turned itself is
    // no change.
    void changed(const BookFields& before);
    // The library has the book no more. A hit of a search never was there.
    void removed();

private:
    void tell(const BookFields& before);

    const BookUse m_use;
    BookPtr m_book = std::make_shared<Book>();
    BookFields m_told;
    bool m_isStored = false;
    Subscription m_shelf;
    Subscription m_chapters;
    QPropertyNotifier m_loads;
};

}
