// What the lower libraries ask of the screen. The user interface fills it at start-up; until then, and in tests,
// toasts go to the log and questions are answered with no.
#pragma once

#include "base/json.h"
#include "base/task.h"

#include <QString>

namespace reader {

class Screen {
public:
    virtual ~Screen() = default;

    // A short message that goes by itself.
    virtual void toast(const QString& message);
    // The same, for 10 s.
    virtual void longToast(const QString& message);
    // A question with yes and no.
    virtual Task<bool> confirm(QString title, QString text);
    // Opens a route with its arguments; gives what the page handed back when it closed, or null.
    virtual Task<Json> open(QString route, Json arguments);
    // The book open in the reader; empty when none is.
    virtual QString openBookUrl() const;

    static Screen& shared();
    static void setShared(std::unique_ptr<Screen> screen);
};

}
