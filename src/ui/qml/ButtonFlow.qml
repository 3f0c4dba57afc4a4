// Lays out equally wide buttons in rows that fill the width.
import QtQuick
import Reader.Ui

Item {
    property real buttonWidth: 64
    default property alias content: flow.data

    implicitHeight: flow.height

    Flow {
        id: flow
        width: parent.width
    }
}
