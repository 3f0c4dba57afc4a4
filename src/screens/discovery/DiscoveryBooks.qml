// The books of one category; more come when the user nears the end.
import QtQuick
import Reader.Ui

FocusScope {
    id: books

    // A ChildBooksLogic.
    required property var logic

    function loadWhenNear() {
        const view = found.view;
        if (view.contentY + 2 * view.height > view.originY + view.contentHeight)
            logic.loadMore();
    }

    Component.onCompleted: logic.open()

    FoundBooks {
        id: found
        anchors.fill: parent
        focus: true
        model: books.logic.books

        onTap: row => books.logic.press(row)
    }
    Connections {
        function onContentYChanged() {
            books.loadWhenNear();
        }

        target: found.view
    }
    Connections {
        // One page may not fill the window.
        function onChanged() {
            if (!books.logic.loading && books.logic.books.count > 0)
                Qt.callLater(books.loadWhenNear);
        }

        target: books.logic
    }
    RefreshView {
        area: found.view
        running: books.logic.refreshing

        onRefresh: books.logic.refresh()
    }
    ProgressRing {
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 12
        anchors.horizontalCenter: parent.horizontalCenter
        implicitWidth: 22
        visible: books.logic.loading && !books.logic.refreshing
    }
    AppButton {
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 12
        anchors.horizontalCenter: parent.horizontalCenter
        kind: "tonal"
        symbol: "refresh"
        text: Trans.tr("common_clickRetry")
        visible: books.logic.failed && books.logic.books.count > 0

        onClicked: books.logic.retry()
    }
    Loader {
        active: (books.logic.finished || books.logic.failed) && books.logic.books.count === 0
        anchors.fill: parent

        sourceComponent: EmptyWidget {
            icon: books.logic.failed ? "cloud_off" : "inbox"
            title: Trans.tr(books.logic.failed ? "empty_message_error" : "empty_title_common")

            EmptyButton {
                text: Trans.tr("common_clickRetry")

                onClicked: books.logic.refresh()
            }
        }
    }
}
