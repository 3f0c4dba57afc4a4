/*
 * Builds the text on what a clean-up would delete, with one line for each of the two groups of
 * books that isn't empty.
 */
#include "screens/backup/clean_up_note.h"

#include "settings/num_ext.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/dbm.h"

namespace reader {

Task<QString> cleanUpNote()
{
    if (co_await Dbm::book().isSetAside())
        co_return Trans::tr("backup_clean_kept");
    const auto expired = co_await Dbm::book().expired(), unlinked = co_await Dbm::book().unlinked();
    QStringList lines;
    for (const auto& [what, text] : {std::pair(expired, "backup_clean_books"), {unlinked, "backup_clean_left"}}) {
        if (what.books > 0)
            lines += Trans::tr(text, {{"m", QString::number(what.books)}, {"n", IntExt::byteDescription(what.size) + 'B'}});
    }
    // Some text comes back even with nothing to delete, because DocChoice::cleans() takes an empty
    // note for one that hasn't arrived.
    co_return lines.isEmpty() ? Trans::tr("backup_clean_nothing") : lines.join('\n');
}

}
