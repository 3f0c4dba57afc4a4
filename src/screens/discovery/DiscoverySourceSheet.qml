// Picks the source to discover.
import QtQuick
import Reader.Screens
import Reader.Ui

SheetPage {
    id: sheet

    required property DiscoverySources logic

    Accessible.name: Trans.tr("discovery_tips")
    part: 0.85

    actions: [
        IconButton {
            color: sheet.logic.all ? Theme.primary : Theme.onSurfaceVariant
            label: Trans.tr("discovery_hidden")
            symbol: sheet.logic.all ? "visibility" : "visibility_off"

            onClicked: sheet.logic.all = !sheet.logic.all
        },
        IconButton {
            label: Trans.tr("discovery_addSource")
            symbol: "add"

            onClicked: Navigator.open("/source")
        }
    ]
    titleView: RTextField {
        anchors.verticalCenter: parent.verticalCenter
        color: Theme.surfaceContainerHigh
        focus: true
        hint: Trans.tr("source_hint")
        width: parent.width

        onChanged: text => sheet.logic.keyword = text
        onClear: sheet.logic.keyword = ""
    }

    PlainTabs {
        id: types
        currentIndex: sheet.logic.type
        height: 32
        titles: [0, 1, 2, 3].map(type => Trans.tr("book_types_type_" + type))
        width: parent.width

        onTap: type => sheet.logic.type = type
    }
    AutoScrollRow {
        id: groups
        anchors.top: types.bottom
        anchors.topMargin: 4
        height: visible ? 40 : 0
        spacing: 8
        visible: sheet.logic.groups.length > 0
        width: parent.width - 32
        x: 16

        Repeater {
            model: [""].concat(sheet.logic.groups)

            ChoiceChip {
                required property string modelData

                chosen: modelData === sheet.logic.group
                text: modelData || Trans.tr("search_all")
                width: Math.min(implicitWidth, 160)

                onClicked: sheet.logic.group = modelData
            }
        }
    }
    AdaptiveGrid {
        id: grid
        anchors.bottom: parent.bottom
        anchors.top: groups.bottom
        fullWidth: width
        itemHeight: 52
        model: sheet.logic.sources
        padding: 16
        reuseItems: true
        rowSpacing: 6
        width: parent.width

        delegate: ListCell {
            id: cell

            required chosen
            required property string group
            required property string name
            required property bool shown
            required property string url

            opacity: shown ? 1 : 0.6
            role: Accessible.RadioButton
            subtitle: [group, url].filter(part => part !== "").join(" · ")
            title: name

            leading: TextIcon {
                text: cell.name
            }
            trailing: [
                Icon {
                    anchors.verticalCenter: parent.verticalCenter
                    color: Theme.primary
                    name: "check"
                    visible: cell.chosen
                },
                IconButton {
                    label: Trans.tr(cell.shown ? "discovery_hide" : "discovery_show")
                    symbol: cell.shown ? "visibility" : "visibility_off"

                    onClicked: sheet.logic.toggleShown(cell.url)
                }
            ]

            onTap: sheet.logic.choose(url)
        }
    }
    EmptyWidget {
        anchors.fill: parent
        anchors.topMargin: 80
        icon: "search_off"
        load: sheet.logic.reload
        minHeight: 0
        title: Trans.tr("empty_message_common")
        visible: grid.count === 0

        EmptyButton {
            preset: "source"
        }
    }
}
