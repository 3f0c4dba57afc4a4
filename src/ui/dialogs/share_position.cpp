/*
 * Gives a sharing panel its anchor rectangle in the scene, with a fallback when there is no item.
 */
#include "ui/dialogs/share_position.h"

#include <QQuickItem>

namespace reader {

std::optional<QRectF> rectOfWidgetKey(const QQuickItem* item)
{
    return item ? std::optional(item->mapRectToScene(item->boundingRect())) : std::nullopt;
}

QRectF getSharePosition(const QQuickItem* item, const QSizeF& window)
{
    const QRectF rect = rectOfWidgetKey(item).value_or(QRectF(window.width() / 2 - 40, window.height() - 100, 80, 40));
    // An item partly off the top or left is moved to 0, and an empty one still gets a size of 1 by
    // 1.
    return {std::max(0.0, rect.left()), std::max(0.0, rect.top()), std::max(1.0, rect.width()), std::max(1.0, rect.height())};
}

}
