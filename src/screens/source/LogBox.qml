// A log that can be selected and copied. It stays at its end, unless the user has scrolled up:
//   LogBox { id: log }  log.append(lines)
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

ListView {
    id: box

    property bool follows: true

    // With the line feed at its end.
    function append(lines) {
        const last = parts.count - 1;
        const text = last < 0 ? "" : parts.get(last).lines;
        // In parts: a text takes as long to grow as it is long.
        if (last < 0 || text.length > 8000)
            parts.append({
                    "lines": lines
                });
        else
            parts.setProperty(last, "lines", text + lines);
        if (follows)
            Qt.callLater(showEnd);
    }
    function clear() {
        parts.clear();
        follows = true;
    }
    function showEnd() {
        forceLayout();
        positionViewAtEnd();
    }

    boundsBehavior: Flickable.StopAtBounds
    clip: true

    T.ScrollBar.vertical: ScrollLine {
        onPressedChanged: box.follows = box.atYEnd
    }
    delegate: TextEdit {
        required property string lines

        Accessible.name: Trans.tr("source_debugging_info")
        Accessible.readOnly: true
        Accessible.role: Accessible.EditableText
        color: Theme.onSurface
        font.family: Theme.fontFamily
        font.pixelSize: 12
        readOnly: true
        selectByMouse: true
        selectedTextColor: Theme.onPrimary
        selectionColor: Theme.primary
        text: lines.slice(0, -1)
        textFormat: TextEdit.PlainText
        width: box.width
        wrapMode: TextEdit.Wrap
    }
    model: ListModel {
        id: parts
    }

    onMovementEnded: follows = atYEnd
}
