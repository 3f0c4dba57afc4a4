// Over a list, what it can be narrowed to. Choices hold at once, also those that were cancelled: the list reads them the
// next time that it loads.
//   SlidePanel { direction: "top"; show: page.logic.filtering; FilterPanel { filter: page.logic.filter; onClosed: again => … } }
import QtQuick
import Reader.Ui

FocusScope {
    id: panel

    // A ListFilter.
    required property ListFilter filter

    // `again`: the list is to load.
    signal closed(bool again)

    Accessible.name: Trans.tr("shelf_filter_title")
    Accessible.role: Accessible.Dialog
    implicitHeight: Math.min(0.6 * (Window.height ?? 0), area.contentHeight + buttons.height + 16)

    Keys.onEscapePressed: closed(false)

    Rectangle {
        anchors.fill: parent
        color: Theme.surface
    }
    // Else it would seem to cut the row that it ends on.
    Rectangle {
        anchors.top: parent.bottom
        height: 8
        width: parent.width

        gradient: Gradient {
            GradientStop {
                color: Qt.alpha("black", 0.2)
                position: 0
            }
            GradientStop {
                color: "transparent"
                position: 1
            }
        }
    }
    Rectangle {
        anchors.bottom: parent.bottom
        color: Theme.outlineVariant
        height: 1
        width: parent.width
    }
    // What lies below isn't meant.
    MouseArea {
        acceptedButtons: Qt.LeftButton | Qt.RightButton | Qt.MiddleButton
        anchors.fill: parent

        onWheel: event => event.accepted = true
    }
    ScrollArea {
        id: area
        anchors.bottom: buttons.top
        anchors.left: parent.left
        anchors.leftMargin: 16
        anchors.margins: 8
        anchors.right: parent.right
        anchors.rightMargin: 16
        anchors.top: parent.top

        Repeater {
            model: panel.filter.sections

            ChoiceSection {
                required property int index
                required property var modelData

                choices: modelData.items
                current: panel.filter.chosen[index]
                title: Trans.tr(modelData.title)
                width: parent?.width ?? 0

                onChosen: item => panel.filter.tap(index, item)
            }
        }
    }
    Row {
        id: buttons
        anchors.bottom: parent.bottom
        anchors.right: parent.right
        padding: 8
        rightPadding: 4
        spacing: 8

        AppButton {
            text: Trans.tr("common_reset")

            onClicked: {
                panel.filter.clear();
                panel.closed(true);
            }
        }
        AppButton {
            text: Trans.tr("common_cancel")

            onClicked: panel.closed(false)
        }
        AppButton {
            text: Trans.tr("common_confirm")

            onClicked: panel.closed(true)
        }
    }
}
