// The QML module Reader.Ui: every QML file below src/ui, and the types and objects that C++ gives to QML.
#pragma once

class QQmlEngine;

namespace reader::ui {

// Called before the first view is made.
void setupQml(QQmlEngine& engine);

// The two halves of `setupQml`. Any thread may load the fonts, those of the symbols among them, while others read the first
// views. A window that is there already would lay out all its texts a second time.
void addTypes(QQmlEngine& engine);
void loadFonts();

// Qt registers a module's types when a view first imports it. The linker would leave them out, since nobody names them.
void keepTypes(void (*registration)());

}
