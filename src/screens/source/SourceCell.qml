// A book source or a feed in a list: its name, group and address, and a switch. Lists have thousands: a screenful must come in
// a frame, so it is laid out by hand.
//   SourceCell { editor: page.editor; onOpened: service.toggle(url, !sourceEnabled); onSwitched: … }
import QtQuick
import Reader.Screens
import Reader.Ui

PressArea {
    id: cell

    // A ListEditor.
    required property ListEditor editor
    required property string group
    required property int index
    // How far the first letter of the name makes room for the mark below it.
    property alias lift: icon.lift
    // Below that letter.
    property alias mark: icon.data
    // Buttons at the end.
    property alias more: moreRow.data
    required property string name
    // In the editor's list, of which the view may show a part.
    property int row: index
    required property bool selected
    // Over the switch.
    property alias signs: signRow.data
    required property bool sourceEnabled
    required property string url

    signal opened
    signal switched(bool value)

    Accessible.description: (group === "" ? "" : group + ", ") + url
    Accessible.name: name
    chosen: editor.active && selected
    leftPadding: 8 + check.width
    rightPadding: 8
    role: editor.active ? Accessible.CheckBox : Accessible.Button

    background: Rectangle {
        color: Theme.surfaceContainerLow
        radius: Theme.radius

        StateLayer {
            control: cell
        }
        RecordMark {
            id: check
            editor: cell.editor
            selected: cell.selected
            x: 8
        }
    }
    contentItem: Item {
        TextIcon {
            id: icon
            anchors.verticalCenter: parent.verticalCenter
            anchors.verticalCenterOffset: signRow.height > 0 ? -2 : 0
            text: cell.name
        }
        AppText {
            id: title
            elide: Text.ElideRight
            font.pixelSize: 12
            maximumLineCount: 1
            // Imported names may end with a line feed, which would hide them.
            text: cell.name.replace(/\s+/g, " ")
            width: Math.min(implicitWidth, address.width - (tag.visible ? tag.width + 4 : 0))
            x: 40
            y: Math.round((parent.height - height - address.height) / 2)
        }
        TagWidget {
            id: tag
            anchors.left: title.right
            anchors.leftMargin: 4
            anchors.verticalCenter: title.verticalCenter
            fontSize: 11
            maxWidth: Math.min(0.2 * (cell.width + 32), 100)
            padding: 4
            text: cell.group
            visible: text !== ""
        }
        AppText {
            id: address
            anchors.left: icon.right
            anchors.leftMargin: 8
            anchors.right: toggle.left
            anchors.rightMargin: 8
            anchors.top: title.bottom
            color: Theme.onSurfaceVariant
            elide: Text.ElideMiddle
            font.pixelSize: 11
            maximumLineCount: 1
            text: cell.url
        }
        Row {
            id: signRow
            anchors.bottom: toggle.top
            anchors.left: toggle.left
            spacing: 4
        }
        AppSwitch {
            id: toggle
            Accessible.name: Trans.tr("source_enabled") + ": " + cell.name
            anchors.right: moreRow.left
            anchors.rightMargin: Math.max(0, signRow.width - width)
            anchors.verticalCenter: parent.verticalCenter
            anchors.verticalCenterOffset: signRow.height / 2
            chosen: cell.sourceEnabled
            leftPadding: 4
            rightPadding: 4
            size: 14

            onClicked: cell.switched(!cell.sourceEnabled)
        }
        Row {
            id: moreRow
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
        }
    }

    onClicked: {
        if (editor.active)
            editor.list.toggle(row);
        else
            opened();
    }
}
