// Other devices send books and manage the library through their browser. The code leads them here.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property WlanLogic logic

    title: Trans.tr("shelf_wlanManage")

    ScrollArea {
        anchors.fill: parent
        focus: true
        padding: 16
        spacing: 16

        WlanCard {
            Item {
                height: state.height
                width: parent.width

                AppText {
                    text: Trans.tr("server_status")
                }
                AppText {
                    id: state
                    anchors.right: parent.right
                    color: page.logic.running ? Theme.dark ? "#81c784" : "#2e7d32" : Theme.error
                    font.weight: Font.Bold
                    text: Trans.tr(page.logic.running ? "server_started" : "server_stopped")
                }
            }
            AppText {
                color: Theme.onSurfaceVariant
                lineHeight: 1.3
                text: Trans.tr("server_tips")
                visible: !page.logic.running
                width: parent.width
                wrapMode: Text.Wrap
            }
            AppText {
                color: Theme.error
                text: page.logic.problem
                visible: text !== ""
                width: parent.width
                wrapMode: Text.Wrap
            }
            AppButton {
                enabled: !page.logic.switching
                fill: page.logic.running ? Theme.secondaryContainer : "#2e7d32"
                focus: true
                foreground: page.logic.running ? Theme.onSecondaryContainer : "white"
                implicitHeight: 44
                text: Trans.tr(page.logic.running ? "server_stop" : "server_start")
                width: parent.width

                onClicked: page.logic.toggleServer()
            }
        }
        WlanCard {
            visible: page.logic.qrCode !== ""

            AppText {
                text: Trans.tr("server_qrVisit")
            }
            Image {
                Accessible.name: page.logic.link
                Accessible.role: Accessible.Graphic
                anchors.horizontalCenter: parent.horizontalCenter
                height: 200
                mipmap: true
                source: page.logic.qrCode
                width: 200
            }
        }
        WlanCard {
            visible: page.logic.link !== ""

            AppText {
                text: Trans.tr("server_browserTips")
                width: parent.width
                wrapMode: Text.Wrap
            }
            AppText {
                font.pixelSize: 18
                text: page.logic.link
                width: parent.width
                wrapMode: Text.WrapAnywhere
            }
            AppButton {
                implicitHeight: 44
                kind: "tonal"
                text: Trans.tr("server_copyLink")
                width: parent.width

                onClicked: page.logic.copyServerAddress()
            }
        }
    }
}
