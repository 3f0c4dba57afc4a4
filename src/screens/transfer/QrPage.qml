// Takes a QR code from a picture: desktops have no camera at hand.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property QrLogic logic

    title: logic.title

    EmptyWidget {
        anchors.fill: parent
        icon: "qr_code_scanner"
        title: Trans.tr("common_qrTips")

        AppButton {
            anchors.horizontalCenter: parent?.horizontalCenter
            focus: true
            kind: "filled"
            symbol: "photo_album"
            text: Trans.tr("common_selectImage")

            onClicked: page.logic.pickPicture()
        }
    }
}
