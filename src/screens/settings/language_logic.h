// The languages of the program to choose from.
#pragma once

#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class LanguageLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    // {nativeName, englishName} each, and the one in use; -1 for another one.
    Q_PROPERTY(QVariantList languages READ languages CONSTANT)
    Q_PROPERTY(int current READ current WRITE setCurrent NOTIFY currentChanged)

public:
    static QVariantList languages();
    static int current();
    static void setCurrent(int language);

signals:
    void currentChanged();

protected:
    void onReady() override;
};

}
