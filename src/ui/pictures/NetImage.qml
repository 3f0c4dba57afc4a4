// A picture from the network, kept on disk.
import QtQuick
import Reader.Ui

Item {
    id: picture

    // Whose cover it is, if it is one.
    property alias book: net.book
    // Shown in place of what can't be loaded; it may declare `property string error`.
    property Component errorView
    property int fit: Image.PreserveAspectCrop
    // What the server has to be told, by name.
    property alias headers: net.headers
    readonly property bool loading: net.loading || image.status === Image.Loading
    // Shown in place of no address, and of failures without `errorView`.
    property Component placeholder
    // Shown while it loads with `showProgress`; it may declare `property real progress`, negative when nobody knows.
    property Component progressView
    property real radius: 0
    property bool showProgress: false
    property alias url: net.url

    // With the status of the server's answer; 0 when there was none, or no picture in it.
    signal failed(int status, string message)

    implicitHeight: image.implicitHeight / Screen.devicePixelRatio
    implicitWidth: image.implicitWidth / Screen.devicePixelRatio

    NetPicture {
        id: net

        property string error

        onChanged: {
            if (loading)
                error = "";
        }
        onFailed: (status, message) => {
            error = message;
            picture.failed(status, message);
        }
    }
    FileImage {
        id: image
        anchors.fill: parent
        file: net.file
        fit: picture.fit
        radius: picture.radius

        onStatusChanged: {
            if (status === Image.Error)
                picture.failed(0, "");
        }
    }
    Loader {
        readonly property bool broken: net.error !== "" || image.status === Image.Error
        // What is loaded sees this name before the ids around it.
        readonly property Component shown: {
            if (net.url === "")
                return picture.placeholder ?? plainBox;
            if (broken)
                return picture.errorView ?? picture.placeholder ?? plainBox;
            return picture.showProgress && net.loading ? picture.progressView ?? ring : null;
        }

        anchors.fill: parent
        sourceComponent: shown

        onLoaded: {
            if ("error" in item)
                item.error = Qt.binding(() => net.error);
            if ("progress" in item)
                item.progress = Qt.binding(() => net.progress);
        }
    }
    Component {
        id: plainBox
        Rectangle {
            color: Theme.primary
            radius: picture.radius
        }
    }
    Component {
        id: ring
        Item {
            property real progress

            ProgressRing {
                anchors.centerIn: parent
                progress: parent.progress
            }
        }
    }
}
