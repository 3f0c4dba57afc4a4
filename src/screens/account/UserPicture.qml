// The user's own picture in a circle, or what stands for it.
import QtQuick
import Reader.Ui

NetImage {
    id: picture
    radius: width / 2

    placeholder: Rectangle {
        color: Theme.surfaceContainerHighest
        radius: picture.radius

        Icon {
            anchors.centerIn: parent
            color: Theme.onSurfaceVariant
            name: "person"
            size: picture.width * 0.6
        }
    }
}
