// The Material colours: on the left the colours, on the right the shades of the one that was pressed last.
import QtQuick
import QtQuick.Controls.Material as M
import Reader.Ui

Row {
    id: picker

    property color color
    property int hue: 0

    signal picked(color color)

    // The colour and the shade that the picker holds, if it is one of these.
    function find() {
        for (let hue = M.Material.Red; hue <= M.Material.BlueGrey; ++hue) {
            if (shadesOf(hue).some(shade => Qt.colorEqual(shade, color)))
                return hue;
        }
        return hue;
    }
    function shadesOf(hue) {
        const shades = [];
        // The last three have no accents.
        const count = hue >= M.Material.Brown ? M.Material.Shade900 : M.Material.ShadeA700;
        for (let shade = M.Material.Shade50; shade <= count; ++shade)
            shades.push(M.Material.color(hue, shade));
        return shades;
    }

    Component.onCompleted: {
        hue = find();
        hues.positionViewAtIndex(hue, ListView.Center);
    }
    onColorChanged: hue = find()

    ListView {
        id: hues
        boundsBehavior: Flickable.StopAtBounds
        clip: true
        height: parent.height
        model: M.Material.BlueGrey - M.Material.Red + 1
        width: 60

        delegate: Item {
            required property int index

            height: 36
            width: 60

            ColorSwatch {
                anchors.centerIn: parent
                chosen: picker.hue === parent.index
                color: M.Material.color(parent.index, M.Material.Shade500)
                height: 25
                radius: 12.5
                width: 25

                onClicked: {
                    picker.hue = parent.index;
                    picker.picked(color);
                }
            }
        }

        // A dialog has its height only later.
        onHeightChanged: positionViewAtIndex(picker.hue, ListView.Center)
    }
    Rectangle {
        color: Theme.outlineVariant
        height: parent.height
        width: 1
    }
    ListView {
        boundsBehavior: Flickable.StopAtBounds
        clip: true
        height: parent.height
        model: picker.shadesOf(picker.hue)
        width: parent.width - 61

        delegate: Item {
            required property color modelData

            height: 42
            width: ListView.view.width

            ColorSwatch {
                anchors.fill: parent
                anchors.leftMargin: 12
                anchors.margins: 4
                anchors.rightMargin: 12
                chosen: Qt.colorEqual(picker.color, color)
                color: modelData
                radius: 6

                onClicked: picker.picked(color)
            }
        }
    }
}
