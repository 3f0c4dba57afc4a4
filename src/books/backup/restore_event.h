// Fired when a backup, or what a net disk holds, is about to take the place of the library. Whoever holds a book open lets go of
// it: its place would be written over the one that comes.
#pragma once

namespace reader {

struct RestoreEvent { };

}
