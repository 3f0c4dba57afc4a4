// The card of a dialog: title, content and a row of buttons. The navigator centres it and lays the veil below. A content
// that is too high scrolls.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

Rectangle {
    id: dialog

    property alias buttons: buttonRow.data
    default property alias content: body.data
    // What a screen reader says with the title.
    property string question
    property string title

    // Of what has the focus itself, the description is said twice.
    Accessible.description: activeFocus || title === "" ? "" : question
    Accessible.name: [title, activeFocus || title === "" ? question : ""].filter(text => text !== "").join(", ")
    Accessible.role: Accessible.Dialog
    color: Theme.surfaceContainerHigh
    implicitHeight: heading.height + body.height + buttonRow.height + 48
    implicitWidth: 320
    radius: Theme.dialogRadius

    AppText {
        id: heading
        Accessible.role: Accessible.Heading
        bottomPadding: 12
        font.pixelSize: 16
        font.weight: Font.Bold
        height: text === "" ? 0 : implicitHeight
        horizontalAlignment: Text.AlignHCenter
        text: dialog.title
        width: parent.width - 40
        wrapMode: Text.Wrap
        x: 20
        y: 20
    }
    Flickable {
        id: area
        anchors.bottom: buttonRow.top
        anchors.bottomMargin: 16
        anchors.top: heading.bottom
        boundsBehavior: Flickable.StopAtBounds
        clip: interactive
        contentHeight: body.height
        interactive: contentHeight > height
        width: parent.width

        T.ScrollBar.vertical: ScrollLine {
        }

        FollowFocus {
            area: area
        }
        Column {
            id: body
            width: parent.width - 40
            x: 20
        }
    }
    // Below each other when the row is too narrow for them.
    Grid {
        id: buttonRow

        readonly property bool fits: Array.from(children).reduce((sum, button) => sum + button.implicitWidth + spacing, 0) <= dialog.width - 32

        anchors.bottom: parent.bottom
        anchors.bottomMargin: 12
        anchors.right: parent.right
        anchors.rightMargin: 20
        columns: fits ? Math.max(1, children.length) : 1
        horizontalItemAlignment: Grid.AlignRight
        spacing: 8
    }
}
