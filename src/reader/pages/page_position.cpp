#include "reader/pages/page_position.h"

#include <QSignalBlocker>

#include <cmath>

namespace reader {

namespace {

constexpr int kSettleTime = 220;
// Pages a second from which a throw turns the page, however short the way was.
constexpr double kThrow = 0.5;
// How fast gliding slows down, a second.
constexpr double kFriction = 2.6;

}

PagePosition::PagePosition(QObject* parent) : QObject(parent)
{
    connect(&m_animation, &QVariantAnimation::valueChanged, this, [this](const QVariant& value) { setPage(value.toDouble()); });
    connect(&m_animation, &QVariantAnimation::finished, this, [this] {
        // The last value of an animation may miss a whole page by a hair, and only a whole one counts as arrived.
        setPage(m_animation.endValue().toDouble());
        emit movingChanged(false);
        if (const auto done = std::exchange(m_done, nullptr))
            done();
    });
}

void PagePosition::setPage(double page)
{
    if (page == m_page)
        return;
    m_page = page;
    emit moved();
}

void PagePosition::stop()
{
    m_done = nullptr;
    if (!isMoving())
        return;
    m_animation.stop();
    emit movingChanged(false);
}

void PagePosition::jumpTo(double page)
{
    stop();
    setPage(page);
}

void PagePosition::animateTo(double page, int milliseconds, QEasingCurve::Type curve, std::function<void()> done)
{
    const bool wasMoving = isMoving();
    m_done = nullptr;
    m_animation.stop();
    m_done = std::move(done);
    {
        // One that has run before stands at its end, and would tell of the new end at once.
        const QSignalBlocker blocker(m_animation);
        m_animation.setStartValue(m_page);
        m_animation.setEndValue(page);
        m_animation.setDuration(milliseconds);
        m_animation.setEasingCurve(curve);
    }
    m_animation.start();
    if (!wasMoving)
        emit movingChanged(true);
}

void PagePosition::settle(double speed, double low, double high)
{
    const double page = speed > kThrow ? std::floor(m_page) + 1 : speed < -kThrow ? std::ceil(m_page) - 1 : std::round(m_page);
    animateTo(std::clamp(page, low, high), kSettleTime);
}

void PagePosition::glide(double speed, double low, double high)
{
    const double end = std::clamp(m_page + speed / kFriction, std::min(low, m_page), std::max(high, m_page));
    if (std::abs(end - m_page) < 0.005)
        return jumpTo(m_page);
    // This curve begins three times as fast as it is on average: as fast as the finger was.
    animateTo(end, int(3000 / kFriction), QEasingCurve::OutCubic);
}

}
