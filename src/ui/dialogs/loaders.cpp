#include "ui/dialogs/parts.h"

namespace reader {

QQuickItem* Parts::last(QQuickItem* view)
{
    if (!view)
        return nullptr;
    const QList<QQuickItem*> children = view->childItems();
    for (auto child = children.crbegin(); child != children.crend(); ++child) {
        if (QQuickItem* part = last(*child))
            return part;
    }
    const bool isLoader = view->inherits("QQuickLoader") && view->property("asynchronous").toBool();
    return isLoader && view->property("active").toBool() ? view : nullptr;
}

}
