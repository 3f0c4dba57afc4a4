// How far a search is. Pressing it pauses the search, or lets it go on.
import QtQuick
import Reader.Screens
import Reader.Ui

PressArea {
    id: status

    required property SearchRun run

    Accessible.name: run.status
    enabled: !run.finished
    implicitHeight: 28

    background: Item {
        Rectangle {
            color: Theme.surfaceContainerHighest
            height: 2
            width: parent.width
        }
        Rectangle {
            color: Theme.primary
            height: 2
            opacity: status.run.finished ? 0 : 1
            width: parent.width * (status.run.finished ? 1 : status.run.progress)

            Behavior on opacity  {
                NumberAnimation {
                    duration: 400
                }
            }
            Behavior on width  {
                NumberAnimation {
                    duration: 200
                }
            }
        }
        StateLayer {
            anchors.topMargin: 2
            control: status
            radius: 0
        }
    }
    contentItem: Item {
        Icon {
            id: icon
            anchors.verticalCenter: text.verticalCenter
            color: text.color
            name: status.run.finished ? "check" : status.run.running ? "pause" : "play_arrow"
            size: 14
            x: 16
        }
        AppText {
            id: text
            anchors.left: icon.right
            anchors.leftMargin: 6
            anchors.right: parent.right
            anchors.rightMargin: 16
            color: status.run.running || status.run.finished ? Theme.onSurfaceVariant : Theme.primary
            elide: Text.ElideRight
            font.pixelSize: 11
            height: parent.height
            text: status.run.status
            verticalAlignment: Text.AlignVCenter
        }
    }

    onClicked: run.toggle()
}
