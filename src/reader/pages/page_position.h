// Where the reader stands between its pages, as a number of pages without bounds: 3.5 is halfway from the third to the
// fourth. It is dragged, thrown and animated.
#pragma once

#include <QEasingCurve>
#include <QObject>
#include <QVariantAnimation>

#include <functional>

namespace reader {

class PagePosition : public QObject {
    Q_OBJECT

public:
    explicit PagePosition(QObject* parent = nullptr);

    double page() const { return m_page; }
    bool isMoving() const { return m_animation.state() == QAbstractAnimation::Running; }

    // At once; ends any movement.
    void jumpTo(double page);
    // A new movement takes the place of the old one, whose `done` is not called.
    void animateTo(
        double page, int milliseconds, QEasingCurve::Type curve = QEasingCurve::OutQuad, std::function<void()> done = {});
    void stop();

    // After a drag with this speed, in pages a second: to a whole page, or gliding to rest.
    void settle(double speed, double low, double high);
    void glide(double speed, double low, double high);

signals:
    void moved();
    void movingChanged(bool isMoving);

private:
    void setPage(double page);

    double m_page = 0;
    QVariantAnimation m_animation;
    std::function<void()> m_done;
};

}
