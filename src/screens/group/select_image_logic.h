// Lets the user choose one of the imported pictures. Hands back its name, or the empty text when the chosen one was tapped
// again.
#pragma once

#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class SelectImageLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString selected READ selected CONSTANT)

public:
    QString selected() const { return argument<QString>().value_or(QString()); }
};

}
