/*
 * Searches an item tree depth first, from the last child back, for an active asynchronous loader.
 */
#include "ui/dialogs/loaders.h"

namespace reader {

QQuickItem* Loaders::last(QQuickItem* view)
{
    if (!view)
        return nullptr;
    const QList<QQuickItem*> children = view->childItems();
    // Children come before the item itself, so the loader returned has no other such loader inside
    // it.
    for (auto child = children.crbegin(); child != children.crend(); ++child) {
        if (QQuickItem* loader = last(*child))
            return loader;
    }
    const bool isLoader = view->inherits("QQuickLoader") && view->property("asynchronous").toBool();
    return isLoader && view->property("active").toBool() ? view : nullptr;
}

}
