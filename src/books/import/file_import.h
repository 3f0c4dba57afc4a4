// Everything that reaches the program as a file: books, lists of sources and rules, fonts, pictures, archives.
#pragma once

#include "base/enums.h"
#include "base/task.h"

#include <QStringList>

namespace reader {

struct ImportResult {
    ImportType type;
    qint64 count = 0;
    // How many of them the user had switched off: they still are.
    qint64 off = 0;
};

// What an import has done, for those who tell it in their own way.
struct ImportReport {
    QList<ImportResult> results;
    // The keys of the books in the library.
    QStringList books;
    // What failed: files, and entries of lists, each with the reason.
    QStringList failures;
    // The names of files in which nothing usable was found.
    QStringList unknown;
    // The user did not want the backup.
    bool isDeclined = false;
    // The user kept what a list would have changed.
    bool isKept = false;
    // The user cancelled: what had come in stays, the rest isn't here.
    bool isCancelled = false;
};

namespace FileImport {

// `alert`: tells that imported replace rules are switched off. `toast`: sums up.
Task<QList<ImportResult>> dealFiles(QStringList paths, bool alert = true, bool toast = true);
// Says nothing itself, but asks about backups, and before a list replaces what is the user's own. `busy`: covers the window
// meanwhile. `isChosen`: the user knows what the files are, so that lists of sources refresh those that are here.
Task<ImportReport> dealQuietly(QStringList paths, bool busy = false, bool isChosen = true);

// Lets the user pick the files.
Task<QList<ImportResult>> localImportFiles(QStringList extensions);
Task<QList<ImportResult>> localImportImages();
// Whether the text is no address, but holds sources or other records itself.
bool isList(const QString& text);
// Downloads the addresses in these texts; each finished file is imported then. Lists come in at once. `isChosen`: the user has
// typed them. Others, as in a QR code, ask before they replace anything.
Task<> importFromUrls(QStringList texts, bool isChosen);
// The same for a file that a page offers, which may not be called as its address says.
Task<> importFromUrl(QString url, QString fileName);

// For those who import with `toast` false and sum up themselves.
void showImportResults(const QList<ImportResult>& results, bool alert = true, bool toast = true);
// Also tells what didn't come in.
void showReport(const ImportReport& report, bool alert = true);
QString messageOfResults(const QList<ImportResult>& results, bool isCancelled = false);

}

}
