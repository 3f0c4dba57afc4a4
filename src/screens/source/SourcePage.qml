// The book sources: searched, filtered, switched on and off, tested and thrown out.
import QtQuick
import Reader.Ui

ListPage {
    id: page

    readonly property var check: service.check
    readonly property var filter: service.filter
    property bool filtering: false
    required property var logic
    readonly property var service: logic.service

    editor: service.editor
    // The last row's buttons come out from under the round one.
    grid.view.bottomMargin: 64
    load: service.reload
    menu: service.menu
    searchHint: Trans.tr("source_hint")

    delegate: SourceTile {
        id: tile
        editor: page.editor

        more: PopoverButton {
            label: Trans.tr("common_moreMenu")
            padding: 6
            symbol: "more_vert"

            popover: ActionMenu {
                actions: page.service.actions(tile.url)
            }
        }

        onOpened: page.service.toggle(url, !sourceEnabled)
        onSwitched: value => page.service.toggle(url, value)
    }
    emptyButtons: [
        EmptyButton {
            kind: "outlined"
            preset: "source"
        },
        EmptyButton {
            text: Trans.tr("source_create")

            onClicked: Navigator.open("/source/edit")
        }
    ]
    footer: AppText {
        font.pixelSize: 10
        horizontalAlignment: Text.AlignHCenter
        padding: 6
        text: visible ? page.check.description : ""
        visible: page.check.open
        width: parent?.width ?? 0
        wrapMode: Text.Wrap
    }
    overlay: [
        Rectangle {
            Accessible.ignored: true
            color: Theme.surfaceContainerHighest
            height: 1
            visible: page.service.progress > 0 && page.service.progress < 1
            width: parent.width

            Rectangle {
                color: Theme.outline
                height: 1
                width: page.service.progress * parent.width
            }
        },
        PressArea {
            Accessible.name: Trans.tr("source_detect")
            anchors.bottom: parent.bottom
            anchors.margins: 16
            anchors.right: parent.right
            height: 40
            width: 40

            background: Rectangle {
                color: "#a04caf50"
                radius: 20

                ProgressRing {
                    anchors.fill: parent
                    anchors.margins: -2
                    running: page.check.running
                    visible: page.check.running
                }
            }
            contentItem: AppText {
                color: "white"
                font.pixelSize: 10
                horizontalAlignment: Text.AlignHCenter
                text: Trans.tr("source_detect")
                verticalAlignment: Text.AlignVCenter
            }

            onClicked: page.service.openCheck()
        },
        SlidePanel {
            direction: "top"
            show: page.filtering
            width: parent.width

            FilterPanel {
                filter: page.filter
                width: parent.width

                onClosed: again => {
                    page.filtering = false;
                    if (again)
                        page.service.reload.now();
                }
            }
        }
    ]
    tools: IconButton {
        color: page.filter.active ? Theme.primary : Theme.onSurfaceVariant
        filled: page.filter.active
        label: Trans.tr("shelf_filter_title")
        symbol: "filter_alt"

        onClicked: page.filtering = !page.filtering
    }

    Component.onCompleted: searchText = service.keyword
    onSearch: text => service.search(text)
}
