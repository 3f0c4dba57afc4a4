// The shelf's manage mode: what can be done to the chosen books.
#pragma once

#include "ui/lists/list_editor.h"

#include <qqmlregistration.h>

namespace reader {

class BookList;
class ShelfUpdater;

class ShelfEditor : public reader::ListEditor {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    ShelfEditor(BookList& books, ShelfUpdater& updater);
};

}
