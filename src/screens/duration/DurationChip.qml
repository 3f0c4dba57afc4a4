// A number that leads to more: DurationChip { label: "Read"; number: 5; unit: "books"; onClicked: … }
import QtQuick
import Reader.Ui

PressArea {
    id: chip

    property string label
    property int number: 0
    property string unit

    Accessible.name: label + " " + number + " " + unit
    horizontalPadding: 8
    implicitHeight: 36
    implicitWidth: implicitContentWidth + leftPadding + rightPadding

    background: Rectangle {
        color: Theme.surfaceContainerLow
        radius: Theme.radius

        StateLayer {
            control: chip
        }
    }
    contentItem: Row {
        spacing: 6

        AppText {
            anchors.baseline: figure.baseline
            text: chip.label
        }
        AppText {
            id: figure
            anchors.verticalCenter: parent.verticalCenter
            font.pixelSize: 20
            text: chip.number
        }
        AppText {
            anchors.baseline: figure.baseline
            text: chip.unit
        }
        Icon {
            anchors.verticalCenter: parent.verticalCenter
            color: Theme.outline
            name: "chevron_right"
            size: 16
        }
    }
}
