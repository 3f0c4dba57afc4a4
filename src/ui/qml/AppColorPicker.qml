// A colour from a preset palette, the Material colours or free choice.
import QtQuick
import Reader.Ui

Item {
    id: picker

    property color color
    // 0 preset, 1 system, 2 custom.
    property int initialIndex: 0

    // At every change; `color` stays as its owner sets it.
    signal picked(color color)
    signal tabChanged(int index)
}
