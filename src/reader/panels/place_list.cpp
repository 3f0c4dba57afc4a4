/*
 * Keeps a list's keyword and order, telling the views before the rows are filled anew.
 */
#include "reader/panels/place_list.h"

namespace reader {

void PlaceList::setKeyword(const QString& keyword)
{
    if (keyword == m_keyword)
        return;
    m_keyword = keyword;
    emit changed();
    search();
}

void PlaceList::toggleOrder()
{
    m_positive = !m_positive;
    emit changed();
    show();
}

}
