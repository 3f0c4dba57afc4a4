// What is advertised, one after the other without end. It stands still while nobody sees it.
import QtQuick
import Reader.Ui

Item {
    id: row

    property var adverts: []

    signal tap(int index)

    height: visible ? 160 : 0
    visible: adverts.length > 0

    PathView {
        id: carousel
        anchors.fill: parent
        clip: true
        highlightMoveDuration: 800
        highlightRangeMode: PathView.StrictlyEnforceRange
        model: row.adverts
        // The adverts before and after the one in view are there when it moves.
        pathItemCount: 3
        preferredHighlightBegin: 0.5
        preferredHighlightEnd: 0.5
        snapMode: PathView.SnapOneItem

        delegate: PressArea {
            id: advert

            required property int index
            required property var modelData

            Accessible.description: modelData.detail
            Accessible.name: modelData.name
            // Adverts beside it can't be seen.
            focusPolicy: PathView.isCurrentItem ? Qt.TabFocus : Qt.NoFocus
            height: carousel.height
            role: Accessible.Link
            width: carousel.width

            contentItem: Rectangle {
                color: Pictures.letterColor(advert.modelData.name)
                radius: 8

                FileImage {
                    anchors.fill: parent
                    // One of the program's own.
                    file: advert.modelData.image.startsWith("assets") ? ":/" + advert.modelData.image : ""
                    radius: 8
                }
                NetImage {
                    anchors.fill: parent
                    radius: 8
                    url: advert.modelData.image.startsWith("http") ? advert.modelData.image : ""
                    visible: url !== ""
                }
                Item {
                    anchors.bottom: parent.bottom
                    clip: true
                    height: 44
                    width: parent.width

                    // Round below only.
                    Rectangle {
                        color: Qt.alpha("black", 0.5)
                        height: parent.height + radius
                        radius: 8
                        width: parent.width
                        y: -radius
                    }
                    AppText {
                        color: "white"
                        elide: Text.ElideRight
                        font.pixelSize: 12
                        text: advert.modelData.name
                        width: parent.width - 24
                        x: 12
                        y: 6
                    }
                    AppText {
                        color: "white"
                        elide: Text.ElideRight
                        font.pixelSize: 11
                        maximumLineCount: 1
                        text: advert.modelData.detail
                        width: parent.width - 24
                        x: 12
                        y: 24
                    }
                }
                StateLayer {
                    color: "white"
                    control: advert
                }
            }

            onClicked: row.tap(index)
        }
        path: Path {
            startX: -carousel.width
            startY: carousel.height / 2

            PathLine {
                x: 2 * carousel.width
                y: carousel.height / 2
            }
        }
    }
    Timer {
        interval: 5000
        repeat: true
        running: row.visible && carousel.count > 1 && !carousel.moving && (row.Window.visibility ?? 0) > Window.Hidden && row.Window.visibility !== Window.Minimized

        onTriggered: carousel.incrementCurrentIndex()
    }
}
