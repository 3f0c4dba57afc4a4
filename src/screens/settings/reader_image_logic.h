// The page on which the pictures behind the reader's pages are chosen, or those behind the program's.
#pragma once

#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class ReaderImageLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    // Where a picture can lie, each with its `title`, whether it is for the `dark` theme, and the preference `pref`.
    Q_PROPERTY(QVariantList places READ places CONSTANT)

public:
    QVariantList places() const;
};

}
