// For what the program and its views share: the object that lives already, in place of one that QML makes.
//
//   QML_ELEMENT
//   QML_SINGLETON
//   static Toast* create(QQmlEngine*, QJSEngine*) { return sharedObject(Toast::shared()); }
#pragma once

#include <QJSEngine>

class QQmlEngine;

namespace reader {

template <typename T> T* sharedObject(T& object)
{
    QJSEngine::setObjectOwnership(&object, QJSEngine::CppOwnership);
    return &object;
}

}
