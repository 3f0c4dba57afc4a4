// Lets animations run faster than the clock, for tests that only want to see where they end.
#pragma once

#include <QAnimationDriver>
#include <QTimer>

namespace reader {

// Works from its making on, for all animations of the program.
class QuickMotion : public QAnimationDriver {
public:
    QuickMotion()
    {
        m_steps.setInterval(4);
        m_steps.callOnTimeout([this] { advance(); });
        connect(this, &QAnimationDriver::started, &m_steps, qOverload<>(&QTimer::start));
        connect(this, &QAnimationDriver::stopped, &m_steps, &QTimer::stop);
        install();
    }
    ~QuickMotion() override { uninstall(); }

    qint64 elapsed() const override { return 10 * QAnimationDriver::elapsed(); }

private:
    QTimer m_steps;
};

}
