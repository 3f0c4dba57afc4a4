// The editor of a book source or a feed.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property SourceFormLogic logic

    focus: true
    title: logic.name

    actions: AppButton {
        enabled: !page.logic.saving
        text: Trans.tr("common_save")

        onClicked: page.logic.saveOnly()
    }

    Keys.onPressed: event => {
        event.accepted = event.key === Qt.Key_S && event.modifiers === Qt.ControlModifier;
        if (event.accepted && !event.isAutoRepeat)
            logic.saveOnly();
    }

    TabRow {
        id: tabs
        currentIndex: view.currentIndex
        titles: page.logic.tabs.map(tab => Trans.tr(tab.title))
        width: parent.width - 16
        x: 8

        onTap: index => view.currentIndex = index
    }
    ListView {
        id: view
        anchors.bottom: parent.bottom
        anchors.top: tabs.bottom
        boundsBehavior: Flickable.StopAtBounds
        clip: true
        highlightMoveDuration: 200
        highlightRangeMode: ListView.StrictlyEnforceRange
        model: page.logic.tabs
        orientation: ListView.Horizontal
        preferredHighlightBegin: 0
        preferredHighlightEnd: width
        snapMode: ListView.SnapOneItem
        width: parent.width

        delegate: ScrollArea {
            id: area

            required property int index
            required property var modelData

            height: view.height
            padding: 16
            width: view.width

            // So many fields take longer than a frame.
            Loader {
                asynchronous: true
                width: Math.min(parent.width, 640)
                x: (parent.width - width) / 2

                sourceComponent: Form {
                    Repeater {
                        model: area.modelData.fields

                        SourceField {
                            logic: page.logic
                            tab: area.index
                        }
                    }
                }
            }
        }
    }
}
