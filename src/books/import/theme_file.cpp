/*
 * Takes themes with their fonts and pictures out of an archive, and packs one theme with its own
 * into another. Themes refer to such files by bare names, and the library may store a file under a
 * different one; so unpacking puts the files in first, notes their new names, and writes these
 * into each theme before storing it. Both directions work in a temporary folder that goes at the
 * end, and both find the names through the same walk over a theme's sections.
 */
#include "books/import/theme_file.h"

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
    // Sections without attributes, and names that aren't strings, are passed over. `use` gets a
    // reference into the theme, so what it assigns changes the theme itself.
    for (auto& section : theme) {
        if (!section.is_object() || !at(section, "attributes").is_object())
            continue;
        for (const char* key : {"fontFamily", "backgroundImage"}) {
            if (at(section["attributes"], key).is_string())
                use(key, section["attributes"][key]);
        }
    }
}

QByteArray read(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw Error(path + u": "_qs + file.errorString());
    return file.readAll();
}

QString nameOf(const QString& path) { return QFileInfo(path).fileName(); }

// The program may have completed the stored theme since.
bool holds(const Json& stored, const Json& theme)
{
    if (!stored.is_object() || !theme.is_object())
        return stored == theme;
    // Each entry of `theme` must be in `stored`, at any depth of objects; further ones in `stored`
    // don't matter. {"a":1} is held by {"a":1,"b":2}, but not the other way round. Arrays must be
    // equal as a whole.
    const auto entries = theme.items();
    return std::all_of(entries.begin(), entries.end(),
        [&](const auto& entry) { return stored.contains(entry.key()) && holds(stored[entry.key()], entry.value()); });
}

// The stored themes by their ids, which is how the reader tells them apart.
QHash<QString, Json> storedThemes()
{
    QHash<QString, Json> themes;
    for (const QFileInfo& file : QDir(Folder::theme().directory()).entryInfoList({QStringLiteral("*.json")}, QDir::Files)) {
        // A file that isn't a JSON object is skipped. A theme without an id goes by its file's
        // name, as in addTheme.
        if (const auto theme = parseJson(read(file.filePath())); theme && theme->is_object())
            themes.insert(textOf(at(*theme, "id")).value_or(file.completeBaseName()), *theme);
    }
    return themes;
}

// Beside one of the same id that the user has changed, or that is another.
void addTheme(Json theme, const QString& fileName)
{
    const QHash<QString, Json> known = storedThemes();
    const QString id = textOf(at(theme, "id")).value_or(QFileInfo(fileName).completeBaseName());
    QString free = id;
    // The id is changed in the theme before the next comparison, because a copy stored earlier
    // bears the numbered id itself. If "night" is there but differs, the theme becomes "night_1"
    // and is compared with a stored "night_1". So importing the same archive again adds nothing.
    for (int i = 1; known.contains(free); ++i) {
        if (holds(known[free], theme))
            return;
        free = id + '_' + QString::number(i);
        theme["id"] = free;
    }
    // The file's name is made free apart from the id: the two needn't match.
    saveFile(Folder::theme().filePath(freeName(Folder::theme(), fileName)), toUtf8(theme));
}

}

ThemeParts unpackTheme(const QString& path, qint64 limit)
{
    const QTemporaryDir parts(Folder::temp().filePath(QStringLiteral("theme-XXXXXX")));
    const QString archive = parts.filePath(QStringLiteral("theme.zip")), content = parts.filePath(QStringLiteral("theme"));
    if (!parts.isValid())
        throw Error(parts.errorString());
    // The copy is called theme.zip, whatever the name of the file that was given.
    copyFile(path, archive);

    ThemeParts in;
    in.size = extractArchive(archive, content, limit);

    // From the name in the archive to the name in the library.
    QHash<QString, QString> fonts, pictures;
    QStringList themes;
    for (const QString& file : filesBelow(content)) {
        const QString name = nameOf(file);
        if (FileExt::isFont(file))
            fonts[name] = nameOf(addTo(Folder::font(), file, name));
        else if (FileExt::isImage(file))
            pictures[name] = nameOf(addTo(Folder::image(), file, name));
        else if (FileExt::extension(file) == u".json")
            themes.append(file);
    }
    for (const QString& file : std::as_const(themes)) {
        auto theme = parseJson(read(file));
        if (!theme || !theme->is_object())
            continue;
        forEachName(*theme, [&](const char* key, Json& name) {
            const auto& names = qstrcmp(key, "fontFamily") == 0 ? fonts : pictures;
            const QString old = textOf(name).value_or(QString());
            // A name for which the archive brought no file stays as it is.
            if (names.contains(old))
                name = names[old];
        });
        addTheme(*theme, nameOf(file));
        // Counts a theme also when addTheme found it stored already.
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
    // Written before names are gathered, and just as it was given.
    saveFile(parts.filePath(name), toUtf8(theme));
    QList<ZipFile> files {{parts.filePath(name), name}};

    // Serves only to gather names: it holds just the sections whose files go along, and isn't
    // packed itself.
    Json light = Json::object();
    for (const char* section : {"global", "title", "subTitle", "content", "talk", "firstContent"})
        light[section] = at(theme, section);
    forEachName(light, [&](const char* key, Json& json) {
        const Folder folder = qstrcmp(key, "fontFamily") == 0 ? Folder::font() : Folder::image();
        const QString file = textOf(json).value_or(QString());
        // A picture that two sections share is packed once.
        const bool isKnown = std::ranges::count(files, file, &ZipFile::name) > 0;
        // Where no file is found, the theme keeps the name and the archive goes without the file.
        if (const QString path = ownPath(folder, file); !isKnown && QFileInfo(path).isFile())
            files.append({path, file});
    });
    // Beside the temporary folder, not in it, so that the archive is still there when the caller
    // gets its path.
    const QString path = Folder::temp().filePath(u"ZhuTi-"_qs + id + u".theme"_qs);
    writeZip(path, files);
    return path;
}

}
