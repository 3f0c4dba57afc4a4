// The shelf's manage mode: what can be done to the chosen books.
#pragma once

#include "ui/lists/list_editor.h"

namespace reader {

class BookList;
class ShelfUpdater;

class ShelfEditor : public ListEditor {
    Q_OBJECT

public:
    ShelfEditor(BookList& books, ShelfUpdater& updater);
};

}
