// A book source in a list: how it last fared, its name, group and address, whether one can discover with it, how fast its
// site answers, and a switch.
//   SourceTile { editor: page.editor; onOpened: list.toggle(url, !sourceEnabled) }
import QtQuick
import Reader.Ui

RecordCell {
    id: tile

    required property bool discovers
    required property string group
    // Buttons at the end.
    property alias more: moreRow.data
    required property string name
    // With the result of the last check.
    property bool showsWeight: true
    required property color signalColor
    required property bool sourceEnabled
    required property string url
    required property color weightColor
    required property string weightLabel

    signal switched(bool value)

    Accessible.description: (showsWeight ? weightLabel + ", " : "") + (group === "" ? "" : group + ", ") + url
    Accessible.name: name
    horizontalPadding: 8

    leading: Item {
        anchors.verticalCenter: parent?.verticalCenter
        height: 36
        width: 32

        TextIcon {
            text: tile.name
        }
        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            color: tile.weightColor
            height: 11
            radius: 3
            visible: tile.showsWeight
            width: Math.min(38, label.implicitWidth + 4)
            y: 25

            AppText {
                id: label
                Accessible.ignored: true
                anchors.centerIn: parent
                color: "white"
                elide: Text.ElideRight
                font.pixelSize: 7
                maximumLineCount: 1
                style: Text.Outline
                styleColor: "#60000000"
                text: tile.weightLabel
                width: Math.min(implicitWidth, 36)
            }
        }
    }
    subtitleView: AppText {
        Accessible.ignored: true
        color: Theme.onSurfaceVariant
        elide: Text.ElideMiddle
        font.pixelSize: 10
        maximumLineCount: 1
        text: tile.url
        // From nothing the row wouldn't grow with the tile.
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
            text: tile.name
            width: Math.min(implicitWidth, parent.width - (tag.visible ? tag.width + 4 : 0))
        }
        TagWidget {
            id: tag
            Accessible.ignored: true
            anchors.verticalCenter: parent.verticalCenter
            fontSize: 9
            padding: 4
            text: tile.group
            visible: tile.group !== ""
        }
    }
    trailing: [
        Column {
            anchors.verticalCenter: parent?.verticalCenter

            Row {
                anchors.horizontalCenter: parent.horizontalCenter
                spacing: 4

                Icon {
                    color: tile.discovers ? "#4caf50" : Theme.outline
                    name: tile.discovers ? "explore" : "explore_off"
                    size: 14
                }
                Icon {
                    color: tile.signalColor
                    name: "signal_cellular_alt"
                    size: 14
                }
            }
            AppSwitch {
                Accessible.name: Trans.tr("source_enabled") + ": " + tile.name
                // The list says when it is stored.
                checkable: false
                checked: tile.sourceEnabled
                leftPadding: 4
                rightPadding: 4
                size: 14

                onClicked: tile.switched(!tile.sourceEnabled)
            }
        },
        Row {
            id: moreRow
            anchors.verticalCenter: parent?.verticalCenter
        }
    ]
}
