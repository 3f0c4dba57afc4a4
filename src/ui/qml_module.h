// The QML module Reader.Ui: every QML file below src/ui, and the types and objects that C++ gives to QML.
#pragma once

#include <QUrl>

class QQmlEngine;

namespace reader::ui {

// Before the first view is loaded. Loads the fonts of the symbols too. That view is read meanwhile, on a thread of
// Qt's own, when it is named.
void setupQml(QQmlEngine& engine, const QUrl& firstView = {});

}
