// A rule that rewrites chapter titles or chapter text while a book is read.
#pragma once

#include "base/json.h"

#include <QStringList>

#include <memory>
#include <optional>

namespace reader {

class Book;

struct ReplaceRule {
    // -1 until the rule is stored.
    qint64 id = -1;
    QString name;
    QString group;
    // A regular expression, or plain text when `isRegex` is false.
    QString pattern;
    QString replacement;
    // Texts that a book's name, URL, origin or origin name must, or must not, contain. Empty: no limit.
    QString scope;
    bool scopeTitle = false;
    bool scopeContent = true;
    QString excludeScope;
    bool isEnabled = true;
    bool isRegex = true;
    qint64 timeoutMillisecond = 3000;
    // The highest comes first.
    qint64 sortOrder = 0;
    static constexpr qint64 pinnedOrder = 10'000;
    bool isPinned() const { return sortOrder >= pinnedOrder; }

    // Not stored: the reader's text and the book that the rule was made from.
    std::optional<QString> selectedText;
    std::shared_ptr<Book> book;

    // Never fails: reading stops at the first key of a wrong kind, and what was read until then stays.
    static ReplaceRule fromJson(const Json& map);
    static ReplaceRule fromSelection(const QString& text, const std::shared_ptr<Book>& book);
    Json toJson() const;
    QString toString() const { return toText(toJson()); }

    // Whether the rule applies to a book with this name, URL, origin and origin name.
    bool scoped(const QStringList& scopes) const;
    // A copy for another row. It applies to every book: the scopes stay behind.
    ReplaceRule copyWith(qint64 id) const;
};

}

// Lists of thousands change without touching each rule.
Q_DECLARE_TYPEINFO(reader::ReplaceRule, Q_RELOCATABLE_TYPE);
