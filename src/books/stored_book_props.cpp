/*
 * Reads and changes what is kept with a book: its source, group, tags and how much read-aloud
 * skips. The two skip values lie as JSON in the book's readConfig, which setting reads and
 * setSetting changes in memory before the library. The source is looked for in the book object,
 * then in the text that came with the book, then in the library, whose answer is kept with the
 * book for the next time.
 */
#include "books/stored_book_props.h"

#include "base/user_action.h"
#include "books/book_exp.h"
#include "model/book_props.h"
#include "rules/source_hosts.h"
#include "settings/prefs_read_control.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"

namespace reader {

namespace {

constexpr auto kSkipBeginning = "skipBeginning";
constexpr auto kSkipEnding = "skipEnding";

qint64 setting(const BookFields& book, const char* key)
{
    const Json config = BookProps::config(book);
    const Json& value = at(config, key);
    // Null reads as 0. Other values must be integers: 1.5 or a number in quotes throws instead of
    // being rounded or converted.
    if (!value.is_null() && !value.is_number_integer())
        throw Error(QString::fromLatin1(key) + u" is no whole number: "_qs + toText(value));
    return value.is_null() ? 0 : value.get<qint64>();
}

void setSetting(const BookPtr& book, const char* key, qint64 value)
{
    Json config = BookProps::config(*book);
    config[key] = value;
    const QString written = toText(config);
    // The object changes at once, before the library has stored anything. The callback puts the
    // old text back only while readConfig is still what this call wrote, so that it can't undo a
    // later change.
    const QString before = std::exchange(book->readConfig, written);
    startForUser(Dbm::book().setConfig(book->bookUrl, key, value), QStringLiteral("common_save"), [=] {
        if (book->readConfig == written)
            book->readConfig = before;
    });
}

bool isDate(const QString& text)
{
    // Slashes or hyphens may part year, month and day, but not a mixture of both. A time needs
    // hours and minutes, and may go on with seconds, a fraction and a zone such as Z or +08:00.
    static const Regex date(u"\\s*\\d{4}(/\\d{1,2}/\\d{1,2}|-\\d{1,2}-\\d{1,2})"
                            "([ T]\\d{1,2}:\\d{2}(:\\d{2}([.,]\\d+)?)?\\s*(Z|[+-]\\d{2}:?\\d{2})?)?\\s*"_qs);
    return date.matchesWhole(text);
}

}

Task<BookSourcePtr> BookProps::getBookSource(BookPtr book)
{
    if (!book->source)
        book->source = BookSource::fromString(book->bookSource);
    if (!book->source) {
        const BookSourcePtr source = co_await Dbm::bookSource().get(book->origin);
        if (source) {
            book->source = source;
            try {
                co_await Dbm::book().saveSource(book, source);
            } catch (...) {
                // On a full disk the book can be loaded all the same.
                printFailure(QStringLiteral("keeping the source of a book"), std::current_exception());
            }
        }
    }
    co_return BookSourcePtr(book->source);
}

Task<BookSourcePtr> BookProps::openBookSource(BookPtr book)
{
    const BookSourcePtr source = co_await getBookSource(book);
    if (source)
        SourceHosts::open(*source);
    else
        SourceHosts::allowPicturesOf(book->bookUrl);
    co_return source;
}

Task<BookGroupPtr> BookProps::bookGroup(BookPtr book) { return Dbm::group().getById(book->group); }

BookProps::Tags BookProps::fullTags(const BookFields& book)
{
    if (book.kind.isEmpty())
        return {};
    // This has to come before the split at colons, which would turn a time like 08:30 into a name
    // ending in 08 and the value 30.
    if (isDate(book.kind))
        return {{QString(), book.kind}};
    static const Regex blanks(u"[\\u00a0\\u2002\\u2003\\u2009]+"_qs);
    static const Regex colon(u"[:：]"_qs);
    Tags tags;
    for (const QString& part : BookExp::newline().split(book.kind)) {
        const QString line = blanks.replace(part, QString());
        // Only the first colon divides a line: "a:b:c" gives the name "a" and the value "b:c". A
        // line with nothing behind its colon gives no tag.
        const auto mark = colon.match(line);
        const QString value = mark ? line.sliced(mark->end()) : line;
        if (!value.isEmpty())
            tags.append({mark ? line.first(mark->start()) : QString(), value});
    }
    return tags;
}

BookProps::Tags BookProps::tags(const BookFields& book)
{
    Tags tags = fullTags(book);
    // The value is tested, not the name, so a named tag goes too when its value is a date.
    tags.removeIf([](const Pair<QString, QString>& tag) { return isDate(tag.second); });
    return tags;
}

qint64 BookProps::skipBeginning(const BookFields& book) { return setting(book, kSkipBeginning); }

qint64 BookProps::skipEnding(const BookFields& book) { return setting(book, kSkipEnding); }

void BookProps::setSkipBeginning(const BookPtr& book, qint64 value) { setSetting(book, kSkipBeginning, value); }

void BookProps::setSkipEnding(const BookPtr& book, qint64 value) { setSetting(book, kSkipEnding, value); }

qint64 BookProps::ttsSkipBeginning(const BookFields& book)
{
    const qint64 own = skipBeginning(book);
    // Only a value above 0 counts as the book's own. Otherwise a book of type 1 takes the general
    // setting, and others skip nothing.
    return own > 0 ? own : book.type == 1 ? PrefsReadControl::audiobookSkipBeginning() : 0;
}

qint64 BookProps::ttsSkipEnding(const BookFields& book)
{
    const qint64 own = skipEnding(book);
    return own > 0 ? own : book.type == 1 ? PrefsReadControl::audiobookSkipEnding() : 0;
}

}
