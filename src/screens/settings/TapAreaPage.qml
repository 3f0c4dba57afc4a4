// What a tap does in each zone of the reading screen.
import QtQuick
import Reader.Ui

Rectangle {
    color: Theme.surface

    TapAreaWidget {
        anchors.fill: parent

        onClosed: Navigator.close()
    }
}
