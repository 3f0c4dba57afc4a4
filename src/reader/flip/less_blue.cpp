#include "less_blue.h"

#include <QPainter>
#include <QQuickWindow>
#include <QSGRenderNode>
#include <QSGRendererInterface>

namespace reader {

namespace {

class Filter : public QSGRenderNode {
public:
    explicit Filter(QQuickWindow& window) : m_window(window) { }

    void setRect(const QRectF& rect)
    {
        m_rect = rect;
        markDirty(DirtyGeometry);
    }
    QRectF rect() const override { return m_rect; }
    RenderingFlags flags() const override { return BoundedRectRendering; }
    void render(const RenderState* state) override
    {
        auto* painter
            = static_cast<QPainter*>(m_window.rendererInterface()->getResource(&m_window, QSGRendererInterface::PainterResource));
        // What is drawn anew. The rest has lost its blue before.
        painter->setClipRegion(*state->clipRegion());
        painter->setTransform(matrix()->toTransform());
        painter->setCompositionMode(QPainter::CompositionMode_Multiply);
        painter->fillRect(m_rect, QColor::fromRgbF(1, 1, 0.8F));
    }

private:
    QQuickWindow& m_window;
    QRectF m_rect;
};

}

LessBlue::LessBlue(QQuickItem* parent) : QQuickItem(parent) { setFlag(ItemHasContents); }

QSGNode* LessBlue::updatePaintNode(QSGNode* old, UpdatePaintNodeData* data)
{
    auto* filter = old ? static_cast<Filter*>(old) : new Filter(*window());
    filter->setRect(boundingRect());
    return filter;
}

}
