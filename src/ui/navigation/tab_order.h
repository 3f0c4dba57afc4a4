// Where the Tab key leads: along the rows of a list. Lists make their cells in any order, and keep those that have scrolled away
// for later.
#pragma once

class QQuickItem;

namespace reader::TabOrder {

// Puts the cells of all lists in the page into the order of their rows.
void arrange(QQuickItem* page);
// Null when there is nothing else.
QQuickItem* next(QQuickItem* focus, bool forward);

}
