// How the pages turn.
import QtQuick
import Reader.Ui

BottomPanel {
    id: panel

    readonly property var modes: Prefs.names("flip")
    readonly property int rows: Math.ceil(modes.length / Math.max(1, Math.floor(Window.width / 180)))

    implicitHeight: Math.min(104 + 44 * rows, 0.6 * Window.height)
    title: Trans.tr("pref_read_flip_label")

    actions: IconButton {
        color: Theme.primary
        label: Trans.tr("common_close")
        symbol: "close"

        onClicked: panel.logic.panel.home()
    }

    Item {
        Option {
            pref: "flipVertical"
            text: Trans.tr("pref_read_flip_vertical")
            x: 16
        }
        Option {
            anchors.right: parent.right
            anchors.rightMargin: 16
            pref: "flipReverse"
            text: Trans.tr("pref_read_flip_reverse")
        }
        AdaptiveGrid {
            anchors.fill: parent
            anchors.topMargin: 36
            itemHeight: 36
            model: panel.modes
            padding: 16
            phoneColumns: 2

            delegate: CheckmarkCell {
                required property string modelData

                chosen: Prefs.flip === modelData
                title: Trans.tr("pref_read_flip_" + modelData)

                onTap: Prefs.flip = modelData
            }
        }
    }

    component Option: Row {
        property string pref
        property alias text: label.text

        height: 36
        spacing: 8

        AppText {
            id: label
            anchors.verticalCenter: parent.verticalCenter
            color: Theme.primary
            font.pixelSize: 12
        }
        AppSwitch {
            Accessible.name: label.text
            anchors.verticalCenter: parent.verticalCenter
            chosen: Prefs[parent.pref]
            size: 18

            onClicked: Prefs[parent.pref] = !chosen
        }
    }
}
