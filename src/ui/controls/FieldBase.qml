// A line to type in, without background: the ground of the program's text fields.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

T.TextField {
    id: control
    Accessible.name: placeholderText
    // A text that is too long shows its beginning while nobody types.
    autoScroll: activeFocus
    color: Theme.onSurface
    font.family: Theme.fontFamily
    font.pixelSize: 14
    implicitHeight: Math.max(24, contentHeight + topPadding + bottomPadding)
    implicitWidth: 200
    opacity: enabled ? 1 : 0.38
    placeholderTextColor: Qt.alpha(Theme.onSurface, 0.65)
    selectByMouse: true
    selectedTextColor: Theme.onPrimary
    selectionColor: Theme.primary
    verticalAlignment: TextInput.AlignVCenter

    // A key that is held submits once.
    Keys.onPressed: event => event.accepted = event.isAutoRepeat && (event.key === Qt.Key_Return || event.key === Qt.Key_Enter)

    // A copied line brings its end along. Here nobody would see it, and no search finds it. What the program fills in stays: words
    // that are marked in a book may reach over paragraphs.
    onTextEdited: {
        if (!/[\r\n]/.test(text))
            return;
        const line = part => part.replace(/[\r\n]+/g, " ");
        const before = line(text.slice(0, cursorPosition).trim());
        const after = line(text.slice(cursorPosition).replace(/\s+$/, ""));
        remove(0, length);
        insert(0, before + after);
        // The user types on where it was pasted.
        cursorPosition = before.length;
    }

    AppText {
        Accessible.ignored: true
        color: control.placeholderTextColor
        elide: Text.ElideRight
        font: control.font
        height: control.height - control.topPadding - control.bottomPadding
        text: control.placeholderText
        verticalAlignment: control.verticalAlignment
        visible: control.length === 0 && control.preeditText === ""
        width: control.width - control.leftPadding - control.rightPadding
        x: control.leftPadding
        y: control.topPadding
    }
}
