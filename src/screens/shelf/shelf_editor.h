// The shelf's manage mode: books are chosen, and something is done to all of them.
#pragma once

#include "model/book.h"

#include <QVariant>

namespace reader {

class BookList;
class ShelfUpdater;

class ShelfEditor : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool active READ isActive WRITE setActive NOTIFY activeChanged)
    // The buttons: {key, label, symbol, enabled} each.
    Q_PROPERTY(QVariantList actions READ actions NOTIFY actionsChanged)

public:
    ShelfEditor(BookList& books, ShelfUpdater& updater);

    bool isActive() const { return m_active; }
    void setActive(bool active);
    QVariantList actions() const;
    Q_INVOKABLE void onAction(const QString& key);

signals:
    void activeChanged();
    void actionsChanged();

private:
    bool areAllPinned() const;

    BookList& m_books;
    ShelfUpdater& m_updater;
    bool m_active = false;
};

}
