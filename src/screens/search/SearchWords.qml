// The words of earlier searches.
import QtQuick
import Reader.Ui

Column {
    id: words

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
        title: words.title
        topPadding: 0
        width: parent.width

        actions: IconButton {
            iconSize: Theme.menuIconSize
            label: Trans.tr("search_clear")
            padding: 8
            symbol: "delete"
            visible: words.clearable

            onClicked: words.clear()
        }
    }
    Flow {
        spacing: 8
        width: parent.width

        Repeater {
            model: words.words

            WordChip {
                required property string modelData

                removable: words.clearable
                text: modelData
                width: Math.min(implicitWidth, parent?.width ?? 0)

                onClicked: words.chosen(modelData)
                onRemove: words.remove(modelData)
            }
        }
    }
}
