// The reader's side panel with the table of contents.
import QtQuick
import Reader.Ui
import Reader.Reading

FocusScope {
    id: panel

    required property var logic

    MouseArea {
        anchors.fill: parent
        hoverEnabled: true

        onWheel: wheel => wheel.accepted = true

        Rectangle {
            anchors.fill: parent
            color: Theme.secondaryContainer
        }
    }
    AppText {
        id: title
        Accessible.name: text
        Accessible.role: Accessible.Heading
        color: Theme.primary
        font.pixelSize: 14
        font.weight: Font.Bold
        height: 40
        horizontalAlignment: Text.AlignHCenter
        text: Trans.tr("read_chapters")
        verticalAlignment: Text.AlignVCenter
        width: parent.width
    }
    TocWidget {
        anchors.bottom: parent.bottom
        anchors.left: parent.left
        anchors.right: parent.right
        anchors.top: title.bottom
        color: Theme.secondaryContainer
        focus: true
        logic: panel.logic.toc
        textColor: Theme.primary
    }
}
