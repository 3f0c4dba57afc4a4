/*
 * Derives things from a book's fields: the path of its file, its settings, the places where it was
 * left in reading and listening, and its voices. Both places are kept in the readConfig text
 * beside other settings, so a setter parses the whole, replaces one key and writes it back. A
 * stored place is returned only while it still fits the position that the book or the caller
 * gives.
 */
#include "model/book_props.h"

#include "base/book_family.h"
#include "model/record_reader.h"
#include "settings/own_path.h"
#include "settings/stored.h"

#include <QFileInfo>

namespace reader {

namespace {

// Address and start are required; words and length may be missing.
std::optional<BookProps::Place> placeOf(const Json& json)
{
    const auto url = textOf(at(json, "url"));
    const auto start = Stored<qint64>::read(at(json, "start"));
    if (!url || !start)
        return std::nullopt;
    return BookProps::Place {
        *url, *start, textOf(at(json, "words")).value_or(QString()), Stored<qint64>::read(at(json, "length")).value_or(0)};
}

}

QString BookProps::file(const BookFields& book)
{
    // A link there is the user's own, who keeps novels elsewhere.
    return isPlainName(book.bookUrl) ? Folder::book().filePath(book.bookUrl) : QString();
}

bool BookProps::isLastCopy(const QString& bookUrl)
{
    const QString path = file(BookFields {.bookUrl = bookUrl});
    return familyOfFile(path) != BookFamily::unsupported && !QFileInfo::exists(path);
}

// The result is always an object, so callers can set keys in it at once.
Json BookProps::config(const BookFields& book)
{
    auto config = parseJson(book.readConfig);
    return config && config->is_object() ? std::move(*config) : Json::object();
}

Json BookProps::toJson(const Place& place)
{
    return {{"url", place.chapterUrl}, {"start", place.start}, {"words", place.words}, {"length", place.length}};
}

std::optional<BookProps::Place> BookProps::place(const BookFields& book)
{
    const Json config = BookProps::config(book);
    const Json& place = at(config, "place");
    // A place saved for chapter 3, page 5 gives nothing once the book is on page 6, but counts
    // again on page 5, as it isn't erased.
    const bool isCurrent = at(place, "chapter") == Json(book.durChapterIndex) && at(place, "page") == Json(book.durChapterPos);
    return isCurrent ? placeOf(place) : std::nullopt;
}

void BookProps::setPlace(BookFields& book, const Place& place)
{
    Json config = BookProps::config(book);
    config["place"] = toJson(place);
    // Takes the book's present position, so durChapterIndex and durChapterPos must be set before
    // the call.
    config["place"]["chapter"] = book.durChapterIndex;
    config["place"]["page"] = book.durChapterPos;
    book.readConfig = toText(config);
}

std::optional<BookProps::Place> BookProps::heard(const BookFields& book, double progress)
{
    const Json config = BookProps::config(book);
    const auto place = placeOf(at(config, "heard"));
    // Allows one character of rounding. With length 2000 and start 500, a progress of 0.2503 gives
    // 500.6 and fits; 0.251 gives 502 and doesn't. A finished chapter, at 1, has no next words.
    const bool isCurrent = place && progress < 1 && std::abs(progress * double(place->length) - double(place->start)) <= 1;
    return isCurrent ? place : std::nullopt;
}

void BookProps::setHeard(BookFields& book, const Place& place)
{
    Json config = BookProps::config(book);
    config["heard"] = toJson(place);
    book.readConfig = toText(config);
}

bool BookProps::isUntouched(const BookFields& book)
{
    // A chapter may have no title.
    return book.durChapterIndex == 0 && book.durChapterPos == 0 && book.durChapterTitle.isEmpty() && !place(book);
}

TextMap BookProps::ttsDice(const QString& json)
{
    const Json dice = parseJson(json).value_or(Json());
    TextMap voices;
    // A single object is treated as a list of one. Text that can't be parsed becomes a list
    // holding null, which is skipped, and the map stays empty.
    for (const Json& part : dice.is_array() ? dice : Json::array({dice})) {
        if (!part.is_object())
            continue;
        for (const auto& [speaker, voice] : part.items())
            voices[QString::fromStdString(speaker)] = textFormOf(voice);
    }
    return voices;
}

}
