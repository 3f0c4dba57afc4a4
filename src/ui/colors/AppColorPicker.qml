// A colour from a preset palette, from the Material colours or of free choice. It fills the room that it is given.
//   AppColorPicker { color: logic.color; onPicked: color => logic.color = color }
import QtQuick
import QtQuick.Layouts
import Reader.Ui

Item {
    id: picker

    property color color: "black"
    // 0 preset, 1 system, 2 custom.
    property int initialIndex: 0

    // At every change. `color` stays as its owner sets it.
    signal picked(color color)
    signal tabChanged(int index)

    implicitHeight: 320
    implicitWidth: 300

    Component.onCompleted: tabs.currentIndex = initialIndex

    PlainTabs {
        id: tabs
        titles: [Trans.tr("color_preset"), Trans.tr("color_system"), Trans.tr("color_custom")]
        width: parent.width

        onTap: index => picker.tabChanged(index)
    }
    StackLayout {
        anchors.bottom: parent.bottom
        anchors.top: tabs.bottom
        currentIndex: tabs.currentIndex
        width: parent.width

        KeepAliveWrapper {
            PaletteColors {
                color: picker.color

                onPicked: color => picker.picked(color)
            }
        }
        KeepAliveWrapper {
            MaterialColors {
                color: picker.color

                onPicked: color => picker.picked(color)
            }
        }
        KeepAliveWrapper {
            HsvColors {
                color: picker.color

                onPicked: color => picker.picked(color)
            }
        }
    }
}
