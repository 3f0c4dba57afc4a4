// The ground of the sheets that come up from the window's foot; Navigator.openSheet shows them. Dragging it down closes it.
//   SheetFrame { hasHandle: true; AppText { … } AppButton { … } }
// What stands in it is as wide as the sheet. When it is too high, it scrolls.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

Item {
    id: sheet

    property real bottomPadding: padding
    property color color: Theme.surfaceContainerLow
    default property alias content: column.data
    // A cross in the corner.
    property bool hasClose: false
    property bool hasHandle: false
    property real padding: 16
    property real topPadding: padding

    Accessible.role: Accessible.Dialog
    implicitHeight: column.height + topPadding + bottomPadding
    implicitWidth: 500

    Item {
        id: panel
        height: parent.height
        width: parent.width

        Behavior on y  {
            enabled: !drag.active

            NumberAnimation {
                duration: 150
            }
        }

        SheetGround {
            anchors.fill: parent
            color: sheet.color

            DragHandler {
                id: drag
                target: null
                xAxis.enabled: false

                onActiveChanged: {
                    if (!active && panel.y > Math.min(120, sheet.height / 3))
                        sheet.Route.back();
                    if (!active && sheet.Route.open)
                        panel.y = 0;
                }
                onTranslationChanged: panel.y = Math.max(0, translation.y)
            }
        }
        Flickable {
            id: area
            anchors.fill: parent
            boundsBehavior: Flickable.StopAtBounds
            clip: true
            contentHeight: sheet.implicitHeight
            interactive: contentHeight > height

            T.ScrollBar.vertical: ScrollLine {
            }

            FollowFocus {
                area: area
            }
            StretchedColumn {
                id: column
                width: parent.width - 2 * sheet.padding
                x: sheet.padding
                y: sheet.topPadding

                Item {
                    height: 2
                    visible: sheet.hasHandle

                    Rectangle {
                        anchors.horizontalCenter: parent.horizontalCenter
                        color: Theme.outlineVariant
                        height: 2
                        radius: 1
                        width: 80
                    }
                }
            }
        }
        SmallClose {
            visible: sheet.hasClose

            onClicked: sheet.Route.close()
        }
    }
}
