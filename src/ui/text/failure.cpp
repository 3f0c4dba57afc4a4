/*
 * Turns a caught exception into words for the user. reasonOf throws it again to sort it by type:
 * database errors go through textOf, which picks a translation key by SQLite's result code, a full
 * disk and HTTP errors have texts of their own, and currentErrorText speaks for the rest.
 */
#include "ui/text/failure.h"

#include "base/save_file.h"
#include "net/nm.h"
#include "settings/trans.h"
#include "store/connection.h"

#include <sqlite3.h>

namespace reader {

namespace {

// Null for what only developers understand.
const char* textOf(const store::SqlError& error)
{
    if (error.isTaken())
        return "error_taken";
    switch (error.primaryCode()) {
    case SQLITE_FULL:
        return "error_diskFull";
    case SQLITE_BUSY:
    case SQLITE_LOCKED:
        return "error_libraryInUse";
    case SQLITE_CANTOPEN:
    case SQLITE_PERM:
    case SQLITE_READONLY:
        return "error_libraryNoAccess";
    case SQLITE_IOERR:
        return "error_libraryAway";
    default:
        return nullptr;
    }
}

}

QString reasonOf(const std::exception_ptr& error)
{
    // The pointer has to hold an exception: rethrowing a null one is undefined.
    try {
        std::rethrow_exception(error);
    } catch (const store::SqlError& sql) {
        // Where textOf has no key, the database's own message is shown untranslated.
        const char* text = textOf(sql);
        return text ? Trans::tr(QString::fromLatin1(text)) : sql.message();
    } catch (const DiskFullError&) {
        return Trans::tr("error_diskFull");
    } catch (const HttpError& http) {
        QString text = NM::errorMessageOf(http);
        // An unknown kind gets the raw message on a second line. Others get the status if there
        // was one, so 404 adds " (404)"; a status of 0 adds nothing.
        if (http.kind == HttpErrorKind::unknown)
            text += u'\n' + http.message();
        else if (http.response.status > 0)
            text += u" (%1)"_qs.arg(http.response.status);
        return text;
    } catch (...) {
        return currentErrorText();
    }
}

}
