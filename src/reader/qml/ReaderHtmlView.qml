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
        readOnly: true
        selectByMouse: false
        text: html.text
        textFormat: TextEdit.RichText
        width: view.width
        wrapMode: TextEdit.Wrap

        onLinkActivated: link => html.openLink(link)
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
