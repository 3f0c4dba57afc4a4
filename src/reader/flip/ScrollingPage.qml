// A chapter that is one long page. Going on scrolls it by a screen, and turns to the next chapter at its end.
import QtQuick
import Reader.Ui

Connections {
    id: scroller

    required property var logic
    required property var page
    required property Flickable view
    readonly property NumberAnimation way: NumberAnimation {
        duration: 300
        easing.type: Easing.OutQuad
        property: "contentY"
        target: scroller.view
    }

    function onScrollRequested(backwards) {
        if (page.chUrl !== logic.curPage.chUrl)
            return;
        const end = Math.max(0, view.contentHeight - view.height);
        if (backwards ? view.contentY <= 0 : view.contentY >= end) {
            backwards ? logic.action.toPrevChapter() : logic.action.toNextChapter();
            return;
        }
        way.from = view.contentY;
        way.to = Math.max(0, Math.min(end, view.contentY + (backwards ? -1 : 1) * logic.flip.size.height));
        way.restart();
    }

    target: logic.action
}
