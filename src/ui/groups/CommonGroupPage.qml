// Groups to choose within another page: CommonGroupPage { logic: page.logic.groups }
import QtQuick
import Reader.Ui

FocusScope {
    id: page

    // A CommonGroupLogic.
    required property CommonGroupLogic logic

    GroupFilter {
        id: field
        color: Theme.surfaceContainerHigh
        logic: page.logic
        width: parent.width - 32
        x: 16
    }
    GroupTiles {
        anchors.bottom: parent.bottom
        anchors.top: field.bottom
        focus: true
        logic: page.logic
        width: parent.width
    }
}
