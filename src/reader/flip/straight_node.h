// What an item paints by itself, straight into a window that Qt Quick draws without a graphics card.
#pragma once

#include <QPainter>
#include <QQuickWindow>
#include <QSGRenderNode>
#include <QSGRendererInterface>

#include <functional>

namespace reader {

class StraightNode : public QSGRenderNode {
public:
    StraightNode(const QQuickItem& item, RenderingFlags flags, std::function<void(QPainter*)> paint)
        : m_item(item)
        , m_flags(flags | BoundedRectRendering)
        , m_paint(std::move(paint))
    {
    }
    QRectF rect() const override { return m_item.boundingRect(); }
    RenderingFlags flags() const override { return m_flags; }
    void render(const RenderState* state) override
    {
        QQuickWindow* window = m_item.window();
        auto* painter
            = static_cast<QPainter*>(window->rendererInterface()->getResource(window, QSGRendererInterface::PainterResource));
        // What is drawn anew. The rest stays as it is.
        painter->setClipRegion(*state->clipRegion());
        painter->setTransform(matrix()->toTransform());
        m_paint(painter);
    }

private:
    const QQuickItem& m_item;
    RenderingFlags m_flags;
    std::function<void(QPainter*)> m_paint;
};

}
