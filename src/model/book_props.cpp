#include "model/book_props.h"

#include "model/record_reader.h"
#include "settings/folder.h"

namespace reader {

namespace {
constexpr auto kPlace = "place";
}

QString BookProps::file(const BookFields& book)
{
    const QString& name = book.bookUrl;
    const bool isPlain = !name.isEmpty() && name != u"." && name != u".." && !name.contains(u'/') && !name.contains(u'\\');
    return isPlain ? Folder::book().filePath(name) : QString();
}

Json BookProps::config(const BookFields& book)
{
    auto config = parseJson(book.readConfig);
    return config && config->is_object() ? std::move(*config) : Json::object();
}

std::optional<qint64> BookProps::charactersRead(const BookFields& book)
{
    const Json config = BookProps::config(book);
    const Json& place = at(config, kPlace);
    const Json& characters = at(place, "characters");
    const bool isHere = at(place, "chapter") == Json(book.durChapterIndex) && at(place, "page") == Json(book.durChapterPos);
    return isHere && characters.is_number_integer() ? std::optional(characters.get<qint64>()) : std::nullopt;
}

void BookProps::setCharactersRead(BookFields& book, std::optional<qint64> characters)
{
    Json config = BookProps::config(book);
    if (!characters && !config.contains(kPlace))
        return;
    if (characters)
        config[kPlace] = {{"chapter", book.durChapterIndex}, {"page", book.durChapterPos}, {"characters", *characters}};
    else
        config.erase(kPlace);
    book.readConfig = toText(config);
}

TextMap BookProps::ttsDice(const QString& json)
{
    const Json dice = parseJson(json).value_or(Json());
    TextMap voices;
    for (const Json& part : dice.is_array() ? dice : Json::array({dice})) {
        if (!part.is_object())
            continue;
        for (const auto& [speaker, voice] : part.items())
            voices[QString::fromStdString(speaker)] = textFormOf(voice);
    }
    return voices;
}

}
