// A web page with its address field and buttons below it.
import QtQuick
import Reader.Ui

FocusScope {
    id: view

    required property WebviewLogic logic
    readonly property InAppWebViewLogic page: logic.page

    Connections {
        function onDownloadBegan() {
            fall.restart();
        }

        target: view.page
    }
    Rectangle {
        anchors.fill: parent
        color: Theme.surface
    }
    InAppWebView {
        anchors.bottom: bar.top
        anchors.top: parent.top
        focus: true
        page: view.page
        width: parent.width
    }
    // While the button waits, presses on it don't reach the page beneath.
    MouseArea {
        anchors.fill: transcode
        visible: transcode.visible
    }
    PressArea {
        id: transcode
        Accessible.name: Trans.tr("web_transcode")
        anchors.bottom: bar.top
        anchors.margins: 16
        anchors.right: parent.right
        height: 40
        visible: view.logic.transcode && !view.logic.fullScreen && !view.page.missing
        width: 40

        background: Rectangle {
            color: Qt.alpha(view.logic.book ? "green" : "grey", 160 / 255)
            radius: width / 2
        }
        contentItem: AppText {
            color: "white"
            font.pixelSize: 11
            horizontalAlignment: Text.AlignHCenter
            text: Trans.tr("web_transcode")
            verticalAlignment: Text.AlignVCenter
        }

        onClicked: view.logic.read()

        ProgressRing {
            anchors.centerIn: parent
            progress: view.logic.reading ? -1 : view.page.progress
            visible: view.logic.reading || (progress > 0.01 && progress < 0.99)
        }
    }
    Rectangle {
        id: bar
        anchors.bottom: parent.bottom
        clip: true
        color: Theme.surfaceContainerLow
        height: view.logic.bar && !view.logic.compact && !view.logic.fullScreen ? column.height : 0
        visible: height > 0
        width: parent.width

        Column {
            id: column
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(parent.width, 720)

            Row {
                height: 44
                leftPadding: 12
                topPadding: 6
                visible: !view.logic.callback

                RTextField {
                    color: Theme.surface
                    hint: Trans.tr("shelf_filter_hint")
                    readOnly: view.logic.readonly
                    text: view.logic.text
                    width: column.width - browse.width - 16

                    onActiveFocusChanged: view.logic.setFocused(activeFocus)
                    onChanged: text => view.logic.onChanged(text)
                    onSubmitted: text => view.logic.loadUrl(text)
                }
                IconButton {
                    id: browse
                    // The typed text goes with the field's focus.
                    focusPolicy: Qt.NoFocus
                    label: Trans.tr(view.logic.newAddress ? "web_browse" : "web_refresh")
                    symbol: view.logic.newAddress ? "arrow_forward" : "refresh"

                    onClicked: view.logic.goBrowse()
                }
            }
            Row {
                anchors.horizontalCenter: parent.horizontalCenter
                spacing: (column.width - 5 * leave.width) / 6

                IconButton {
                    label: Trans.tr("common_back")
                    symbol: "arrow_back"

                    onClicked: view.logic.goBack()
                }
                IconButton {
                    enabled: view.logic.forward
                    label: Trans.tr("web_forward")
                    symbol: "arrow_forward"

                    onClicked: view.logic.goForward()
                }
                IconButton {
                    label: Trans.tr("mine_main_download")
                    symbol: "download"

                    onClicked: view.logic.toDownload()
                }
                IconButton {
                    filled: view.logic.favourite
                    label: Trans.tr("mine_main_favorite")
                    symbol: "star"

                    onClicked: view.logic.toggleFav()
                }
                IconButton {
                    id: leave
                    label: Trans.tr("web_leave")
                    symbol: "close"

                    onClicked: Route.close()
                }
            }
        }
        Rectangle {
            color: Theme.primary
            height: 1
            visible: view.page.progress > 0 && view.page.progress < 1 && !view.logic.callback
            // Newer releases of Qt ask for the width once more when the bar has gone.
            width: parent ? parent.width * view.page.progress : 0
        }
    }
    // Without bars the page still has a way out.
    RoundButton {
        anchors.margins: 12
        anchors.right: parent.right
        anchors.top: parent.top
        fill: Theme.surfaceContainer
        label: Trans.tr("web_leave")
        symbol: "close"
        visible: view.logic.compact

        onClicked: Route.close()
    }
    // A file that falls into the downloads.
    Rectangle {
        property real t: 0

        anchors.horizontalCenter: parent.horizontalCenter
        color: Qt.alpha("black", 0.5)
        height: 64
        radius: 32
        scale: t
        visible: t > 0
        width: 64
        y: parent.height - parent.height / 2 * t - 32

        NumberAnimation on t  {
            id: fall
            duration: 500
            from: 1
            running: false
            to: 0
        }

        Icon {
            anchors.centerIn: parent
            color: "white"
            name: "book"
            size: 28
        }
    }
}
