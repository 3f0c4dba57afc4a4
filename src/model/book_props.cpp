#include "model/book_props.h"

#include "model/record_reader.h"
#include "settings/folder.h"

#include <QFileInfo>

namespace reader {

QString BookProps::file(const BookFields& book)
{
    const QString& name = book.bookUrl;
    const bool isPlain = !name.isEmpty() && name != u"." && name != u".." && !name.contains(u'/') && !name.contains(u'\\');
    return isPlain ? Folder::book().filePath(name) : QString();
}

bool BookProps::isLastCopy(const QString& bookUrl)
{
    const QFileInfo info(file(BookFields {.bookUrl = bookUrl}));
    const QString extension = info.suffix().toLower();
    return (extension == u"txt" || extension == u"epub") && !info.exists();
}

Json BookProps::config(const BookFields& book)
{
    auto config = parseJson(book.readConfig);
    return config && config->is_object() ? std::move(*config) : Json::object();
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
