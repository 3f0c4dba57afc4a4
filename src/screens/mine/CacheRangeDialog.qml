// Which chapters of a book are cached: closes with the first and the last one as a point, or with nothing. An end below 1 means
// all that are missing.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

DialogFrame {
    id: dialog

    // Whatever the slider says.
    property bool all: false
    required property int first
    required property int total

    title: Trans.tr("book_cacheRange")

    buttons: [
        AppButton {
            foreground: Theme.secondary
            opacity: 0.5
            text: Trans.tr("common_cancel")

            onClicked: Route.close()
        },
        AppButton {
            focus: true
            text: Trans.tr("common_confirm")

            onClicked: Route.close(all ? Qt.point(-1, 0) : Qt.point(slider.first.value, slider.second.value))
        }
    ]

    Column {
        spacing: 8
        width: parent.width

        Item {
            height: 20
            width: parent.width

            AppText {
                font.pixelSize: 12
                text: slider.first.value
            }
            AppText {
                anchors.right: parent.right
                font.pixelSize: 12
                text: slider.second.value
            }
        }
        T.RangeSlider {
            id: slider
            Accessible.name: dialog.title
            enabled: !dialog.all
            first.value: dialog.first
            implicitHeight: 32
            opacity: enabled ? 1 : 0.38
            second.value: dialog.total
            snapMode: T.RangeSlider.SnapAlways
            stepSize: 1
            to: Math.max(1, dialog.total)
            width: parent.width

            background: Rectangle {
                color: Theme.surfaceContainerHighest
                height: Theme.trackHeight
                radius: height / 2
                width: slider.width
                y: (slider.height - height) / 2

                Rectangle {
                    color: Theme.primary
                    height: parent.height
                    opacity: 0.5
                    width: slider.second.visualPosition * parent.width - x
                    x: slider.first.visualPosition * parent.width
                }
            }
            first.handle: Thumb {
                node: slider.first
            }
            second.handle: Thumb {
                node: slider.second
            }
        }
        SwitchCell {
            color: "transparent"
            title: Trans.tr("book_cacheUndo")
            value: dialog.all
            width: parent.width

            onChanged: value => dialog.all = value
        }
    }

    component Thumb: Rectangle {
        required property var node

        border.color: Theme.inversePrimary
        border.width: activeFocus ? 3 : 0
        color: Theme.primary
        height: width
        radius: Theme.thumbRadius
        width: 2 * Theme.thumbRadius
        x: node.visualPosition * (slider.width - width)
        y: (slider.height - height) / 2
    }
}
