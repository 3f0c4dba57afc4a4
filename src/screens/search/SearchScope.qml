// Which sources a search asks, and for what kind of books.
import QtQuick
import Reader.Screens
import Reader.Ui

Column {
    id: scope

    required property SearchLogic logic

    spacing: 8

    ChoiceSection {
        choices: ["search_all", "search_tips_specify"]
        current: scope.logic.specify ? 1 : 0
        title: Trans.tr("search_scope")
        width: parent.width

        onChosen: index => scope.logic.specify = index === 1
    }
    Row {
        spacing: 8
        width: parent.width

        AppText {
            anchors.verticalCenter: parent.verticalCenter
            color: scope.logic.hasSources ? Theme.onSurfaceVariant : Theme.error
            font.pixelSize: 12
            text: scope.logic.scope
            width: Math.min(implicitWidth, parent.width - (choose.visible ? choose.width + 8 : 0))
            wrapMode: Text.Wrap
        }
        AppButton {
            id: choose
            font.pixelSize: 12
            height: 28
            text: Trans.tr(scope.logic.hasChosen ? "search_reselect" : "search_tips_specify")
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

                chosen: scope.logic.types.includes(index)
                role: Accessible.CheckBox
                text: Trans.tr("book_types_type_" + index)

                onClicked: scope.logic.toggleType(index)
            }
        }
    }
}
