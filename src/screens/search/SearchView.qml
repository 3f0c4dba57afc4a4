// A search under way: how far it is, its tabs and what it has found.
import QtQuick
import Reader.Ui

FocusScope {
    id: view

    property alias actions: found.actions
    property alias grid: found.grid
    property alias mark: found.mark
    // A SearchRun.
    required property var run
    property alias showSourceStatus: found.showSourceStatus

    signal tap(int row)

    Keys.onPressed: event => {
        if (event.key !== Qt.Key_F5)
            return;
        run.reload();
        event.accepted = true;
    }

    SearchStatus {
        id: status
        run: view.run
        width: parent.width
    }
    AutoScrollRow {
        id: tabs

        readonly property int current: view.run.tab

        Accessible.role: Accessible.PageTabList
        height: visible ? 36 : 0
        visible: view.run.tabs.length > 0
        width: parent.width - 16
        x: 8
        y: status.height

        onCurrentChanged: Qt.callLater(scrollTo, current)

        Repeater {
            model: view.run.tabs.length

            GroupTab {
                readonly property var entry: view.run.tabs[index]
                required property int index

                chosen: index === view.run.tab
                height: tabs.height
                text: entry ? entry.title + " " + entry.count : ""

                onClicked: {
                    view.run.tab = index;
                    found.view.positionViewAtBeginning();
                }
            }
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
        }
    }
}
