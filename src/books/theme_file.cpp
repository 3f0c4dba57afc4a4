/*
 * Moves themes between one archive and the app's folders of fonts, pictures and themes. Unpacking
 * first stores the fonts and pictures, notes the name each got, and then writes the theme files
 * with those names. Packing goes the other way: it puts the theme's JSON beside the fonts and
 * pictures that it names. Both find the names in the same way, and their working directories
 * vanish when they return or throw.
 */
#include "books/theme_file.h"

#include "base/archive.h"
#include "base/file_ext.h"
#include "base/save_file.h"
#include "base/task.h"
#include "books/file_copy.h"
#include "settings/own_path.h"

#include <QDir>
#include <QTemporaryDir>

namespace reader {

namespace {

// Changes each name of a font or picture in a theme.
void forEachName(Json& theme, const std::function<void(const char* key, Json& name)>& use)
{
    for (auto& section : theme) {
        if (!section.is_object() || !at(section, "attributes").is_object())
            continue;
        for (const char* key : {"fontFamily", "backgroundImage"}) {
            if (at(section["attributes"], key).is_string())
                use(key, section["attributes"][key]);
        }
    }
}

// Gives the name under which the file lies there now.
QString addTo(const Folder& folder, const QString& file)
{
    const auto isThere = [&](const QString& name) { return haveSameContent(file, folder.filePath(name)); };
    // A name that is taken counts as usable when the file there has the same content. That is why
    // nothing is copied when the name exists.
    const QString name = freeName(folder, QFileInfo(file).fileName(), isThere);
    if (!folder.existsSync(name))
        copyInto(folder, file, name);
    return name;
}

QByteArray read(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw Error(path + u": "_qs + file.errorString());
    return file.readAll();
}

}

ThemeParts unpackTheme(const QString& path, qint64 limit)
{
    const QTemporaryDir parts(Folder::temp().filePath(QStringLiteral("theme-XXXXXX")));
    // The archive lies beside the content folder, so the search below doesn't meet it.
    const QString archive = parts.filePath(QStringLiteral("theme.zip")), content = parts.filePath(QStringLiteral("theme"));
    if (!parts.isValid())
        throw Error(parts.errorString());
    copyFile(path, archive);

    ThemeParts in;
    in.size = extractArchive(archive, content, limit);

    // From the name in the archive to the name in the app's folder.
    QHash<QString, QString> fonts, pictures;
    QStringList themes;
    for (const QString& file : filesBelow(content)) {
        const QString name = QFileInfo(file).fileName();
        if (FileExt::isFont(file))
            fonts[name] = addTo(Folder::font(), file);
        else if (FileExt::isImage(file))
            pictures[name] = addTo(Folder::image(), file);
        else if (FileExt::extension(file) == u".json")
            themes.append(file);
    }
    // Only now are both maps complete, in whatever order the files came.
    for (const QString& file : std::as_const(themes)) {
        // What isn't a JSON object is skipped and not counted. A file that can't be read ends the
        // import, and the fonts and pictures added so far stay.
        auto theme = parseJson(read(file));
        if (!theme || !theme->is_object())
            continue;
        forEachName(*theme, [&](const char* key, Json& name) {
            const auto& names = qstrcmp(key, "fontFamily") == 0 ? fonts : pictures;
            const QString old = textOf(name).value_or(QString());
            if (names.contains(old))
                name = names[old];
        });
        saveFile(Folder::theme().filePath(QFileInfo(file).fileName()), toUtf8(*theme));
        ++in.themes;
    }
    in.fonts = fonts.size();
    in.pictures = pictures.size();
    return in;
}

QString packTheme(const Json& theme, const QString& id)
{
    const QTemporaryDir parts(Folder::temp().filePath(QStringLiteral("theme-XXXXXX")));
    if (!parts.isValid())
        throw Error(parts.errorString());
    const QString name = id + u".json"_qs;
    saveFile(parts.filePath(name), toUtf8(theme));
    QList<ZipFile> files {{parts.filePath(name), name}};

    // A copy with just the sections whose files go along; the packed JSON is still the whole
    // theme.
    Json light = Json::object();
    for (const char* section : {"global", "title", "subTitle", "content", "talk", "firstContent"})
        light[section] = at(theme, section);
    forEachName(light, [&](const char* key, Json& json) {
        const Folder folder = qstrcmp(key, "fontFamily") == 0 ? Folder::font() : Folder::image();
        const QString file = textOf(json).value_or(QString());
        // If title and content both name a.ttf, the second finds it listed, and it is packed once.
        const bool isKnown = std::ranges::count(files, file, &ZipFile::name) > 0;
        if (const QString path = ownPath(folder, file); !isKnown && QFileInfo(path).isFile())
            files.append({path, file});
    });
    // Outside the working directory, so that it outlives this call.
    const QString path = Folder::temp().filePath(u"ZhuTi-"_qs + id + u".theme"_qs);
    writeZip(path, files);
    return path;
}

}
