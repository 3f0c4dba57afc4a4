/*
 * Saves the user's tables as JSON files in a folder of their own and reads them back. Chapters go
 * along only for the books that keptBooks picks, and texts only for some of these. The import
 * takes the files by name, and that order counts: books.json comes before the chapters, and the
 * texts come before chapters.json, whose import looks at which texts are there. A marker in the
 * same folder notes each file that is done, so that a run that was cut off can go on from there.
 * The folder is removed once a run ends without failures.
 */
#include "books/backup/reinstall.h"

#include "base/events.h"
#include "base/file_ext.h"
#include "base/save_file.h"
#include "base/string_ext.h"
#include "books/book_on_read.h"
#include "books/import/import_error.h"
#include "books/import/json_import.h"
#include "model/book_props.h"
#include "model/txt_toc_rule.h"
#include "settings/folder.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/dbm.h"
#include "store/json_export.h"
#include "store/reader_database.h"
#include "store/tables.h"
#include "store/txt_toc_rule_dbm.h"

namespace reader {

namespace {

const QString chaptersFile = QStringLiteral("chapters.json");
const QString textsFile = QStringLiteral("chapter_contents.json");

// Nobody shares these tables: they come back as they were.
const QHash<QString, const store::Layout*> ownTables {
    {"bookmarks.json", &store::tables::bookmarks},
    {"engines.json", &store::tables::engines},
    {"favorites.json", &store::tables::favorites},
    {"interceptors.json", &store::tables::interceptors},
    {"speech_record.json", &store::tables::speechRecord},
};

QString pathOf(const QString& name) { return Folder::reinstall().filePath(name); }

// The books whose chapters nobody could load anew.
struct Kept {
    QStringList finished;
    // The books whose texts are nowhere else, either.
    QStringList lastCopies;
};

// A last copy goes into lastCopies alone, even when it would also count as finished. exportTables
// saves the chapters of both lists, but the texts of lastCopies only.
Task<Kept> keptBooks()
{
    const QList<BookPtr> books = co_await Dbm::book().gets();
    Kept kept;
    for (const BookPtr& book : books) {
        if (BookProps::isLastCopy(book->bookUrl))
            kept.lastCopies += book->bookUrl;
        else if (book->canUpdate == 0 && isNetwork(BookOnRead::family(*book)))
            kept.finished += book->bookUrl;
    }
    co_return kept;
}

// Each rule comes back with enable 0, whatever the file says. The list is parsed completely before
// restoreAll, so a file that holds no list changes no rule.
Task<> importTocRules(QString text)
{
    const auto rules = co_await runOnPool([text] {
        QList<TxtTocRule> rules;
        const auto list = parseJson(text);
        if (!list || !list->is_array())
            throw ImportError("import_failure_damaged");
        for (const Json& entry : *list) {
            rules += TxtTocRule::fromJson(entry);
            rules.last().enable = 0;
        }
        return rules;
    });
    co_await Dbm::txtTocRule().restoreAll(rules);
}

// Chapters that were cut by another contents rule than those of the coming book. Whoever opens the book has it cut anew, if its
// file is there.
Task<> dropOtherCuts(QString books)
{
    // Has to run before books.json is imported, since it compares the coming values with the rows
    // that are still in books. A book with 120 chapters here and 98 in the file loses its
    // chapters; with 120 and the same toc_url in both it keeps them. Only books named like a file
    // in the book folder are touched. Text that isn't valid JSON counts as an empty list and
    // deletes nothing.
    co_await Dbm::dataDatabase()->execute(
        {"DELETE FROM chapters WHERE book_url IN ? AND book_url IN (SELECT book_url "
         "FROM json_each(iif(json_valid(?2), ?2, '[]')) AS coming CROSS JOIN books ON book_url "
         "= json_extract(coming.value, '$.bookUrl') WHERE toc_url <> json_extract(coming.value, '$.tocUrl') "
         "OR total_chapter_num <> json_extract(coming.value, '$.totalChapterNum'))",
            QDir(Folder::book().directory()).entryList(QDir::Files), books});
}

// Gives what of the file could not be imported.
Task<QStringList> importFile(QString name)
{
    const QString path = pathOf(name);
    if (name == chaptersFile) {
        const auto data = Dbm::dataDatabase();
        co_await store::importRows(data, store::tables::chapters, path);
        // The sites have the texts.
        const QStringList cached = co_await Dbm::content().getBookUrls();
        // "chapter_contents.json" sorts before "chapters.json", so books whose texts came along
        // are among the cached ones by now and keep their is_gain.
        co_await data->execute({"UPDATE chapters SET is_gain = 0 WHERE book_url LIKE 'http%' AND book_url NOT IN ?", cached});
    } else if (name == textsFile) {
        co_await store::importRows(Dbm::contentDatabase(), store::tables::chapterContents, path);
    } else if (const store::Layout* table = ownTables.value(name)) {
        co_await store::importRows(Dbm::dataDatabase(), *table, path);
        // One whose chapter has got another number since would be there twice.
        if (table == &store::tables::bookmarks) {
            // Of rows with the same book, time and content the one with the highest rowid stays: a
            // bookmark stored for chapter 12 and again for 13 is left once.
            co_await Dbm::dataDatabase()->execute({"DELETE FROM bookmarks WHERE rowid NOT IN "
                                                   "(SELECT max(rowid) FROM bookmarks GROUP BY book_url, create_at, content)"});
        }
    } else if (name == u"txtTocRules.json") {
        co_await importTocRules(co_await FileExt::getFileContent(path));
    } else {
        const QString text = co_await FileExt::getFileContent(path);
        if (name == u"books.json")
            co_await dropOtherCuts(text);
        const JsonImport import = co_await importJson(text, true);
        if (!import.type)
            throw ImportError("import_failure_damaged");
        co_return import.failures;
    }
    co_return QStringList();
}

}

Task<> Reinstall::exportTables()
{
    const auto data = Dbm::dataDatabase(), content = Dbm::contentDatabase();
    // A table that has become empty writes no file. What was deleted would come along with that of the last backup.
    co_await runOnPool([folder = Folder::reinstall().directory()] { QDir(folder).removeRecursively(); });
    co_await store::exportTablesToJson(*data,
        {"book_groups", "book_sources", "books", "replace_rules", "role_rules", "rssSources", "tts_provider", "txtTocRules",
            "voice"});
    for (const auto& [name, table] : ownTables.asKeyValueRange())
        co_await store::exportRows(*data, *table, {}, pathOf(name));
    const Kept kept = co_await keptBooks();
    co_await store::exportRows(
        *data, store::tables::chapters, store::where("book_url IN ?", kept.finished + kept.lastCopies), pathOf(chaptersFile));
    co_await store::exportRows(
        *content, store::tables::chapterContents, store::where("book_url IN ?", kept.lastCopies), pathOf(textsFile));
}

// The marker appears when importTables has noted its first file. After failures it is removed
// while the JSON files stay, so the folder alone doesn't count as unfinished.
bool Reinstall::isUnfinished() { return QFileInfo::exists(FsEntities::rootPath() + u"/.reinstall/"_qs + marker); }

Task<> Reinstall::importTables()
{
    QFile done(pathOf(marker));
    QByteArray ended = done.open(QIODevice::ReadOnly) ? done.readAll() : QByteArray();
    QStringList failures;
    for (const QString& name : QDir(Folder::reinstall().directory()).entryList({"*.json"}, QDir::Files, QDir::Name)) {
        if (ended.split('\n').contains(name.toUtf8()))
            continue;
        try {
            for (const QString& failure : co_await importFile(name))
                failures += name + u": "_qs + failure;
        } catch (...) {
            qWarning().noquote() << "--> import error:" << name << currentErrorText();
            failures += name + u": "_qs + importFailure();
        }
        // A file is noted whether it came in or failed, so a resumed run doesn't try it again. If
        // the program ends before the note is saved, the file is imported once more: an import has
        // to bear being repeated.
        ended += name.toUtf8() + '\n';
        co_await runOnPool([path = pathOf(marker), ended] { saveFile(path, ended); });
    }
    // Fired after failures too, since the other files may have changed the shelf.
    Event::bus().fire(ShelfEvent {});
    if (failures.isEmpty()) {
        co_await runOnPool([folder = Folder::reinstall().directory()] { QDir(folder).removeRecursively(); });
        co_return;
    }
    // The import would fail again at each start.
    QFile::remove(pathOf(marker));
    throw Error(StringExt::firstLines(failures));
}

}
