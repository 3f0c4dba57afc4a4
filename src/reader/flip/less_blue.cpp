/*
 * Multiplies what lies beneath by a pale yellow, which keeps red and green and cuts blue to 0.8.
 */
#include "reader/flip/less_blue.h"

#include "reader/flip/straight_node.h"

namespace reader {

// Without this flag Qt Quick never calls updatePaintNode.
LessBlue::LessBlue(QQuickItem* parent) : QQuickItem(parent) { setFlag(ItemHasContents); }

QSGNode* LessBlue::updatePaintNode(QSGNode* old, UpdatePaintNodeData* data)
{
    if (!old) {
        old = new StraightNode(*this, {}, [this](QPainter* painter) {
            painter->setCompositionMode(QPainter::CompositionMode_Multiply);
            painter->fillRect(boundingRect(), QColor::fromRgbF(1, 1, 0.8F));
        });
    }
    old->markDirty(QSGNode::DirtyGeometry);
    return old;
}

}
