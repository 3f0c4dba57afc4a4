/*
 * Fills the two lists of a cover picker: image files from the picture folder, and web covers among
 * the exact hits of a search for the book's name. The search run's change signal is connected in
 * onInit, before onReady begins the run, and calls listCovers; an image FileEvent calls
 * listPictures.
 */
#include "screens/change/change_cover_logic.h"

#include "base/events.h"
#include "base/file_ext.h"
#include "base/string_ext.h"
#include "books/import/file_import.h"
#include "settings/folder.h"

#include <QDir>

namespace reader {

void ChangeCoverLogic::onInit()
{
    m_name = StringExt::trim(parameter("book").value_or(QString()));
    m_cover = parameter("cover").value_or(QString());
    connect(&m_run, &SearchRun::changed, this, &ChangeCoverLogic::listCovers);
}

void ChangeCoverLogic::onReady()
{
    listPictures();
    follow<FileEvent>([this](const FileEvent& event) {
        if (event.data == ImportType::image)
            listPictures();
    });
    m_run.begin(m_name, {});
}

void ChangeCoverLogic::importPictures()
{
    start([]() -> Task<> { co_await FileImport::localImportImages(); }(), QStringLiteral("importing pictures"));
}

// Runs at the start and again after an import. The newest files come first, and files that aren't
// images are dropped.
void ChangeCoverLogic::listPictures()
{
    m_pictures = QDir(Folder::image().directory()).entryList(QDir::Files, QDir::Time);
    m_pictures.removeIf([](const QString& name) { return !FileExt::isImage(name); });
    emit picturesChanged();
}

void ChangeCoverLogic::listCovers()
{
    QList<BookPtr> books;
    QSet<QString> seen;
    for (const BookPtr& book : m_run.searcher().exactBooks()) {
        // A hit counts if its cover is a web address not met before: of three hits with covers a,
        // b, a, the first two stay.
        if (book->coverUrl.startsWith(u"http", Qt::CaseInsensitive) && !seen.contains(book->coverUrl)) {
            seen.insert(book->coverUrl);
            books.append(book);
        }
    }
    m_covers.setBooks(books);
}

}
