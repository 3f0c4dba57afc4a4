// A chapter that consists of pictures, one below the other.
import QtQuick
import Reader.Ui
import Reader.Reading

ListView {
    id: view

    required property var logic
    required property var page

    boundsBehavior: Flickable.StopAtBounds
    clip: true
    model: page.images

    delegate: NetImage {
        id: picture

        required property var modelData

        errorView: failure
        fit: Image.PreserveAspectFit
        headers: modelData.headers
        // Until it is there, it keeps a page's room.
        height: loading || implicitHeight === 0 ? view.logic.flip.size.height : implicitHeight * width / implicitWidth
        showProgress: true
        url: modelData.url
        width: view.width

        Component {
            id: failure
            Item {
                property string error

                AppText {
                    anchors.centerIn: parent
                    horizontalAlignment: Text.AlignHCenter
                    text: Trans.tr("common_imageFailure") + ":\n" + parent.error
                    width: parent.width - 32
                    wrapMode: Text.Wrap
                }
            }
        }
    }

    ScrollingPage {
        logic: view.logic
        page: view.page
        view: view
    }
}
