// The small cross in the corner of sheets and panels.
import QtQuick
import Reader.Ui

IconButton {
    anchors.margins: 4
    anchors.right: parent.right
    anchors.top: parent.top
    iconSize: 14
    label: Trans.tr("common_close")
    padding: 5
    symbol: "close"
}
