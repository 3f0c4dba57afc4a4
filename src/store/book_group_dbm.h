// The groups of the shelf.
#pragma once

#include "model/book_group.h"
#include "store/database.h"

namespace reader {

class BookGroupDbm {
public:
    using Groups = QList<BookGroupPtr>;

    explicit BookGroupDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    // The highest order first. Presets stand around the user's groups: all books, those without a group, and the finished
    // ones, as far as there are any.
    Task<Groups> gets(std::optional<bool> show = std::nullopt, bool withPreset = false) const;
    // Null when there is none.
    Task<BookGroupPtr> getById(qint64 groupId) const;

    // The new group's id. Fails when the name is taken.
    Task<qint64> add(QString name, bool show = true) const;
    // Stores the groups in place of those with the same ids or names.
    Task<> upsertAll(Groups groups) const;
    // Under their ids, which books that come with them have. The groups here keep their books: one of the same name becomes the
    // one that comes, another gets an id of its own.
    Task<> restoreAll(Groups groups) const;
    // Adds groups from somebody else's shelf: those whose names are new here, under ids of their own.
    Task<> addMissing(Groups groups) const;

    // These return how many groups changed.
    // Fails when the name is taken.
    Task<qint64> rename(qint64 groupId, QString name) const;
    Task<qint64> show(qint64 groupId, bool visible) const;
    // Puts the groups in this order.
    Task<> arrange(QList<qint64> ids) const;
    Task<qint64> changeCover(BookGroupPtr group, QString cover) const;
    // The group's books keep its id.
    Task<qint64> removeById(qint64 groupId) const;
    // The groups' books are without a group then.
    Task<qint64> removeGroups(QList<qint64> ids) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}
