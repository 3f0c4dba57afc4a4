// Where a search begins.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property SearchLogic logic
    readonly property bool typing: logic.keyword.trim() !== ""

    Accessible.name: Trans.tr("common_search")

    actions: IconButton {
        color: Theme.primary
        label: Trans.tr("common_search")
        // It can be pressed all the same: an input method may still hold the first word.
        opacity: page.typing ? 1 : 0.38
        symbol: "search"

        onClicked: page.logic.search(page.logic.keyword)
    }
    titleView: RTextField {
        anchors.verticalCenter: parent.verticalCenter
        color: Theme.surfaceContainerHigh
        focus: true
        hint: Trans.tr("discovery_bookHint")
        text: page.logic.keyword
        width: parent.width

        Component.onCompleted: forceActiveFocus()
        onChanged: text => page.logic.keyword = text
        onClear: page.logic.keyword = ""
        onSubmitted: text => page.logic.search(text)
    }

    ScrollArea {
        anchors.fill: parent
        padding: 16
        spacing: 24
        visible: !page.typing

        SearchWords {
            clearable: true
            title: Trans.tr("search_recent")
            width: parent.width
            words: page.logic.recents

            onChosen: word => page.logic.search(word)
            onClear: page.logic.forgetAll()
            onRemove: word => page.logic.forget(word)
        }
        // With few words these would be the same ones.
        SearchWords {
            title: Trans.tr("search_hot")
            width: parent.width
            words: page.logic.recents.length > page.logic.hots.length ? page.logic.hots : []

            onChosen: word => page.logic.search(word)
        }
        SearchScope {
            logic: page.logic
            width: parent.width
        }
    }
    Loader {
        active: page.typing
        anchors.fill: parent

        sourceComponent: SearchMatches {
            logic: page.logic
        }
    }
}
