// The reader's side panel: the table of contents, and beside it what else leads to places in the book. Each tab is a view
// with a `title` below `tabs`, and has its name in ReadPanel.Tab.
import QtQuick
import QtQuick.Layouts
import Reader.Ui
import Reader.Reading
import Reader.Screens

FocusScope {
    id: panel

    required property Reader3rdLogic logic

    implicitWidth: Math.min(0.8 * Window.width, 360)

    MouseArea {
        anchors.fill: parent
        hoverEnabled: true

        onWheel: wheel => wheel.accepted = true

        Rectangle {
            anchors.fill: parent
            color: Theme.secondaryContainer
        }
    }
    PlainTabs {
        id: bar
        titles: Array.from(tabs.children, tab => tab.title)
        width: parent.width
        y: 8

        onTap: index => {
            panel.logic.panel.tab = index;
            tabs.children[index].forceActiveFocus();
        }

        Binding {
            property: "currentIndex"
            target: bar
            value: panel.logic.panel.tab
        }
    }
    StackLayout {
        id: tabs
        anchors.bottom: parent.bottom
        anchors.left: parent.left
        anchors.right: parent.right
        anchors.top: bar.bottom
        anchors.topMargin: 8
        currentIndex: bar.currentIndex

        TocWidget {
            readonly property string title: Trans.tr("read_chapters")

            color: Theme.secondaryContainer
            focus: true
            logic: panel.logic.toc
            textColor: Theme.primary
        }
        Bookmark3rdWidget {
            readonly property string title: Trans.tr("read_bookmarks")

            places: panel.logic.bookmarks
        }
        FtsWidget {
            readonly property string title: Trans.tr("read_toc_search")

            places: panel.logic.fts
        }
        ReplaceRuleView {
            readonly property string title: Trans.tr("mine_main_replaceRule")

            rules: panel.logic.rules
            textColor: Theme.primary
        }
    }
}
