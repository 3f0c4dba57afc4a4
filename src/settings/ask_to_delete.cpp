#include "settings/ask_to_delete.h"

#include "base/screen.h"
#include "settings/trans.h"

namespace reader {

Task<bool> askToDelete(QString name)
{
    constexpr qsizetype longest = 60;
    // Some records have whole scripts for a name.
    const QString words = name.left(10 * longest).simplified();
    const QString shown = words.size() > longest ? words.left(longest) + u'…' : words;
    if (shown.isEmpty())
        return askToDelete(1);
    return Screen::shared().confirm(Trans::tr("common_confirmDelete"), Trans::tr("common_deleteOne", {{"m", shown}}));
}

Task<bool> askToDelete(qsizetype count)
{
    if (count < 1)
        co_return false;
    const QString question = Trans::tr("common_deleteMany", {{"m", QString::number(count)}});
    co_return co_await Screen::shared().confirm(Trans::tr("common_confirmDelete"), question);
}

}
