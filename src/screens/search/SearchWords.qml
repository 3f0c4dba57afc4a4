// The words of earlier searches.
import QtQuick
import Reader.Ui

Column {
    id: view

    // All of them can be forgotten at once.
    property bool clearable: false
    property string title
    property var words: []

    signal chosen(string word)
    signal clear
    signal remove(string word)

    spacing: 8
    visible: words.length > 0

    SectionHeader {
        bottomPadding: 0
        leftPadding: 0
        rightPadding: 0
        title: view.title
        topPadding: 0
        width: parent.width

        actions: IconButton {
            iconSize: Theme.menuIconSize
            label: Trans.tr("search_clear")
            padding: 8
            symbol: "delete"
            visible: view.clearable

            onClicked: view.clear()
        }
    }
    Flow {
        spacing: 8
        width: parent.width

        Repeater {
            model: view.words

            WordChip {
                required property string modelData

                removable: view.clearable
                text: modelData
                width: Math.min(implicitWidth, parent?.width ?? 0)

                onClicked: view.chosen(modelData)
                onRemove: view.remove(modelData)
            }
        }
    }
}
