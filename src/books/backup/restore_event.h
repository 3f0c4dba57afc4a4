// Fired when a backup is about to take the place of the library, after which the program ends. Whoever holds a book open lets go
// of it: its place would be written over the restored one.
#pragma once

namespace reader {

struct RestoreEvent { };

}
