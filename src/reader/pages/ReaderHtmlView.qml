// A chapter that is a web page.
import QtQuick
import Reader.Ui
import Reader.Reading

Flickable {
    id: view

    required property bool atEnd
    required property bool inView
    required property Reader3rdLogic logic
    required property var page

    // Where the character begins that is there.
    function characterAt(point) {
        const place = offsetAt(point);
        const inside = text.mapFromItem(view, point);
        const edge = text.positionToRectangle(place);
        // A line that wraps ends where the next one begins.
        const isBefore = edge.y > inside.y || (inside.x < edge.x && text.positionToRectangle(place - 1).y === edge.y);
        return place > 0 && isBefore ? place - 1 : place;
    }
    // Places are characters.
    function heightOf(place) {
        return place > 0 ? text.positionToRectangle(place).y : 0;
    }
    function isComing() {
        return false;
    }
    function markSelection() {
        const selection = logic.selection;
        if (selection.exists && selection.chapter === page.chUrl)
            text.select(selection.from, selection.to);
        else
            text.deselect();
    }
    function offsetAt(point) {
        const place = text.mapFromItem(view, point);
        return text.positionAt(place.x, place.y);
    }
    function placeAt(y) {
        return text.positionAt(0, y + 1);
    }
    // Around what is selected, as far as it is in view.
    function selectionRect() {
        const first = text.positionToRectangle(text.selectionStart);
        const last = text.positionToRectangle(text.selectionEnd);
        const isOneLine = first.y === last.y;
        const top = Math.max(0, Math.min(first.y - contentY, height));
        const bottom = Math.max(top, Math.min(last.y + last.height - contentY, height));
        return Qt.rect(isOneLine ? first.x : 0, top, isOneLine ? last.x - first.x : width, bottom - top);
    }
    // Line breaks and pictures have signs of their own in rich text.
    function shownText() {
        return text.getText(0, text.length).replace(/[\u2028\u2029]/g, "\n").replace(/[\u00A0\uFFFC]/g, " ");
    }
    // The first line that isn't cut there.
    function wholeFrom(y) {
        const line = text.positionToRectangle(text.positionAt(0, y));
        return line.y < y && line.height < height / 2 ? line.y + line.height : y;
    }

    boundsBehavior: Flickable.StopAtBounds
    clip: true
    contentHeight: text.implicitHeight
    contentWidth: width
    flickableDirection: Flickable.VerticalFlick

    TextEdit {
        id: text
        // Presses are the page's, but for those on links.
        enabled: false
        readOnly: true
        selectedTextColor: html.color
        selectionColor: Qt.alpha(Theme.primary, 0.3)
        text: html.text
        textFormat: TextEdit.RichText
        width: view.width
        wrapMode: TextEdit.Wrap
    }
    MouseArea {
        anchors.fill: text

        onClicked: mouse => html.openLink(text.linkAt(mouse.x, mouse.y))
        onPressed: mouse => mouse.accepted = text.linkAt(mouse.x, mouse.y) !== ""
    }
    HtmlText {
        id: html
        logic: view.logic
        page: view.page

        // Another text begins without a selection.
        onChanged: Qt.callLater(view.markSelection)
    }
    Repeater {
        model: html.pictures

        Image {
            required property string modelData

            asynchronous: true
            source: modelData
            visible: false

            onStatusChanged: {
                if (status === Image.Ready)
                    html.addPicture(modelData, Math.min(implicitWidth, view.width));
            }
        }
    }
    Connections {
        function onChanged() {
            view.markSelection();
        }

        target: view.logic.selection
    }
    ScrollingPage {
        atEnd: view.atEnd
        inView: view.inView
        logic: view.logic
        page: view.page
        view: view
    }
}
