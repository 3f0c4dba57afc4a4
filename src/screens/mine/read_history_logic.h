// The books that were read last, on the shelf or not.
#pragma once

#include "base/reload.h"
#include "ui/books/book_extra.h"
#include "ui/books/book_list.h"
#include "ui/lists/list_editor.h"
#include "ui/navigation/logic.h"

namespace reader {

class ReadHistoryLogic : public Logic {
    Q_OBJECT
    Q_PROPERTY(reader::BookList* books READ books CONSTANT)
    Q_PROPERTY(reader::ListEditor* editor READ editor CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    // What is in sight follows each change; else the next look loads it.
    Q_PROPERTY(bool inSight MEMBER m_inSight WRITE setInSight)

public:
    BookList* books() { return &m_books; }
    ListEditor* editor() { return &m_editor; }
    Reload* reload() { return &m_reload; }
    void setInSight(bool inSight);

    Q_INVOKABLE static void read(const QVariant& book) { BookExtra::toReadOrAction(book.value<BookPtr>()); }
    // Puts the book on the shelf.
    Q_INVOKABLE static void shift(const QVariant& book);

protected:
    void onReady() override;

private:
    Actions actions();
    void reloadSoon();
    PageTask<> load();

    BookList m_books {{{"onShelf", [](const BookPtr& book) { return book->shelf; }}}};
    ListEditor m_editor {m_books, [this] { return actions(); }};
    bool m_inSight = true;
    bool m_stale = false;
    Reload m_reload {this, &ReadHistoryLogic::load, QStringLiteral("loading the reading history")};
};

}
