// Which sources a search asks, and for what kind of books.
import QtQuick
import Reader.Ui

Column {
    id: scope

    required property var logic

    spacing: 8

    ChoiceSection {
        choices: ["search_all", "search_tips_specify"]
        current: scope.logic.specify ? 1 : 0
        title: Trans.tr("search_scope")
        width: parent.width

        onChosen: index => scope.logic.specify = index === 1
    }
    Row {
        height: 28
        spacing: 8
        width: parent.width

        AppText {
            color: scope.logic.hasSources ? Theme.onSurfaceVariant : Theme.error
            elide: Text.ElideRight
            font.pixelSize: 12
            height: parent.height
            text: scope.logic.scope
            verticalAlignment: Text.AlignVCenter
            width: Math.min(implicitWidth, parent.width - (choose.visible ? choose.width + 8 : 0))
        }
        AppButton {
            id: choose
            font.pixelSize: 12
            height: parent.height
            text: Trans.tr("search_reselect")
            visible: scope.logic.specify

            onClicked: scope.logic.chooseSources()
        }
    }
    AppText {
        color: Theme.onSurfaceVariant
        font.pixelSize: 12
        text: Trans.tr("search_chooseType")
    }
    Flow {
        spacing: 8
        width: parent.width

        Repeater {
            model: 4

            ChoiceChip {
                required property int index

                Accessible.role: Accessible.CheckBox
                chosen: scope.logic.types.includes(index)
                text: Trans.tr("book_types_type_" + index)

                onClicked: scope.logic.toggleType(index)
            }
        }
    }
}
