// The QML module Reader.Ui: everything in src/ui/qml, and the types and objects that C++ gives to QML.
#pragma once

class QQmlEngine;

namespace reader::ui {

// Before the first view is loaded. Loads the fonts of the symbols too.
void setupQml(QQmlEngine& engine);

}
