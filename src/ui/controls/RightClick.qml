// Lies over a tile or a row and hears its right clicks; all else goes through:
//   BookWidget { id: tile; RightClick { onClicked: … } }
// A TapHandler for them would let the button below take them for clicks of its own.
import QtQuick

MouseArea {
    acceptedButtons: Qt.RightButton
    anchors.fill: parent
}
