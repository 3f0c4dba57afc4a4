// How much room the program takes, and what can be done about it.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property StorageLogic logic

    title: Trans.tr("mine_storage_title")

    ScrollArea {
        anchors.fill: parent
        focus: true
        padding: 16
        spacing: 8

        Size {
            action: "common_manage"
            kind: "outlined"
            label: "mine_storage_used"
            size: page.logic.used

            onClicked: page.logic.manage()
        }
        Card {
            action: "mine_storage_clear"
            label: "mine_storage_cache"
            note: "mine_storage_cacheDesc"
            size: page.logic.cache

            onClicked: page.logic.clearCache()
        }
        Card {
            action: "mine_storage_repair"
            label: "mine_storage_dataDb"
            note: "mine_storage_dataDbDesc"
            size: page.logic.data

            onClicked: page.logic.repair()
        }
        Card {
            label: "mine_storage_contentDb"
            note: "mine_storage_contentDbDesc"
            size: page.logic.content
        }
        Card {
            label: "mine_storage_data"
            note: "mine_storage_dataDesc"
            size: page.logic.other
        }
        Card {
            action: "common_delete"
            label: "mine_storage_damaged"
            note: "mine_storage_damagedDesc"
            size: page.logic.damaged
            visible: size !== ""

            onClicked: page.logic.removeDamaged()
        }
        Item {
            height: 100
            width: 1
        }
    }

    component Card: Rectangle {
        id: card

        property alias action: content.action
        property alias label: content.label
        property alias note: content.note
        property alias size: content.size

        signal clicked

        color: Qt.alpha(Theme.secondaryContainer, 0.3)
        height: content.height + 24
        radius: Theme.radius
        width: Math.min(parent.width, 640)
        x: (parent.width - width) / 2

        Size {
            id: content
            width: parent.width - 32
            x: 16
            y: 12

            onClicked: card.clicked()
        }
    }
    component Size: Column {
        id: size

        property string action
        property string kind: "filled"
        required property string label
        property string note
        required property string size

        signal clicked

        spacing: 4
        width: Math.min(parent.width, 640)
        x: (parent.width - width) / 2

        Item {
            height: 36
            width: parent.width

            AppText {
                id: name
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.primary
                text: Trans.tr(size.label)
            }
            ProgressRing {
                anchors.left: name.right
                anchors.leftMargin: 8
                anchors.verticalCenter: parent.verticalCenter
                implicitWidth: 12
                visible: page.logic.loading
            }
            AppButton {
                anchors.right: parent.right
                enabled: !page.logic.loading
                kind: size.kind
                text: Trans.tr(size.action)
                visible: size.action !== ""

                onClicked: size.clicked()
            }
        }
        AppText {
            font.pixelSize: 20
            font.weight: Font.Bold
            text: size.size
        }
        AppText {
            color: Theme.secondary
            font.pixelSize: 12
            text: Trans.tr(size.note)
            visible: size.note !== ""
            width: parent.width
            wrapMode: Text.Wrap
        }
    }
}
