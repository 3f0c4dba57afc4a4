/*
 * Sorts the arguments of a start into web addresses and absolute file paths, and imports them once
 * there is a window. Links may come at any time before that: imports wait on one shared Deferred
 * until windowStands() resolves it. Addresses then go first, files after them.
 */
#include "application_links.h"

#include "books/import/file_import.h"
#include "screens/home/home_logic.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "ui/navigation/get_navigation_ext.h"

#include <QFileInfo>
#include <QUrl>

namespace reader {

namespace {

bool isAddress(const QString& link)
{
    static const QStringList schemes {u"http"_qs, u"https"_qs, u"ftp"_qs, u"ftps"_qs};
    // QUrl puts the scheme in lower case, so one written in capitals counts too.
    return schemes.contains(QUrl(link).scheme());
}

Deferred<>& window()
{
    static Deferred<> stands;
    return stands;
}

// Who opens a book wants to read it. Several are on the shelf.
Task<> openFiles(QStringList files)
{
    const ImportReport report = co_await FileImport::dealQuietly(files, true);
    const bool isBook = report.books.size() == 1;
    // Of two files where one fails, the report is shown and the single book still opens.
    if (!isBook || report.results.size() > 1 || !report.failures.isEmpty() || !report.unknown.isEmpty())
        FileImport::showReport(report);
    if (isBook)
        co_await GetNavigationExt::gotoRead(co_await Dbm::book().get(report.books.first()));
    else if (!report.books.isEmpty())
        HomeLogic::showShelf();
}

Task<> import(QStringList links)
{
    const Deferred<> stands = window();
    co_await stands;
    QStringList files, addresses;
    for (const QString& link : links)
        (isAddress(link) ? addresses : files).append(link);
    if (!addresses.isEmpty())
        co_await FileImport::importFromUrls(addresses, false);
    if (!files.isEmpty())
        co_await openFiles(files);
}

}

QStringList ApplicationLinks::of(const QStringList& arguments)
{
    QStringList links;
    // The first argument is the program itself. Paths become absolute here because a running
    // program that takes them over may have another working directory.
    for (const QString& argument : arguments.mid(1)) {
        const QUrl url(argument);
        if (isAddress(argument))
            links += argument;
        else if (url.isLocalFile())
            links += url.toLocalFile();
        else if (!argument.startsWith(u'-') || QFileInfo::exists(argument))
            links += QFileInfo(argument).absoluteFilePath();
    }
    return links;
}

void ApplicationLinks::open(const QStringList& links)
{
    if (!links.isEmpty())
        start(import(links), QStringLiteral("importing what the program was started with"));
}

void ApplicationLinks::windowStands() { window().resolve(); }

}
