// What a control is for, after the mouse has rested on it for a while. Made only while it hovers. Who has pressed the
// control knows.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

Loader {
    id: hint

    required property T.AbstractButton control
    property string text

    active: control.hovered && text !== ""

    sourceComponent: T.ToolTip {
        id: bubble

        property bool known: hint.control.down

        closePolicy: T.Popup.NoAutoClose
        delay: 600
        horizontalPadding: 8
        implicitHeight: implicitContentHeight + topPadding + bottomPadding
        implicitWidth: implicitContentWidth + leftPadding + rightPadding
        margins: 8
        parent: hint.control
        text: hint.text
        verticalPadding: 4
        visible: !known
        x: Math.round((parent.width - implicitWidth) / 2)
        y: parent.height + 4

        background: Rectangle {
            color: Theme.inverseSurface
            radius: 4
        }
        contentItem: AppText {
            color: Theme.inverseOnSurface
            font.pixelSize: 12
            text: bubble.text
        }

        Connections {
            function onPressed() {
                bubble.known = true;
            }

            target: hint.control
        }
    }
}
