// Room on the disk for changes that need little themselves. SQLite writes a journal before each change: on a full disk nothing
// could be deleted to make room. A file holds some for that.
#pragma once

#include <QString>

namespace reader::store::SpareRoom {

// Any thread. From now on, unless the disk is nearly full already.
void keepIn(const QString& folder);

// On a full disk, gives the room to this thread. Whoever works for others calls the second one at the end.
void use();
void giveBack();

}
