// A chapter that consists of pictures, one below the other. Only those around the window are loaded; all keep their heights
// once they are known.
import QtQuick
import Reader.Ui
import Reader.Reading

Flickable {
    id: view

    required property bool atEnd
    required property bool inView
    required property Reader3rdLogic logic
    required property var page
    // Height by width of the pictures that were seen, by their addresses. Others are likely to be as the first one.
    property var shapes: ({})
    property real usualShape: 0

    // Places are thousandths of a picture.
    function heightOf(place) {
        const picture = pictures.itemAt(Math.floor(place / 1000));
        return picture ? picture.y + picture.height * (place % 1000) / 1000 : 0;
    }
    // Whether pictures in view are still to come, also while nobody can have seen yet that they are there.
    function isComing() {
        for (let i = 0; i < pictures.count; ++i) {
            const picture = pictures.itemAt(i);
            if ((picture?.loading || Date.now() - picture?.cameAt < 300) && picture.y < contentY + height - 1 && picture.y + picture.height > contentY + 1)
                return true;
        }
        return false;
    }
    function placeAt(y) {
        for (let i = 0; i < pictures.count; ++i) {
            const picture = pictures.itemAt(i);
            if (picture && y < picture.y + picture.height)
                return 1000 * i + Math.floor(1000 * (y - picture.y) / picture.height);
        }
        return 0;
    }
    function wholeFrom(y) {
        return y;
    }

    boundsBehavior: Flickable.StopAtBounds
    clip: true
    contentHeight: column.height

    Column {
        id: column
        width: view.width

        onPositioningComplete: {
            if (scroller?.isHeld)
                scroller.settleSoon();
        }

        Repeater {
            id: pictures
            model: view.page.images

            NetImage {
                id: picture

                property real cameAt: 0
                property bool hasFailed: false
                required property var modelData
                readonly property bool near: y < view.contentY + 3 * view.height && y + height > view.contentY - 2 * view.height
                property real shape: view.shapes[modelData.url] ?? 0
                readonly property real usualHeight: view.usualShape > 0 ? view.usualShape * width : view.height

                function learnShape() {
                    if (loading || implicitWidth <= 0)
                        return;
                    shape = implicitHeight / implicitWidth;
                    view.shapes[modelData.url] = shape;
                    if (view.usualShape === 0)
                        view.usualShape = shape;
                }

                // Where something so high stands in the middle of what is in view: the picture may be higher than the window.
                function middle(size) {
                    const top = Math.max(0, view.contentY - y);
                    const bottom = Math.min(height, view.contentY + view.height - y);
                    return ((bottom - top < size ? height : top + bottom) - size) / 2;
                }

                fit: Image.PreserveAspectFit
                headers: modelData.headers
                // Nobody turns through several views of the same message.
                height: shape > 0 ? shape * width : hasFailed ? Math.min(usualHeight, view.height) : usualHeight
                showProgress: true
                url: near ? modelData.url : ""
                width: view.width

                errorView: Component {
                    Item {
                        property string error

                        Column {
                            anchors.horizontalCenter: parent.horizontalCenter
                            spacing: 8
                            width: parent.width - 32
                            y: picture.middle(height)

                            AppText {
                                horizontalAlignment: Text.AlignHCenter
                                text: Trans.tr("common_imageFailure") + ":\n" + parent.parent.error
                                width: parent.width
                                wrapMode: Text.Wrap
                            }
                            // The picture's address may be valid for an hour only: the chapter is asked for new ones.
                            PanelButton {
                                anchors.horizontalCenter: parent.horizontalCenter
                                faded: false
                                label: Trans.tr("read_retry")
                                symbol: "refresh"

                                onClicked: view.logic.action.refreshCurrentPage()
                            }
                        }
                    }
                }
                placeholder: Item {
                }
                progressView: Component {
                    Item {
                        property real progress

                        ProgressRing {
                            anchors.horizontalCenter: parent.horizontalCenter
                            progress: parent.progress
                            y: picture.middle(height)
                        }
                    }
                }

                onFailed: hasFailed = true
                // Those below it move with the next frame.
                onHeightChanged: scroller?.hold()
                onLoadingChanged: {
                    cameAt = Date.now();
                    Qt.callLater(learnShape);
                }
            }
        }
    }
    ScrollingPage {
        id: scroller
        atEnd: view.atEnd
        inView: view.inView
        logic: view.logic
        page: view.page
        view: view
    }
}
