// A book source or a feed in a list: its name, group and address, and a switch.
//   SourceCell { editor: page.editor; onOpened: service.toggle(url, !sourceEnabled); onSwitched: … }
import QtQuick
import Reader.Ui

RecordCell {
    id: cell

    required property string group
    // Below the first letter of the name.
    property alias mark: markHolder.data
    // Buttons at the end.
    property alias more: moreRow.data
    required property string name
    // Over the switch.
    property alias signs: signRow.data
    required property bool sourceEnabled
    required property string url

    signal switched(bool value)

    Accessible.description: (group === "" ? "" : group + ", ") + url
    Accessible.name: name
    horizontalPadding: 8

    leading: Item {
        id: markHolder
        anchors.verticalCenter: parent?.verticalCenter
        height: markHolder.children.length > 1 ? 36 : 32
        width: 32

        TextIcon {
            text: cell.name
        }
    }
    subtitleView: AppText {
        Accessible.ignored: true
        color: Theme.onSurfaceVariant
        elide: Text.ElideMiddle
        font.pixelSize: 10
        maximumLineCount: 1
        text: cell.url
        // From nothing the row wouldn't grow with the cell.
        width: Math.max(1, parent?.width ?? 0)
    }
    titleView: Row {
        spacing: 4
        width: Math.max(1, parent?.width ?? 0)

        AppText {
            Accessible.ignored: true
            anchors.verticalCenter: parent.verticalCenter
            elide: Text.ElideRight
            font.pixelSize: 12
            maximumLineCount: 1
            // Imported names may end with a line feed, which would hide them.
            text: cell.name.replace(/\s+/g, " ")
            width: Math.min(implicitWidth, parent.width - (tag.visible ? tag.width + 4 : 0))
        }
        TagWidget {
            id: tag
            Accessible.ignored: true
            anchors.verticalCenter: parent.verticalCenter
            fontSize: 9
            padding: 4
            text: cell.group
            visible: cell.group !== ""
        }
    }
    trailing: [
        Column {
            anchors.verticalCenter: parent?.verticalCenter

            Row {
                id: signRow
                anchors.horizontalCenter: parent.horizontalCenter
                spacing: 4
                visible: children.length > 0
            }
            AppSwitch {
                Accessible.name: Trans.tr("source_enabled") + ": " + cell.name
                // The list says when it is stored.
                checkable: false
                checked: cell.sourceEnabled
                leftPadding: 4
                rightPadding: 4
                size: 14

                onClicked: cell.switched(!cell.sourceEnabled)
            }
        },
        Row {
            id: moreRow
            anchors.verticalCenter: parent?.verticalCenter
        }
    ]
}
