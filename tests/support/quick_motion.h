// Lets animations run faster than the clock, for tests that only want to see where they end; or slower, for those that must be
// there in the middle.
#pragma once

#include <QAnimationDriver>
#include <QTimer>

namespace reader {

// Works from its making on, for all animations of the program.
class QuickMotion : public QAnimationDriver {
public:
    explicit QuickMotion(double speed = 10) : m_speed(speed)
    {
        m_steps.setInterval(4);
        m_steps.callOnTimeout([this] { advance(); });
        connect(this, &QAnimationDriver::started, &m_steps, qOverload<>(&QTimer::start));
        connect(this, &QAnimationDriver::stopped, &m_steps, &QTimer::stop);
        install();
    }
    ~QuickMotion() override { uninstall(); }

    qint64 elapsed() const override { return qint64(m_speed * double(QAnimationDriver::elapsed())); }

private:
    const double m_speed;
    QTimer m_steps;
};

}
