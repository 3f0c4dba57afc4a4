// Shows a document that is written in Markdown.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property MarkdownLogic logic

    title: logic.title

    Rectangle {
        color: Theme.surfaceContainerHighest
        height: 1
        visible: page.logic.progress > 0 && page.logic.progress < 1
        width: parent.width
        z: 1

        Rectangle {
            color: Theme.outline
            height: 1
            width: parent.width * page.logic.progress
        }
    }
    ScrollArea {
        id: area
        anchors.fill: parent
        focus: true
        padding: 16

        AppText {
            lineHeight: 1.3
            linkColor: Theme.primary
            text: page.logic.text
            textFormat: Text.MarkdownText
            width: parent.width
            wrapMode: Text.Wrap

            onLinkActivated: link => page.logic.open(link)
        }
    }
    EmptyWidget {
        anchors.fill: parent
        load: page.logic.reload
        visible: page.logic.text === ""
    }
    RefreshView {
        area: area
        running: page.logic.reload.running && page.logic.text !== ""

        onRefresh: page.logic.reload.now()
    }
}
