// Time limits stand still while the user is being asked: who waits for an answer isn't late. All belongs to the interface thread.
#pragma once

#include <QTimer>

#include <chrono>
#include <functional>
#include <optional>

namespace reader {

class TimeLimit {
public:
    explicit TimeLimit(std::function<void()> over);
    ~TimeLimit();
    Q_DISABLE_COPY_MOVE(TimeLimit)

    void start(std::chrono::milliseconds limit);
    void stop();

private:
    friend class ThinkingTime;
    // Stops or goes on, as the questions say.
    void follow();
    static void followAll();

    QTimer m_timer;
    // When it stands still.
    std::optional<std::chrono::milliseconds> m_left;
};

// As long as one lives, a question stands.
class ThinkingTime {
public:
    ThinkingTime();
    ~ThinkingTime();
    Q_DISABLE_COPY_MOVE(ThinkingTime)

    // Whoever leaves the program answers no question any more.
    static void end();
};

}
