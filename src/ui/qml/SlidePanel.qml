// Slides its child in from an edge of its parent, and out again: SlidePanel { direction: "bottom"; show: …; Bar { } }
import QtQuick

Item {
    id: panel

    default property Component child
    // "top", "bottom", "left" or "right".
    property string direction: "bottom"
    // The child stays made while it is hidden.
    property bool keepChild: false
    property bool show: false
}
