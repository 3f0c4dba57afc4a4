// A labelled text of a form, of one line unless it is `multiline`:
//   FormField { label: Trans.tr("…"); value: logic.name; check: text => text ? "" : "form_nameIsRequired"; onEdited: text => … }
import QtQuick
import Reader.Ui

Column {
    id: field

    // Gives the key of what is wrong with the text; "" for nothing. It is said once the form was checked.
    property var check: text => ""
    property bool checked: false
    property alias hint: box.hint
    property alias inputMethodHints: box.inputMethodHints
    property string label
    property alias maximumLength: box.maximumLength
    property bool multiline: false
    // Below the text.
    property string note
    readonly property string problem: check(text)
    readonly property alias text: box.typed
    // What code fills in.
    property string value
    // Said at once, in place of the note. The form takes the text all the same.
    property string warning

    // The user has changed the text.
    signal edited(string text)
    // With Enter, in one of one line.
    signal submitted

    spacing: 4

    onValueChanged: {
        if (box.typed !== value)
            box.text = value;
    }

    AppText {
        color: Theme.onSurfaceVariant
        font.pixelSize: 12
        text: field.label
        visible: text !== ""
        width: parent.width
        wrapMode: Text.Wrap
    }
    TextBox {
        id: box
        label: field.label
        newLines: field.multiline
        width: parent.width

        onSubmitted: field.submitted()
        onTypedChanged: {
            // Line ends change when a text is filled in: that is no edit.
            if (typed !== field.value.replace(/\r\n?|[\u2028\u2029]/g, "\n"))
                field.edited(typed);
        }
    }
    AppText {
        readonly property bool wrong: field.checked && field.problem !== ""

        color: wrong || field.warning !== "" ? Theme.error : Theme.onSurfaceVariant
        font.pixelSize: 11
        text: wrong ? Trans.tr(field.problem) : field.warning || field.note
        visible: text !== ""
        width: parent.width
        wrapMode: Text.Wrap
    }
}
