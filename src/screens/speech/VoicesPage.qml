// The voices to choose from, service by service.
import QtQuick
import Reader.Screens
import Reader.Ui

ListPage {
    id: page

    readonly property bool canAdd: logic.menu.length > 0
    required property VoicesLogic logic

    editor: logic.editor
    emptyIcon: "record_voice_over"
    itemHeight: 52
    load: logic.reload
    loading: logic.reload.pending || logic.reload.running
    menu: logic.menu
    title: Trans.tr("tts_title") + (logic.role === "" ? "" : ": " + logic.role)

    delegate: RecordCell {
        id: cell

        required property bool editable
        required property string language
        required property string name
        readonly property bool sounds: Speech.triedVoice === voiceId
        required property string voiceId

        editor: page.editor
        subtitle: language
        title: name

        trailing: [
            Icon {
                anchors.verticalCenter: parent?.verticalCenter
                color: Theme.primary
                name: "check"
                size: 16
                visible: page.logic.chosen === cell.voiceId
            },
            IconButton {
                anchors.verticalCenter: parent?.verticalCenter
                color: Theme.primary
                iconSize: 20
                label: Trans.tr(cell.sounds ? "tts_pause" : "tts_play") + ": " + cell.name
                symbol: cell.sounds ? "stop_circle" : "play_circle"

                onClicked: page.logic.tryVoice(cell.voiceId)
            },
            PopoverButton {
                anchors.verticalCenter: parent?.verticalCenter
                label: Trans.tr("common_moreMenu")
                padding: 6
                symbol: "more_vert"
                visible: cell.editable

                popover: ActionMenu {
                    actions: page.logic.actions(cell.voiceId)
                }
            }
        ]

        onOpened: page.logic.choose(voiceId)
    }
    emptyButtons: [
        EmptyButton {
            text: Trans.tr("tts_provider_addVoice")
            visible: page.canAdd

            onClicked: page.logic.addVoice()
        },
        EmptyButton {
            preset: "tts"
            visible: page.canAdd
        }
    ]
    footer: Rectangle {
        color: Theme.surfaceContainerLow
        height: 56
        visible: page.logic.tips !== ""
        width: parent.width

        AppText {
            anchors.left: parent.left
            anchors.leftMargin: 16
            anchors.right: remedy.visible ? remedy.left : parent.right
            anchors.rightMargin: 8
            anchors.verticalCenter: parent.verticalCenter
            color: Theme.onSurfaceVariant
            font.pixelSize: 12
            text: page.logic.tips
            wrapMode: Text.Wrap
        }
        AppButton {
            id: remedy

            readonly property var entry: page.logic.remedy[0] ?? null

            anchors.right: parent.right
            anchors.rightMargin: 16
            anchors.verticalCenter: parent.verticalCenter
            kind: "tonal"
            text: entry ? Trans.tr(entry.label) : ""
            visible: entry !== null

            onClicked: entry.run()
        }
    }
    header: [
        TabRow {
            currentIndex: page.logic.provider
            titles: page.logic.providers
            width: parent.width - 16
            x: 8

            onTap: index => page.logic.provider = index
        },
        AutoScrollRow {
            height: 40
            spacing: 8
            visible: page.logic.groups.length > 1
            width: parent.width - 32
            x: 16

            Repeater {
                model: page.logic.groups

                ChoiceChip {
                    required property int index
                    required property string modelData

                    anchors.verticalCenter: parent?.verticalCenter
                    chosen: index === page.logic.group
                    text: modelData

                    onClicked: page.logic.group = index
                }
            }
        }
    ]
}
