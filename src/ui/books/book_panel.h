// The sheet with what can be done to one book: BookPanel::open(book).
#pragma once

#include "model/book.h"
#include "ui/navigation/logic.h"

namespace reader {

class BookPanel : public Logic {
    Q_OBJECT
    // The buttons: {key, label, symbol} each.
    Q_PROPERTY(QVariantList actions READ actions CONSTANT)

public:
    explicit BookPanel(BookPtr book) : m_book(std::move(book)) { }

    static void open(const BookPtr& book);

    QVariantList actions() const;
    Q_INVOKABLE void onAction(const QString& key);

private:
    BookPtr m_book;
};

}
