// Waits until a window shows what it is going to show.
#pragma once

#include <QElapsedTimer>
#include <QQuickWindow>
#include <QTest>

namespace reader {

// What has changed is drawn, what moved has arrived, and nothing new has been drawn for some turns of the loop. Turns and not
// time: on a busy machine a frame may take longer than any time one would wait for the next. A view that never rests is left
// after the longest time.
inline void settle(QQuickWindow& window, int longest = 3000)
{
    constexpr int quietTurns = 6;
    int turns = 0;
    bool isDrawn = !window.isExposed();
    const auto drawn = QObject::connect(&window, &QQuickWindow::frameSwapped, &window, [&] {
        turns = 0;
        isDrawn = true;
    });
    window.update();
    QElapsedTimer time;
    time.start();
    while ((!isDrawn || turns < quietTurns) && time.elapsed() < longest) {
        ++turns;
        QTest::qWait(10);
    }
    QObject::disconnect(drawn);
}

}
