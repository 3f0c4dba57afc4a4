// A feed: its articles, with a tab for each category when there are several.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    property int current: 0
    required property RssSortLogic logic
    readonly property bool several: logic.categories.length > 1

    focus: true
    title: several ? "" : logic.name

    titleView: PlainTabs {
        anchors.verticalCenter: parent?.verticalCenter
        currentIndex: page.current
        height: 40
        titles: page.several ? page.logic.categories.map(category => category.title || page.logic.name) : []
        visible: page.several
        width: parent?.width ?? 0

        onTap: index => page.current = index
    }

    Repeater {
        model: page.logic.categories

        // Made when it is first seen, and kept.
        KeepAliveWrapper {
            id: tab

            required property int index
            required property var modelData

            anchors.fill: parent
            focus: visible
            visible: index === page.current

            RssArticleList {
                focus: true
                logic: tab.modelData
            }
        }
    }
    EmptyWidget {
        anchors.fill: parent
        load: page.logic.reload
        title: ""
        visible: page.logic.categories.length === 0
    }
}
