// Over a cover: whether it is chosen.
import QtQuick
import Reader.Ui

Rectangle {
    property bool chosen: false

    Accessible.ignored: true
    color: Theme.surface
    height: 20
    radius: 10
    width: 20

    Icon {
        anchors.centerIn: parent
        color: Theme.primary
        filled: parent.chosen
        name: parent.chosen ? "check_circle" : "radio_button_unchecked"
    }
}
