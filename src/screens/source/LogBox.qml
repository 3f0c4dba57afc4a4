// A log that can be selected and copied. It stays at its end, unless the user has scrolled up: LogBox { id: log }  log.append(lines)
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

Flickable {
    id: box

    // With the line feed at its end.
    function append(lines) {
        const follows = slide.running || atYEnd || contentHeight <= height;
        text.insert(text.length, lines);
        if (!follows)
            return;
        slide.stop();
        slide.to = Math.max(0, contentHeight - height);
        slide.start();
    }
    function clear() {
        text.clear();
    }

    boundsBehavior: Flickable.StopAtBounds
    clip: true
    contentHeight: text.implicitHeight

    T.ScrollBar.vertical: ScrollLine {
    }

    NumberAnimation {
        id: slide
        duration: 300
        easing.type: Easing.OutQuad
        property: "contentY"
        target: box
    }
    TextEdit {
        id: text
        Accessible.name: Trans.tr("source_debugging_info")
        color: Theme.onSurface
        font.family: Theme.fontFamily
        font.pixelSize: 12
        readOnly: true
        selectByMouse: true
        selectedTextColor: Theme.onPrimary
        selectionColor: Theme.primary
        textFormat: TextEdit.PlainText
        width: box.width
        wrapMode: TextEdit.Wrap
    }
}
