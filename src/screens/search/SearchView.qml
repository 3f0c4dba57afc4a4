// A search under way: how far it is, its tabs and what it has found.
import QtQuick
import Reader.Screens
import Reader.Ui

FocusScope {
    id: view

    property alias actions: found.actions
    property alias grid: found.grid
    property alias mark: found.mark
    // A SearchRun.
    required property SearchRun run
    property alias showSourceStatus: found.showSourceStatus
    // Other ways to look, below an empty list.
    property Component ways

    signal tap(int row)

    SearchStatus {
        id: status
        run: view.run
        width: parent.width
    }
    TabRow {
        id: tabs
        currentIndex: view.run.tab
        height: visible ? 36 : 0
        titles: view.run.tabs.map(tab => tab.title + " " + tab.count)
        width: parent.width - 16
        x: 8
        y: status.height

        onTap: index => {
            view.run.tab = index;
            found.view.positionViewAtBeginning();
        }
    }
    FoundBooks {
        id: found
        anchors.bottom: parent.bottom
        anchors.top: tabs.bottom
        focus: true
        model: view.run.hits
        named: !view.run.exact
        width: parent.width

        onTap: row => view.tap(row)
    }
    RefreshView {
        anchors.fill: found
        area: found.view

        onRefresh: view.run.reload()
    }
    Loader {
        active: view.run.tabs.length === 0
        anchors.fill: found

        sourceComponent: EmptyWidget {
            id: empty

            readonly property bool paused: !view.run.running && !view.run.finished

            icon: paused ? "pause_circle" : view.run.unanswered ? "cloud_off" : "search_off"
            loading: view.run.running
            subtitle: paused || view.run.unanswered ? "" : view.run.silence
            title: {
                if (paused)
                    return "";
                if (view.run.unanswered)
                    return view.run.silence;
                return Trans.tr(view.run.hasSources ? "search_emptyTips" : "search_tips_none");
            }

            EmptyButton {
                text: Trans.tr("semantic_resume")
                visible: empty.paused

                onClicked: view.run.toggle()
            }
            EmptyButton {
                text: Trans.tr("common_clickRetry")
                visible: view.run.finished && view.run.unanswered

                onClicked: view.run.reload()
            }
            EmptyButton {
                preset: "source"
                visible: !view.run.hasSources
            }
            Loader {
                anchors.horizontalCenter: parent?.horizontalCenter
                sourceComponent: view.ways
                visible: view.run.finished
            }
        }
    }
}
