// What a control is for, after the mouse has come to rest on it. A control that appears below a resting mouse doesn't say
// so, nor does one that has just been pressed.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

Loader {
    id: hint

    required property T.AbstractButton control
    property string text

    active: control.hovered && text !== ""
    anchors.fill: parent

    sourceComponent: Item {
        id: visit

        property var entry: null
        property bool wanted: false

        HoverHandler {
            onPointChanged: {
                const place = point.scenePosition;
                if (visit.entry === null)
                    visit.entry = Qt.point(place.x, place.y);
                else if (place.x !== visit.entry.x || place.y !== visit.entry.y)
                    visit.wanted = true;
            }
        }
        Connections {
            function onPressed() {
                bubble.known = true;
            }

            target: hint.control
        }
        T.ToolTip {
            id: bubble

            property bool known: hint.control?.down ?? false

            closePolicy: T.Popup.NoAutoClose
            delay: 600
            horizontalPadding: 8
            implicitHeight: implicitContentHeight + topPadding + bottomPadding
            implicitWidth: implicitContentWidth + leftPadding + rightPadding
            margins: 8
            text: hint.text
            verticalPadding: 4
            visible: visit.wanted && !known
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
        }
    }
}
