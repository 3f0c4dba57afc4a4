// What shows a PagedLoad: more comes when the user nears the end, and pulling it down or F5 begins anew.
//   PagedView { area: grid.view; count: grid.count; pages: logic.pages; AdaptiveGrid { id: grid; anchors.fill: parent } }
import QtQuick
import Reader.Ui

FocusScope {
    id: paged

    // What scrolls; none while there is nothing.
    required property Flickable area
    default property alias content: holder.data
    required property int count
    property string emptyTitle: Trans.tr("empty_message_data")
    // A PagedLoad.
    required property PagedLoad pages

    function loadWhenNear() {
        // What scrolls may still be growing to the view's height.
        if (area && count > 0 && area.contentY + 2 * height > area.originY + area.contentHeight)
            pages.loadMore();
    }

    onHeightChanged: loadWhenNear()

    FocusScope {
        id: holder
        anchors.fill: parent
        focus: true
    }
    Connections {
        function onContentYChanged() {
            Qt.callLater(paged.loadWhenNear);
        }

        target: paged.area
    }
    Connections {
        // One page may not fill the window.
        function onChanged() {
            if (!paged.pages.loading)
                Qt.callLater(paged.loadWhenNear);
        }

        target: paged.pages
    }
    Loader {
        active: paged.area !== null
        anchors.fill: parent

        sourceComponent: RefreshView {
            area: paged.area
            running: paged.pages.refreshing

            onRefresh: paged.pages.refresh()
        }
    }
    ProgressRing {
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 12
        anchors.horizontalCenter: parent.horizontalCenter
        implicitWidth: 22
        visible: paged.pages.loading && !paged.pages.refreshing
    }
    AppButton {
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 12
        anchors.horizontalCenter: parent.horizontalCenter
        kind: "tonal"
        symbol: "refresh"
        text: Trans.tr("common_clickRetry")
        visible: paged.pages.failure !== "" && paged.count > 0

        onClicked: paged.pages.retry()
    }
    Loader {
        readonly property bool failed: paged.pages.failure !== ""

        active: (paged.pages.finished || failed) && paged.count === 0
        anchors.fill: parent

        sourceComponent: EmptyWidget {
            icon: parent.failed ? "cloud_off" : "inbox"
            subtitle: paged.pages.failure
            title: parent.failed ? Trans.tr("empty_message_error") : paged.emptyTitle

            EmptyButton {
                text: Trans.tr("common_clickRetry")

                onClicked: paged.pages.refresh()
            }
        }
    }
}
