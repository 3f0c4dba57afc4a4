// The sheet with what can be done to one group of the shelf: BookGroupPanel::open(group).
#pragma once

#include "model/book_group.h"
#include "ui/navigation/logic.h"

namespace reader {

class BookGroupPanel : public Logic {
    Q_OBJECT
    // The buttons: {key, label, symbol} each.
    Q_PROPERTY(QVariantList actions READ actions CONSTANT)

public:
    explicit BookGroupPanel(BookGroupPtr group) : m_group(std::move(group)) { }

    static void open(const BookGroupPtr& group);

    QVariantList actions() const;
    Q_INVOKABLE void onAction(const QString& key);

private:
    BookGroupPtr m_group;
};

}
