// The QML module Reader.Ui: every QML file below src/ui, and the types and objects that C++ gives to QML.
#pragma once

class QQmlEngine;

namespace reader::ui {

// Before the first view is loaded. Loads the fonts of the symbols too.
void setupQml(QQmlEngine& engine);

}
