// Where a panel that shares something opens: at the item that the user pressed, or low in the middle of the window.
#pragma once

#include <QRectF>

#include <optional>

class QQuickItem;

namespace reader {

// In window coordinates; none without an item.
std::optional<QRectF> rectOfWidgetKey(const QQuickItem* item);
QRectF getSharePosition(const QQuickItem* item, const QSizeF& window);

}
