/*
 * Words the question before a deletion and returns the answer of the confirmation on the screen.
 */
#include "settings/ask_to_delete.h"

#include "base/screen.h"
#include "settings/trans.h"

namespace reader {

Task<bool> askToDelete(QString name)
{
    // Up to 60 characters are shown, but 600 are taken before blanks are folded, so that leading
    // blanks don't use up the room and a long script isn't worked through whole.
    constexpr qsizetype longest = 60;
    // Some records have whole scripts for a name.
    const QString words = name.left(10 * longest).simplified();
    const QString shown = words.size() > longest ? words.left(longest) + u'…' : words;
    // A name of nothing but blanks has nothing to show, so the question speaks of a count of 1.
    const QString question
        = shown.isEmpty() ? Trans::tr("common_deleteMany", {{"m", "1"}}) : Trans::tr("common_deleteOne", {{"m", shown}});
    return Screen::shared().confirm(Trans::tr("common_confirmDelete"), question);
}

Task<bool> askToDelete(qsizetype count)
{
    // None gives false, a single one true, both without asking.
    if (count < 2)
        co_return count == 1;
    const QString question = Trans::tr("common_deleteMany", {{"m", QString::number(count)}});
    co_return co_await Screen::shared().confirm(Trans::tr("common_confirmDelete"), question);
}

}
