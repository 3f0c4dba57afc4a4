// The sources and groups that a limited search asks.
import QtQuick
import QtQuick.Layouts
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property ChooseSourceLogic logic

    Accessible.name: Trans.tr("home_source")
    focus: true

    actions: AppButton {
        text: Trans.tr("common_confirm")

        onClicked: page.logic.confirm()
    }
    titleView: PlainTabs {
        id: tabs
        anchors.verticalCenter: parent?.verticalCenter
        titles: [Trans.tr("search_all"), Trans.tr("source_group")]
        width: parent?.width ?? 0
    }

    StackLayout {
        anchors.fill: parent
        currentIndex: tabs.currentIndex

        Item {
            RTextField {
                id: field
                anchors.left: parent.left
                anchors.leftMargin: 16
                anchors.right: only.left
                color: Theme.surfaceContainerHigh
                hint: Trans.tr("source_hint")

                onChanged: text => page.logic.search(text)
                onClear: page.logic.search("")
            }
            IconButton {
                id: only
                anchors.right: parent.right
                anchors.rightMargin: 8
                anchors.verticalCenter: field.verticalCenter
                chosen: page.logic.onlySelected
                color: page.logic.onlySelected ? Theme.primary : Theme.onSurfaceVariant
                filled: page.logic.onlySelected
                label: Trans.tr("source_selected")
                role: Accessible.CheckBox
                symbol: "check_circle"

                onClicked: page.logic.onlySelected = !page.logic.onlySelected
            }
            AdaptiveGrid {
                id: grid
                anchors.bottom: parent.bottom
                anchors.top: field.bottom
                gradual: true
                itemHeight: 54
                model: page.logic.editor.list
                padding: 16
                reuseItems: true
                width: parent.width

                delegate: SourceTile {
                    editor: page.logic.editor
                    showsWeight: false

                    onSwitched: value => page.logic.toggle(url, value)
                }
            }
            EmptyWidget {
                anchors.fill: grid
                icon: "inbox"
                load: page.logic.reload
                visible: grid.count === 0
            }
        }
        CommonGroupPage {
            logic: page.logic.groups
        }
    }
}
