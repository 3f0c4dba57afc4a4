// A box to type up to 10 lines in; more of them scroll. Enter submits them, with Shift it begins a line; with `newLines` it
// always does.
import QtQuick
import Reader.Ui

FocusScope {
    id: box

    property string hint
    property alias inputMethodHints: field.inputMethodHints
    property string label: hint
    // 0 for any.
    property int maximumLength: 0
    property bool newLines: false
    property alias text: field.text
    // To the character.
    readonly property string typed: {
        field.text;
        return Typed.text(field.textDocument);
    }

    signal submitted

    function selectAll() {
        field.selectAll();
    }

    implicitHeight: Math.min(field.implicitHeight, 220) + 16

    Rectangle {
        anchors.fill: parent
        border.color: field.activeFocus ? Theme.primary : Theme.outline
        color: "transparent"
        radius: Theme.radius
    }
    Flickable {
        id: area
        anchors.fill: parent
        anchors.margins: 8
        clip: true
        contentHeight: field.implicitHeight

        TextEdit {
            id: field
            Accessible.name: box.label
            Accessible.role: Accessible.EditableText
            activeFocusOnTab: true
            color: Theme.onSurface
            focus: true
            font.family: Theme.fontFamily
            font.pixelSize: 14
            selectByMouse: true
            selectedTextColor: Theme.onPrimary
            selectionColor: Theme.primary
            textFormat: TextEdit.PlainText
            width: area.width
            wrapMode: TextEdit.Wrap

            Keys.onBacktabPressed: nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)
            Keys.onPressed: event => {
                const isEnter = event.key === Qt.Key_Return || event.key === Qt.Key_Enter;
                event.accepted = isEnter && !box.newLines && !(event.modifiers & Qt.ShiftModifier);
                if (event.accepted && !event.isAutoRepeat)
                    box.submitted();
            }
            // On to the next field; as a character nobody needs it.
            Keys.onTabPressed: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
            // The line in which the user types stays in view.
            onCursorRectangleChanged: {
                const bottom = cursorRectangle.y + cursorRectangle.height;
                area.contentY = Math.max(bottom - area.height, Math.min(area.contentY, cursorRectangle.y));
            }
            onTextChanged: {
                if (box.maximumLength > 0 && length > box.maximumLength)
                    remove(box.maximumLength, length);
            }
        }
        AppText {
            color: Qt.alpha(Theme.onSurface, 0.65)
            elide: Text.ElideRight
            text: box.hint
            visible: field.length === 0 && field.preeditText === ""
            width: area.width
        }
    }
}
