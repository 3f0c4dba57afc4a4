// Answers what the lower libraries ask of the screen with toasts, dialogs and routes.
#pragma once

#include "base/screen.h"

namespace reader {

class AppScreen : public Screen {
public:
    void toast(const QString& message) override;
    Task<bool> confirm(QString title, QString text) override;
    Task<Json> open(QString route, Json arguments) override;
    QString openBookUrl() const override;
};

}
