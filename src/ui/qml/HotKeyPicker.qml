// Shows a hot key and records another one while it has the focus.
import QtQuick
import Reader.Ui

FocusScope {
    id: picker

    property var hotKey

    signal changed(var hotKey)
}
