// The settings of reading: what their page can't read from the preferences themselves.
#pragma once

#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class ReadSettingLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    // Pairs of colours for text and page, {foreground, background}, and the one in use; -1 for none of them.
    Q_PROPERTY(QVariantList presets READ presets CONSTANT)
    Q_PROPERTY(int preset READ preset WRITE setPreset NOTIFY presetChanged)
    // What opens the page of pictures for the reader's own.
    Q_PROPERTY(QVariant backdrops READ backdrops CONSTANT)

public:
    static QVariantList presets();
    static int preset();
    static void setPreset(int preset);
    static QVariant backdrops();

    // Takes all themes back to how they came.
    Q_INVOKABLE static void resetReader3nd();

signals:
    void presetChanged();

protected:
    void onReady() override;
};

}
