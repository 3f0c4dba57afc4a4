/*
 * Turns books into JSON and back, copies them, and carries a reader's state from one edition to
 * another. Reading fills a new Book field by field through readAll, so a failure halfway still
 * gives a usable book; writing has three sizes: everything stored, what is shared, and a short
 * form. Moving to another edition relies on the field lists in BookPart and on BookNames, which
 * have to run in a fixed order. The title hash at the end is what lastCheckCount is compared with
 * to find unseen chapters.
 */
#include "model/book.h"

#include "base/network_utils.h"
#include "model/book_names.h"
#include "model/book_parts.h"
#include "model/json_fields.h"
#include "model/record_reader.h"
#include "script/js_engine.h"

#include <QDebug>

namespace reader {

namespace {

// The order of the calls matters: the first one that throws ends the reading, and all fields after
// it keep their defaults. The source is parsed from customIntro, so it must come after that field;
// an ordinary introduction gives a null source.
void readAll(RecordReader& in, Book& book)
{
    in.text("bookUrl", book.bookUrl);
    // Both spellings of the key occur. The one with underscores is asked for only when the other
    // is missing or null.
    in.text(in.value("firstBookUrl").is_null() ? "first_book_url" : "firstBookUrl", book.firstBookUrl);
    in.text("tocUrl", book.tocUrl);
    in.text("origin", book.origin);
    in.text("originName", book.originName);
    in.text("name", book.name);
    in.text("author", book.author);
    in.text("kind", book.kind);
    in.text("customTag", book.customTag);
    in.text("coverUrl", book.coverUrl);
    in.text("customCoverUrl", book.customCoverUrl);
    in.text("intro", book.intro);
    in.text("customIntro", book.customIntro);
    in.text("charset", book.charset);
    in.integer("type", book.type);
    in.integer("group", book.group);
    in.text("latestChapterTitle", book.latestChapterTitle);
    in.integer("latestChapterTime", book.latestChapterTime);
    in.integer("lastCheckTime", book.lastCheckTime);
    in.integer("lastCheckCount", book.lastCheckCount);
    in.integer("totalChapterNum", book.totalChapterNum);
    in.text("durChapterTitle", book.durChapterTitle);
    in.integer("durChapterIndex", book.durChapterIndex);
    in.integer("durChapterPos", book.durChapterPos);
    in.integer("durChapterTime", book.durChapterTime);
    in.text("wordCount", book.wordCount);
    in.integer("canUpdate", book.canUpdate);
    in.integer("order", book.order);
    in.integer("originOrder", book.originOrder);
    in.text("variable", book.variable);
    in.text("readConfig", book.readConfig);
    in.integer("respondTime", book.respondTime);
    in.integer("sourceWeight", book.sourceWeight);
    // Older books keep their source in place of an introduction.
    book.source = BookSource::fromString(book.customIntro);
    in.text("replaceRuleIds", book.replaceRuleIds);
    in.text("opencc", book.opencc);
    in.text("theme", book.theme);
    in.text("ttsDices", book.ttsDices);
    in.text("usedDice", book.usedDice);
    in.text("bookSource", book.bookSource);
    in.flag("renamed", book.renamed);
    in.flag("shelf", book.shelf);
    in.exactInteger("createTime", book.createTime);
}

}

// The keys must stay the same as those in readAll, or a stored book loses the field when it is
// read again. respondTime and sourceWeight are read there but not written here, since they belong
// to Book and not to the stored fields.
Json BookFields::toJson() const
{
    return {
        {"bookUrl", bookUrl},
        {"firstBookUrl", firstBookUrl},
        {"tocUrl", tocUrl},
        {"origin", origin},
        {"originName", originName},
        {"name", name},
        {"author", author},
        {"kind", kind},
        {"customTag", customTag},
        {"coverUrl", coverUrl},
        {"customCoverUrl", customCoverUrl},
        {"intro", intro},
        {"customIntro", customIntro},
        {"charset", charset},
        {"type", type},
        {"group", group},
        {"latestChapterTitle", latestChapterTitle},
        {"latestChapterTime", latestChapterTime},
        {"lastCheckTime", lastCheckTime},
        {"lastCheckCount", lastCheckCount},
        {"totalChapterNum", totalChapterNum},
        {"durChapterTitle", durChapterTitle},
        {"durChapterIndex", durChapterIndex},
        {"durChapterPos", durChapterPos},
        {"durChapterTime", durChapterTime},
        {"wordCount", wordCount},
        {"canUpdate", canUpdate},
        {"order", order},
        {"originOrder", originOrder},
        {"variable", variable},
        {"readConfig", readConfig},
        {"replaceRuleIds", replaceRuleIds},
        {"opencc", opencc},
        {"theme", theme},
        {"ttsDices", ttsDices},
        {"usedDice", usedDice},
        {"bookSource", bookSource},
        {"renamed", renamed},
        {"shelf", shelf},
        {"createTime", createTime},
    };
}

// Leaves out the reading place, the shelf group, the reader's own cover and introduction, and the
// reading settings. bookSource goes along, so the receiver needn't have the source in a list.
Json BookFields::toShareJson() const
{
    return {
        {"bookUrl", bookUrl},
        {"firstBookUrl", firstBookUrl},
        {"tocUrl", tocUrl},
        {"origin", origin},
        {"originName", originName},
        {"name", name},
        {"author", author},
        {"kind", kind},
        {"customTag", customTag},
        {"coverUrl", coverUrl},
        {"intro", intro},
        {"charset", charset},
        {"type", type},
        {"bookSource", bookSource},
    };
}

Json BookFields::toShortJson() const
{
    return {{"bookUrl", bookUrl}, {"tocUrl", tocUrl}, {"name", name}, {"author", author}, {"kind", kind}, {"type", type}};
}

BookPtr Book::fromJson(const Json& json)
{
    auto book = std::make_shared<Book>();
    try {
        // The decoded text needs a name of its own: it has to outlive the reader that works on it.
        const Json decoded = json.is_string() ? tryJsonDecode(*textOf(json)) : Json();
        RecordReader in(jsonFields::object(json.is_string() ? decoded : json));
        readAll(in, *book);
    } catch (...) {
        // The book was made before the try, so the result is never null. If the reading stops at
        // lastCheckTime, for example, the names and addresses are there, while canUpdate is still
        // 1.
        qWarning().noquote() << "Book.fromJson:" << currentErrorText();
    }
    return book;
}

BookPtr Book::copyWith(const std::optional<QString>& bookUrl, const std::optional<QString>& name) const
{
    // Copying only the base part leaves behind chapters, bookmarks, the parsed source and running
    // tasks; the copy also gets its own set of triedUrls. An empty text that is given does replace
    // the field, only nullopt keeps it.
    BookFields fields = *this;
    fields.bookUrl = bookUrl.value_or(fields.bookUrl);
    fields.name = name.value_or(fields.name);
    return std::make_shared<Book>(std::move(fields));
}

void Book::renewStatusFrom(const BookFields& other)
{
    // Must be asked before the copying below, which overwrites name, renamed and readConfig, all
    // that the site's name is found from.
    const QString siteName = BookNames::ofSite(*this);
    PlaceInBook::copy(other, *this);
    PersonsPart::copy(other, *this);
    // When the last news came to the shelf.
    latestChapterTime = other.latestChapterTime;
    // Puts this edition's own site name back. If this site says B and the other book was called A
    // without being renamed, the name becomes B and A joins the former names. If the reader had
    // renamed it to X, X stays and only the stored site name becomes B.
    BookNames::takeFromSite(*this, siteName);
}

QString Book::fullUrl() const { return NetworkUtils::getAbsoluteURL(origin, bookUrl); }

const QList<qint64>& Book::supportedTypes()
{
    static const QList<qint64> types {0, 1, 2, 3};
    return types;
}

// Works on UTF-16 units in unsigned 32-bit arithmetic, where overflow wraps and right shifts bring
// in zeros; a signed or wider type would give other marks than those already stored. The text "a"
// gives 0x0a2e9442.
qint64 textHash(QStringView text)
{
    quint32 hash = 0;
    for (const QChar unit : text) {
        hash += unit.unicode();
        hash += hash << 10;
        hash ^= hash >> 6;
    }
    hash += hash << 3;
    hash ^= hash >> 11;
    hash += hash << 15;
    // Keeps 30 bits. A result of 0 becomes 1, also for an empty text, so that the default
    // lastCheckCount of 0 never equals the hash of a title.
    hash &= 0x3fffffff;
    return hash == 0 ? 1 : hash;
}

}
