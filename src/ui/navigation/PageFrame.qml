// What most pages consist of: a title bar with back arrow and actions, and the content below it.
//   PageFrame {
//       required property ShelfLogic logic
//       title: Trans.tr("mine_about")
//       actions: IconButton { symbol: "add"; label: Trans.tr("common_add"); onClicked: logic.add() }
//       ListView { anchors.fill: parent; … }
//   }
import QtQuick
import Reader.Ui

FocusScope {
    id: page

    property alias actions: actionRow.data
    property color color: Theme.surface
    default property alias content: body.data
    property bool hasBack: Route.closable ?? false
    // Views before the title.
    property alias leading: leadingRow.data
    property string title
    // Takes the place of the title.
    property alias titleView: titleHolder.data

    Accessible.name: title
    Accessible.role: Accessible.LayeredPane

    Rectangle {
        anchors.fill: parent
        color: page.color
    }
    Item {
        id: bar
        height: 48
        width: parent.width

        IconButton {
            id: backButton
            anchors.verticalCenter: parent.verticalCenter
            color: Theme.onSurface
            label: Trans.tr("common_back")
            symbol: "arrow_back"
            visible: page.hasBack
            width: visible ? implicitWidth : 0
            x: 4

            onClicked: Route.back()
        }
        Row {
            id: leadingRow
            anchors.left: backButton.right
            anchors.verticalCenter: parent.verticalCenter
        }
        Item {
            id: titleHolder
            anchors.fill: titleText
            visible: children.length > 0
        }
        AppText {
            id: titleText
            Accessible.role: Accessible.Heading
            anchors.left: leadingRow.right
            anchors.leftMargin: page.hasBack || leadingRow.width > 0 ? Theme.titleSpacing : 16 - backButton.x
            anchors.right: actionRow.left
            anchors.rightMargin: Theme.titleSpacing
            anchors.verticalCenter: parent.verticalCenter
            elide: Text.ElideRight
            font.pixelSize: 18
            text: page.title
        }
        Row {
            id: actionRow
            anchors.right: parent.right
            anchors.rightMargin: 4
            anchors.verticalCenter: parent.verticalCenter
        }
    }
    Item {
        id: body
        anchors.bottom: parent.bottom
        anchors.top: bar.bottom
        width: parent.width
    }
}
