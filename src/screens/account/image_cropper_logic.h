// Lets the user choose a part of a picture, whose path it is opened with. Hands back the path of the part.
//
// Places are shares of the picture's width and height.
#pragma once

#include "base/page_task.h"
#include "screens/account/picture_theme.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>
#include <QRectF>

namespace reader {

class ImageCropperLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::ThemeData theme MEMBER m_theme CONSTANT)
    Q_PROPERTY(QString file READ file CONSTANT)
    Q_PROPERTY(QRectF part READ part NOTIFY changed)
    Q_PROPERTY(bool canUndo READ canUndo NOTIFY changed)
    Q_PROPERTY(bool canRedo READ canRedo NOTIFY changed)

public:
    QString file() const { return argument<QString>().value_or(QString()); }
    const QRectF& part() const { return m_part; }
    bool canUndo() const { return m_step > 0; }
    bool canRedo() const { return m_step + 1 < m_steps.size(); }

    // Begins with a square in the middle.
    Q_INVOKABLE void begin(double width, double height);
    // Moves the edges within reach, or else all of it.
    Q_INVOKABLE void press(const QPointF& point, const QSizeF& reach);
    Q_INVOKABLE void drag(const QPointF& point);
    Q_INVOKABLE void release();
    Q_INVOKABLE void undo() { goTo(m_step - 1); }
    Q_INVOKABLE void redo() { goTo(m_step + 1); }
    Q_INVOKABLE void crop();

signals:
    void changed();

private:
    void goTo(qsizetype step);
    PageTask<> save();

    const ThemeData m_theme = pictureTheme();
    QRectF m_part {0, 0, 1, 1};
    QList<QRectF> m_steps;
    qsizetype m_step = 0;
    Qt::Edges m_edges;
    bool m_isMoving = false;
    QPointF m_pressed;
    PageTask<> m_saving;
};

}
