/*
 * Reads, writes and deletes themes kept as JSON files. save puts a theme into m_waiting and
 * restarts the timer; flush turns what waits into text and hands the writes to run, which takes
 * its turn in m_queue and works on the pool. A theme is matched to its file by the id inside, not
 * by the file's name, so writing and deleting search the folder first.
 */
#include "reader/theme/theme_files.h"

#include "base/save_file.h"
#include "base/user_action.h"
#include "books/file_copy.h"
#include "settings/folder.h"
#include "ui/window/last_tasks.h"

#include <QDir>

namespace reader {

namespace {

// Without an id, or with one that can't name a file, a theme is known by its file's own name.
Json readJson(const QFileInfo& file)
{
    QFile source(file.filePath());
    if (!source.open(QIODevice::ReadOnly))
        throw Error(source.errorString());
    auto json = parseJson(source.readAll());
    if (!json || !json->is_object())
        throw Error(QStringLiteral("no JSON object"));
    const QString id = textOf(at(*json, "id")).value_or(QString());
    // "night.v2.json" without a usable id becomes the theme "night.v2".
    if (id.isEmpty() || id.contains(u'/') || id.contains(u'\\') || id.startsWith(u'.'))
        (*json)["id"] = file.completeBaseName();
    return std::move(*json);
}

// What fails for one file, in reading or in `use`, is logged, and the loop goes on with the next
// file.
void forEachTheme(const std::function<void(const QFileInfo& file, Json json)>& use)
{
    for (const QFileInfo& file : QDir(Folder::theme().directory()).entryInfoList(QDir::Files)) {
        if (file.suffix().toLower() != u"json")
            continue;
        try {
            use(file, readJson(file));
        } catch (...) {
            qWarning().noquote() << "getAllTheme error:" << file.fileName() << currentErrorText();
        }
    }
}

QStringList filesOf(const QString& id)
{
    QStringList files;
    forEachTheme([&](const QFileInfo& file, const Json& json) {
        if (textOf(at(json, "id")) == id)
            files.append(file.filePath());
    });
    return files;
}

void write(const QString& id, const QByteArray& text)
{
    const QStringList known = filesOf(id);
    saveFile(known.isEmpty() ? Folder::theme().filePath(freeName(Folder::theme(), id + u".json"_qs)) : known.first(), text);
    qInfo().noquote() << "saveTheme:" << id;
}

}

ThemeFiles& ThemeFiles::shared()
{
    static ThemeFiles files;
    return files;
}

ThemeFiles::ThemeFiles()
{
    m_rest.setSingleShot(true);
    m_rest.setInterval(std::chrono::seconds(1));
    m_rest.callOnTimeout([this] { start(flush(), QStringLiteral("saving themes")); });
    LastTasks::add(QStringLiteral("saving themes"), [this] { return flush(); });
}

Task<> ThemeFiles::run(std::function<void()> job)
{
    // `own` holds the turn until the job has ended; let go earlier, the next job could run beside
    // it.
    const auto own = co_await m_queue.turn();
    co_await runOnPool(std::move(job));
}

Task<QList<ReaderThemePtr>> ThemeFiles::read()
{
    // Queued ahead of the reading below, so that the waiting changes are in the files by then.
    start(flush(), QStringLiteral("saving themes"));
    const auto themes = std::make_shared<QList<ReaderThemePtr>>();
    co_await run([themes] {
        forEachTheme([&](const QFileInfo&, Json json) {
            const auto theme = std::make_shared<ReaderTheme>(std::move(json));
            ReaderThemeExt::establish(*theme);
            ReaderThemeExt::compatibleWithOld(*theme);
            const auto place = std::ranges::lower_bound(*themes, theme->id(), {}, &ReaderTheme::id);
            if (place == themes->end() || (*place)->id() != theme->id())
                themes->insert(place, theme);
        });
    });
    co_return QList<ReaderThemePtr>(*themes);
}

void ThemeFiles::save(const ReaderThemePtr& theme)
{
    // The basic reader's theme grows from the preferences.
    if (theme->id().startsWith(u"basic"))
        return;
    // A later call replaces the entry and starts the second anew: changes at 0 and 0.6 seconds are
    // written once, at 1.6.
    m_waiting[theme->id()] = theme;
    m_rest.start();
}

Task<> ThemeFiles::flush()
{
    m_rest.stop();
    // The text is made here, before the job goes to the pool, so the job doesn't touch a theme
    // that may still change.
    for (const ReaderThemePtr& theme : std::exchange(m_waiting, {}))
        startForUser(run([id = theme->id(), text = toUtf8(theme->map)] { write(id, text); }), QStringLiteral("common_save"));
    // An empty job behind the writes: its turn comes when they have ended.
    co_await run([] { });
}

Task<> ThemeFiles::remove(QString id)
{
    // Must come first, or the timer could write the theme again after its files are deleted.
    m_waiting.remove(id);
    co_await run([id] {
        for (const QString& path : filesOf(id)) {
            QFile file(path);
            // A file that has vanished in the meantime counts as deleted.
            if (!file.remove() && file.exists())
                throw Error(path + u": "_qs + file.errorString());
        }
    });
    qInfo().noquote() << "removeTheme:" << id;
}

}
