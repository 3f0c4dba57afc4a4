// Files and addresses that the program is given when it starts, and by those who start it again while it runs.
#pragma once

#include <QStringList>

namespace reader::ApplicationLinks {

// Of the arguments of a start: files by their absolute path, and web addresses.
QStringList of(const QStringList& arguments);
// Imports them, as soon as the window stands. A single book is opened; several are shown on the shelf.
void open(const QStringList& links);
void windowStands();

}
