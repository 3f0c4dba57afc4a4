// A title over the values of a setting:
//   ChoiceSection { title: …; choices: ["shelf_layout_list", …]; current: 0; onChosen: index => … }
import QtQuick
import Reader.Ui

Column {
    id: section

    // The keys of their texts.
    property var choices: []
    property int current: -1
    property string title

    signal chosen(int index)

    bottomPadding: 8
    spacing: 8

    AppText {
        color: Theme.onSurfaceVariant
        font.pixelSize: 12
        text: section.title
    }
    Flow {
        spacing: 8
        width: parent.width

        Repeater {
            model: section.choices

            ChoiceChip {
                required property int index
                required property string modelData

                chosen: index === section.current
                text: Trans.tr(modelData)
                width: Math.min(implicitWidth, parent?.width ?? 0)

                onClicked: section.chosen(index)
            }
        }
    }
}
