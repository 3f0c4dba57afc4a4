#include "base/import_types.h"

namespace reader {

const QList<std::pair<QList<ImportType>, QStringList>>& ImportTypes::extensionTuples()
{
    using enum ImportType;
    static const QList<std::pair<QList<ImportType>, QStringList>> tuples {
        {{source, rule, txtTocRule, rssSource, tts, role, bookList}, {".json"}},
        {{book}, {".txt", ".epub"}},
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
    return {};
}

QStringList ImportTypes::supportedExtensions()
{
    QStringList all;
    for (const auto& tuple : extensionTuples())
        all += tuple.second;
    return all;
}

QString FileExt::extension(const QString& path)
{
    const QString name = path.section(u'/', -1);
    const qsizetype dot = name.lastIndexOf(u'.');
    return dot > 0 ? name.sliced(dot).toLower() : QString();
}

bool FileExt::belongTo(const QString& path, const QStringList& extensions) { return extensions.contains(extension(path)); }

bool FileExt::isImage(const QString& path) { return belongTo(path, ImportTypes::extensions(ImportType::image)); }

bool FileExt::isFont(const QString& path) { return belongTo(path, ImportTypes::extensions(ImportType::font)); }

bool FileExt::isMusic(const QString& path) { return belongTo(path, ImportTypes::extensions(ImportType::music)); }

}
