/*
 * Builds the lists of library parts that the user can tick, one for backups and net disks and one
 * for deleting, and works out sizes and chosen paths from them. An item stands for the files whose
 * paths begin with its path, compared as plain text.
 */
#include "books/backup/doc_item.h"

#include "settings/trans.h"

#include <numeric>

namespace reader {

namespace {

// The word completes the key: "font" leads to "backup_chosen_font" and, in item(), to
// "backup_chosen_fontTips". A new part needs both texts.
QString chosenText(const QString& word) { return Trans::tr("backup_chosen_" + word); }

DocItem item(const char* path, const QString& word)
{
    return {.path = QString::fromLatin1(path), .title = chosenText(word), .tips = chosenText(word + "Tips")};
}

}

QList<DocItem> DocItem::presets()
{
    // Rows that leave out the last two values are checked and can be changed. "data" is checked
    // and readonly, so it is part of every choice.
    const struct {
        const char *path, *word, *verdict;
        bool checked = true;
        bool readonly = false;
    } presets[] {
        {"data", "data", "required", true, true},
        {"PrefsBox", "settings", "recommended"},
        {"book", "book", "loose"},
        {"content", "content", "notRecommended", false},
        {"download", "download", "notRecommended", false},
        {"font", "font", "recommended"},
        {"image", "image", "recommended"},
        {"music", "music", "recommended"},
        {"onnx", "onnx", "notRecommended", false},
        {"theme", "theme", "recommended"},
        {".cookies", "cookies", "recommended"},
    };
    QList<DocItem> items;
    for (const auto& preset : presets) {
        DocItem each = item(preset.path, preset.word);
        each.tips += u", "_qs + chosenText(preset.verdict);
        each.checked = preset.checked;
        each.readonly = preset.readonly;
        items += each;
    }
    return items;
}

QList<DocItem> DocItem::managePresets()
{
    QList<DocItem> items {item("data", "data"), item("PrefsBox", "settings"), item("content", "content")};
    for (DocItem& each : items)
        each.readonly = true;
    // Here the path is also the word for the texts. The three parts above are readonly and, after
    // the last loop, unchecked, so the user can't choose them for deleting.
    for (const char* path : {"book", "download", "font", "image", "music", "onnx", "theme"})
        items += item(path, path);
    items += item(".cookies", "cookies");
    for (DocItem& each : items)
        each.checked = false;
    return items;
}

qint64 DocItem::sizeOf(const QString& path, const QList<LibraryFile>& files)
{
    // The sum starts as qint64, since its type follows the start value and a plain 0 would make it
    // an int.
    return std::accumulate(files.begin(), files.end(), qint64(0),
        [&](qint64 size, const LibraryFile& file) { return file.path.startsWith(path) ? size + file.size : size; });
}

QStringList DocItem::checkedPaths(const QList<DocItem>& items)
{
    QStringList paths;
    for (const DocItem& each : items) {
        if (each.checked)
            paths += each.path;
    }
    return paths;
}

}
