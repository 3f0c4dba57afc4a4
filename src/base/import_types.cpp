/*
 * Keeps one table that ties kinds of import to file extensions and answers all lookups from it.
 * The row for books is filled from the list of book file types, the others are spelled out here.
 */
#include "base/import_types.h"

#include "base/book_family.h"

namespace reader {

namespace {

QStringList ofBooks()
{
    QStringList extensions;
    for (const BookFileType& type : bookFileTypes)
        extensions += QString::fromLatin1(type.extension);
    return extensions;
}

}

const QList<std::pair<QList<ImportType>, QStringList>>& ImportTypes::extensionTuples()
{
    using enum ImportType;
    // Built on the first call and kept until the program ends, so the reference handed out stays
    // valid.
    static const QList<std::pair<QList<ImportType>, QStringList>> tuples {
        {{source, rule, txtTocRule, rssSource, tts, role, bookList}, {".json"}},
        {{book}, ofBooks()},
        {{font}, {".otf", ".ttf", ".woff", ".woff2", ".eot"}},
        {{image}, {".png", ".jpg", ".jpeg", ".gif", ".bmp", ".wbmp", ".webp"}},
        {{music}, {".aac", ".aif", ".aiff", ".flac", ".m4a", ".mp3", ".mp4", ".oga", ".ogg", ".opus", ".wav", ".wma"}},
        {{onnx}, {".bzip", ".tar", ".bz2"}},
        {{theme}, {".theme"}},
        {{zip}, {".zip"}},
    };
    return tuples;
}

QStringList ImportTypes::extensions(ImportType type)
{
    for (const auto& [types, extensions] : extensionTuples()) {
        if (types.contains(type))
            return extensions;
    }
    // A kind that stands in no row gets an empty list.
    return {};
}

QStringList ImportTypes::supportedExtensions()
{
    // Joined in table order; an extension found in two rows would appear twice.
    QStringList all;
    for (const auto& tuple : extensionTuples())
        all += tuple.second;
    return all;
}

}
