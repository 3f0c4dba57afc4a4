/*
 * Turns the exception being handled into one message for the user: it is thrown again, and the
 * first handler that matches picks the text.
 */
#include "books/import/import_error.h"

#include "base/archive.h"
#include "base/save_file.h"
#include "base/screen.h"

namespace reader {

QString importFailure()
{
    try {
        // With no exception being handled, this would end the program through std::terminate.
        throw;
    } catch (const ImportError& error) {
        return error.message();
    } catch (const ArchiveError&) {
        return Trans::tr("import_failure_damaged");
    } catch (const EncryptedError&) {
        return Trans::tr("import_failure_encrypted");
    } catch (const DiskFullError&) {
        return Trans::tr("error_diskFull");
    } catch (const UnpackingError&) {
        return Trans::tr("import_failure_size");
    } catch (...) {
        // What the system says stands behind the file's path.
        return Screen::shared().reasonOf(std::current_exception()).section(u": "_qs, -1);
    }
}

}
