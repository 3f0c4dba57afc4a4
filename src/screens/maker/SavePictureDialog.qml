// A picture of the maker's that users may want to keep.
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    required property string url

    title: Trans.tr("common_saveImage")

    buttons: [
        AppButton {
            foreground: Theme.onSurfaceVariant
            text: Trans.tr("common_close")

            onClicked: Route.close()
        },
        AppButton {
            text: Trans.tr("common_saveImage")

            onClicked: Route.close(true)
        }
    ]

    NetImage {
        anchors.horizontalCenter: parent.horizontalCenter
        fit: Image.PreserveAspectFit
        height: width
        radius: 5
        showProgress: true
        url: dialog.url
        width: Math.min(Window.width, Window.height) / 2
    }
}
