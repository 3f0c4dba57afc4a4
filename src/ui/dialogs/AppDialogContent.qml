// What an AppDialog says: a view of the program, a picture, a web page, or a text that may still have to come.
import QtQuick
import Reader.Ui

Item {
    id: content

    readonly property bool isText: !logic.advert && !logic.page && logic.image === ""
    required property AppDialogLogic logic

    implicitHeight: isText ? column.height : logic.advert ? view.height : logic.page ? 0.4 * Window.height : Math.min(picture.implicitHeight || 200, 0.4 * Window.height)

    Column {
        id: column
        spacing: 12
        visible: content.isText
        width: parent.width

        AppText {
            lineHeight: 1.3
            linkColor: Theme.primary
            text: content.logic.message
            textFormat: content.logic.markdown ? Text.MarkdownText : Text.PlainText
            visible: text !== ""
            width: parent.width
            wrapMode: Text.Wrap

            onLinkActivated: link => content.logic.openLink(link)
        }
        ProgressRing {
            anchors.horizontalCenter: parent.horizontalCenter
            running: visible
            visible: content.logic.reload.pending
        }
        AppText {
            color: Theme.error
            horizontalAlignment: Text.AlignHCenter
            text: Trans.tr("empty_message_error")
            visible: content.logic.reload.failure !== ""
            width: parent.width
            wrapMode: Text.Wrap
        }
        AppButton {
            anchors.horizontalCenter: parent.horizontalCenter
            text: Trans.tr("common_clickRetry")
            visible: content.logic.reload.failure !== ""

            onClicked: content.logic.reload.now()
        }
    }
    NetImage {
        id: picture
        anchors.fill: parent
        fit: Image.PreserveAspectFit
        showProgress: true
        url: content.logic.image
        visible: url !== ""
    }
    Loader {
        active: !!content.logic.page
        anchors.fill: parent

        sourceComponent: InAppWebView {
            page: content.logic.page
        }
    }
    Loader {
        id: view
        active: !!content.logic.advert
        anchors.centerIn: parent

        sourceComponent: GoodsBookGridTile {
            book: content.logic.advert
            tap: () => content.logic.openAdvert()
            width: Math.min(content.width, 320)
        }
    }
}
