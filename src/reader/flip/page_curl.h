// The sheet that is being turned over, with a corner lifted, and the page below it. It has pictures of the pages, taken while
// they rest and again when one changes, and lies over everything else during a turn.
#pragma once

#include "reader/reader3rd_logic.h"

#include <qqmlregistration.h>
#include <QImage>
#include <QPointer>
#include <QQuickItemGrabResult>
#include <QQuickPaintedItem>

namespace reader {

struct SimulationPoint;

class PageCurl : public QQuickPaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::Reader3rdLogic* logic READ logic WRITE setLogic NOTIFY logicChanged REQUIRED)
    Q_PROPERTY(QColor backColor MEMBER m_backColor)

public:
    explicit PageCurl(QQuickItem* parent = nullptr);

    Reader3rdLogic* logic() const { return m_logic; }
    void setLogic(Reader3rdLogic* logic);
    void paint(QPainter* painter) override;

signals:
    void logicChanged();

protected:
    QSGNode* updatePaintNode(QSGNode* node, UpdatePaintNodeData* data) override;
    void itemChange(ItemChange change, const ItemChangeData& data) override;

private:
    struct Picture {
        QImage image;
        // The picture shows the page as it looks now.
        bool isFresh = false;
    };
    void follow();
    void drop(const FlipSlot* slot);
    void takeAgain();
    void takeNext();
    void take(const FlipSlot& slot);
    QImage pictureAt(int place) const;
    void paintFold(QPainter& painter, const SimulationPoint& points) const;

    QPointer<Reader3rdLogic> m_logic;
    QColor m_backColor;
    QHash<const FlipSlot*, Picture> m_pictures;
    QSharedPointer<QQuickItemGrabResult> m_grab;
    QTimer m_later;
    // Whose page is turned: the one in view, or the one before.
    int m_place = 0;
};

}
