// The page on which a font is chosen: for the reader, or with the argument true for the whole program.
#pragma once

#include "settings/prefs_read_layout.h"
#include "settings/prefs_system.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class ReaderFontLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    // The preference that holds it.
    Q_PROPERTY(QString pref READ pref CONSTANT)

public:
    QString pref() const
    {
        return argument<bool>().value_or(false) ? PrefsSystem::globalFontName.key() : PrefsReadLayoutOld::fontName.key();
    }
};

}
