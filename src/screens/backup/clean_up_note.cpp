#include "screens/backup/clean_up_note.h"

#include "settings/num_ext.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/dbm.h"

namespace reader {

Task<QString> cleanUpNote()
{
    const BookDbm::Expired expired = co_await Dbm::book().expired();
    const Trans::Parameters parameters {
        {"m", QString::number(expired.books)}, {"n", IntExt::byteDescription(expired.size) + 'B'}};
    co_return expired.books > 0 ? Trans::tr("backup_clean_books", parameters) : Trans::tr("backup_clean_nothing");
}

}
