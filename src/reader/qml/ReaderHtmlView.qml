// A chapter that is a web page.
import QtQuick
import Reader.Ui
import Reader.Reading

Flickable {
    id: view

    required property var logic
    required property var page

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
    }
    ScrollingPage {
        logic: view.logic
        page: view.page
        view: view
    }
}
