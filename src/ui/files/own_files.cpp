/*
 * Lists the files of one import type from that type's folder and lets the user add or remove some.
 * Setting the kind subscribes to file events and loads the list; each later event of the same type
 * loads it again. Removing a file ends in such an event, so the list is never edited directly.
 */
#include "ui/files/own_files.h"

#include "base/enum_names.h"
#include "base/events.h"
#include "base/file_ext.h"
#include "base/import_types.h"
#include "base/user_action.h"
#include "settings/folder.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "ui/dialogs/import_dialog.h"

#include <QDir>

namespace reader {

namespace {

Folder folderOf(ImportType type)
{
    if (type == ImportType::music)
        return Folder::music();
    return type == ImportType::font ? Folder::font() : Folder::image();
}

// For a picture, the question also tells how many books use it as their cover, if any do.
Task<QString> questionOf(ImportType type, QString name)
{
    if (type != ImportType::image)
        co_return Trans::tr(type == ImportType::music ? "tts_bgm_delete" : "pref_personalise_font_delete");
    const qint64 books = co_await Dbm::book().countOfCover(name);
    co_return books == 0 ? Trans::tr("pref_personalise_backdrop_delete")
                         : Trans::tr("pref_personalise_backdrop_deleteCover", {{"m", QString::number(books)}});
}

}

QString OwnFiles::kind() const { return enumName(m_type); }

void OwnFiles::setKind(const QString& kind)
{
    // An unknown kind falls back to fonts.
    m_type = enumFromName<ImportType>(kind).value_or(ImportType::font);
    m_following = Event::bus().on<FileEvent>([this](const FileEvent& event) {
        if (event.data == m_type)
            m_reload.now();
    });
    m_reload.now();
}

PageTask<> OwnFiles::load()
{
    // The type is captured by value, so the pool doesn't read the member while setKind() may
    // change it.
    m_names = co_await runOnPool([type = m_type] {
        QStringList names = QDir(folderOf(type).directory()).entryList(QDir::Files, QDir::Time);
        // The folder may hold other files too; those without an extension of this type are left
        // out.
        names.removeIf([&](const QString& name) { return !FileExt::belongTo(name, ImportTypes::extensions(type)); });
        return names;
    });
    emit changed();
}

void OwnFiles::add() const { ImportDialog::open({m_type}); }

void OwnFiles::remove(const QString& name) { startForUser(askAndRemove(m_type, name), QStringLiteral("common_delete")); }

// Static and with its own copies of type and name, so it needs nothing of the list object while it
// waits for the user.
Task<> OwnFiles::askAndRemove(ImportType type, QString name)
{
    const QString question = co_await questionOf(type, name);
    const auto answer = co_await Screen::shared().ask({.title = Trans::tr("common_confirm"),
        .text = question,
        .answers
        = {{Trans::tr("common_cancel"), Question::Tone::quiet}, {Trans::tr("common_confirmDelete"), Question::Tone::danger}}});
    // Answers count from 0 in the order given above: 1 is the deletion, and everything else leaves
    // the file alone.
    if (answer != 1)
        co_return;
    const QString path = folderOf(type).filePath(name);
    co_await runOnPool([path] {
        QFile file(path);
        // A file that is already gone counts as removed. One that is still there throws, and then
        // no event is fired.
        if (!file.remove() && file.exists())
            throw Error(path + u": "_qs + file.errorString());
    });
    Event::bus().fire(FileEvent {path, type});
}

}
