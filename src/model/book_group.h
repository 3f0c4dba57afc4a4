// A group of the shelf.
#pragma once

#include "base/json.h"

#include <QList>
#include <QProperty>

#include <memory>

namespace reader {

class Book;

// The groups that are always there: all books, those without a group, and the finished ones. The user's count from 1.
namespace PresetGroup {
enum : qint64 { finished = -2, all = -1, none = 0 };
}

struct BookGroupFields {
    qint64 groupId = PresetGroup::all;
    QString groupName;
    QString cover;
    qint64 order = 0;
    bool enableRefresh = true;
    bool show = true;
    qint64 bookSort = -1;
};

class BookGroup;
using BookGroupPtr = std::shared_ptr<BookGroup>;

class BookGroup : public BookGroupFields {
public:
    explicit BookGroup(BookGroupFields fields) : BookGroupFields(std::move(fields)) { }

    static BookGroupPtr empty() { return std::make_shared<BookGroup>(BookGroupFields {}); }
    // Throws when a text key holds something else.
    static BookGroupPtr fromJson(const Json& map);
    BookGroupPtr copyWith(qint64 groupId, const QString& groupName) const;
    Json toJson() const;
    QString toString() const { return toText(toJson()); }

    const QList<std::shared_ptr<Book>>& books() const { return m_books; }
    void setBooks(const QList<std::shared_ptr<Book>>& books);
    // The latest times over all lists that the group has held, in milliseconds since 1970.
    qint64 latestReadTime() const { return m_latestReadTime; }
    qint64 latestCheckTime() const { return m_latestCheckTime; }
    // How many books have chapters that the user has not seen.
    qint64 unseenCount() const { return m_unseenCount; }

    // Up while the shelf shows the editor of the group's name.
    QProperty<bool> flag {false};
    // What the list of groups has loaded in its place, such as while a menu held this one.
    BookGroupPtr successor;

private:
    QList<std::shared_ptr<Book>> m_books;
    qint64 m_latestReadTime = 0;
    qint64 m_latestCheckTime = 0;
    qint64 m_unseenCount = 0;
};

}
