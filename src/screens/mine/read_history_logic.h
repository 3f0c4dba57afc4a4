// The books that were read last, on the shelf or not.
#pragma once

#include "base/reload.h"
#include "ui/books/book_extra.h"
#include "ui/books/book_list.h"
#include "ui/lists/list_editor.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

// Holds the list, the editor for its selection and the reload that fills it, and hands them to QML
// as constant pointers: the objects stay the same while their contents change. read() and shift()
// act on the one book that the page passes back, the editor's actions on the selected ones.
class ReadHistoryLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::RecordModel* books READ books CONSTANT)
    Q_PROPERTY(reader::ListEditor* editor READ editor CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)

public:
    BookList* books() { return &m_books; }
    ListEditor* editor() { return &m_editor; }
    Reload* reload() { return &m_reload; }

    Q_INVOKABLE static void read(const QVariant& book) { BookExtra::toReadOrAction(book.value<BookPtr>()); }
    // Puts the book on the shelf.
    Q_INVOKABLE static void shift(const QVariant& book);

protected:
    void onReady() override;

private:
    Actions actions();
    PageTask<> load();

    BookList m_books {{{"onShelf", [](const BookPtr& book) { return book->shelf; }}}};
    // Declared after m_books, which it is given: members are built in this order.
    ListEditor m_editor {m_books, [this] { return actions(); }};
    Reload m_reload {this, &ReadHistoryLogic::load, QStringLiteral("loading the reading history")};
};

}
