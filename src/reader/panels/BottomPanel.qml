// A panel that comes in from the bottom: the way back, a title, and below them its content, made between the frames.
//   BottomPanel { title: …; actions: SmallButton { … }  ThemeAttributes { … } }
import QtQuick
import Reader.Reading
import Reader.Ui

Item {
    id: panel

    // Buttons at the end of the title's line.
    property alias actions: actionRow.data
    default property Component content
    required property Reader3rdLogic logic
    property alias opaqueness: ground.opaqueness
    property string title
    // Takes the place of the title.
    property alias titleView: titleHolder.data

    implicitHeight: 0.6 * Window.height

    PanelGround {
        id: ground
        anchors.fill: parent
        shadowAbove: true
    }
    Item {
        id: bar
        height: 44
        width: parent.width

        IconButton {
            id: backButton
            anchors.verticalCenter: parent.verticalCenter
            color: Theme.primary
            label: Trans.tr("common_back")
            symbol: "keyboard_arrow_down"
            x: 4

            onClicked: panel.logic.panel.back()
        }
        // The title stands in the middle while there is room.
        Item {
            id: titleHolder

            readonly property real side: Math.max(backButton.width, actionRow.width) + 8
            readonly property bool wide: bar.width > 2 * side + 120

            anchors.left: parent.left
            anchors.leftMargin: wide ? side : backButton.width + 8
            anchors.right: parent.right
            anchors.rightMargin: wide ? side : actionRow.width + 8
            height: parent.height
        }
        AppText {
            Accessible.role: Accessible.Heading
            anchors.fill: titleHolder
            color: Theme.primary
            elide: Text.ElideRight
            horizontalAlignment: Text.AlignHCenter
            text: panel.title
            verticalAlignment: Text.AlignVCenter
            visible: text !== ""
        }
        Row {
            id: actionRow
            anchors.right: parent.right
            anchors.rightMargin: 4
            anchors.verticalCenter: parent.verticalCenter
        }
    }
    Loader {
        anchors.bottom: parent.bottom
        anchors.top: bar.bottom
        asynchronous: true
        sourceComponent: panel.content
        width: parent.width
    }
}
