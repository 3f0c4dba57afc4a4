// A symbol over a short text, for panels at the window's foot:
//   PanelButton { symbol: "delete"; label: Trans.tr("common_delete"); enabled: logic.count > 0; onClicked: … }
import QtQuick
import Reader.Ui

PressArea {
    id: button

    // A number beside the symbol.
    property int badge: 0
    // A ring turns around the symbol.
    property bool busy: false
    // Closes the sheet before it acts.
    property bool closeFirst: false
    property bool filled: false
    // Takes the place of the symbol.
    property alias iconView: iconHolder.data
    property string label
    property string symbol

    Accessible.description: badge > 0 ? badge : ""
    Accessible.name: label
    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    implicitWidth: 64
    opacity: faded ? 0.38 : 1
    verticalPadding: 8

    background: Rectangle {
        color: "transparent"
        radius: Theme.radius

        StateLayer {
            control: button
        }
        // Thousands may be selected: a ground of its own would be larger than the symbol.
        AppText {
            color: Theme.primary
            font.pixelSize: 11
            font.weight: Font.Bold
            text: button.badge
            visible: button.badge > 0
            x: parent.width / 2 + 10
            y: 3
        }
    }
    contentItem: Column {
        spacing: 4

        Item {
            id: iconHolder
            anchors.horizontalCenter: parent.horizontalCenter
            height: 16
            width: 16

            Icon {
                filled: button.filled
                name: button.symbol
                size: 16
                visible: iconHolder.children.length === 2
            }
            ProgressRing {
                anchors.centerIn: parent
                running: button.busy
                visible: button.busy
                width: 26
            }
        }
        AppText {
            elide: Text.ElideRight
            font.pixelSize: 11
            horizontalAlignment: Text.AlignHCenter
            maximumLineCount: 2
            text: button.label
            width: parent.width
            wrapMode: Text.Wrap
        }
    }

    // Comes before what the owner does on a click.
    onClicked: {
        if (closeFirst)
            Navigator.close();
    }

    Hint {
        control: button
        text: button.contentItem.children[1].truncated ? button.label : ""
    }
}
