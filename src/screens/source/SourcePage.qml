// The book sources: searched, filtered, switched on and off, tested and thrown out.
import QtQuick
import Reader.Screens
import Reader.Ui

SourceListPage {
    id: page

    readonly property SourceCheck check: service.check
    required property SourceLogic logic

    // The last row's buttons come out from under the round one.
    grid.view.bottomMargin: 64
    searchHint: Trans.tr("source_hint")
    service: logic.service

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
        font.pixelSize: 11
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
                color: "#2e7d32"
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
                font.pixelSize: 11
                horizontalAlignment: Text.AlignHCenter
                text: Trans.tr("source_detect")
                verticalAlignment: Text.AlignVCenter
            }

            onClicked: page.service.openCheck()
        }
    ]
}
