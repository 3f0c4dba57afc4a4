/*
 * Starts a search from the page's parameters and opens what the user presses. onInit() must come
 * first: it makes the trimmed keyword the tag, which onReady() searches for and press() passes on
 * so that the page for several books can find this one.
 */
#include "screens/search/result_logic.h"

#include "base/string_ext.h"
#include "settings/prefs_other.h"
#include "ui/navigation/navigator.h"

namespace reader {

bool ResultLogic::isGrid() const { return PrefsOther::searchGrid(); }
void ResultLogic::setGrid(bool grid) { PrefsOther::searchGrid.set(grid); }

void ResultLogic::press(int row)
{
    const QList<BookPtr> books = m_run.hits()->booksAt(row);
    if (books.size() > 1)
        Navigator::shared().open(QStringLiteral("/resultMore"), QVariant::fromValue(books), {{"tag", tag()}});
    else if (!books.isEmpty())
        m_actions.open(QVariant::fromValue(books.first()));
}

void ResultLogic::onInit() { setTag(StringExt::trim(parameter("keyword").value_or(QString()))); }

void ResultLogic::onReady()
{
    keep(PrefsOther::searchGrid.onChange([this] { emit gridChanged(); }));
    SearchChoice choice;
    choice.specify = StringExt::trim(parameter("specify").value_or(QString())) == u"true";
    // "0,2" gives the types 0 and 2. A missing parameter splits into one empty part, which is no
    // number, so the types stay empty.
    for (const QString& type : parameter("types").value_or(QString()).split(u',')) {
        bool isNumber = false;
        const qint64 number = type.toLongLong(&isNumber);
        if (isNumber)
            choice.types.append(number);
    }
    m_run.begin(tag(), choice);
}

}
