// The books that a page lists, with those that the user has chosen among them: `book` and `selected` in QML.
#pragma once

#include "model/book.h"

#include <QAbstractListModel>

namespace reader {

class BookList : public QAbstractListModel {
    Q_OBJECT
    Q_PROPERTY(int count READ count NOTIFY countChanged)
    Q_PROPERTY(int selectedCount READ selectedCount NOTIFY selectionChanged)

public:
    enum Role { BookRole = Qt::UserRole, SelectedRole };

    const QList<BookPtr>& books() const { return m_books; }
    // Each address once. Tells the views what moved, came and went, so that they keep their place; after a larger change they
    // start anew.
    void setBooks(const QList<BookPtr>& books);
    int count() const { return int(m_books.size()); }

    QList<BookPtr> selected() const;
    // Of the books that are there.
    int selectedCount() const { return int(m_selected.size()); }
    Q_INVOKABLE void toggle(int row);
    void selectAll();
    void clearSelection();

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : count(); }
    QVariant data(const QModelIndex& index, int role) const override;
    QHash<int, QByteArray> roleNames() const override { return {{BookRole, "book"}, {SelectedRole, "selected"}}; }

signals:
    void countChanged();
    void selectionChanged();

private:
    // The same addresses.
    void replaceAll(const QList<BookPtr>& books);
    // False when too much has changed.
    bool adapt(const QList<BookPtr>& books);
    void changeSelection(const QSet<QString>& selected);

    QList<BookPtr> m_books;
    // By their addresses.
    QSet<QString> m_selected;
};

}
