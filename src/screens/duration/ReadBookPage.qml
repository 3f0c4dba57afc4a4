// The time spent with one book, day by day.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property ReadBookLogic logic

    title: logic.name

    Item {
        anchors.bottomMargin: 16
        anchors.fill: parent
        anchors.leftMargin: (parent.width - Math.min(parent.width - 32, 720)) / 2
        anchors.rightMargin: anchors.leftMargin

        Rectangle {
            id: bookCard
            color: Theme.surfaceContainerLow
            height: bookColumn.height + 24
            radius: Theme.dialogRadius
            width: parent.width

            Column {
                id: bookColumn
                spacing: 12
                width: parent.width - 24
                x: 12
                y: 12

                Item {
                    height: cover.height
                    width: parent.width

                    Column {
                        anchors.left: parent.left
                        anchors.right: cover.left
                        anchors.rightMargin: 12
                        spacing: 6

                        AppText {
                            elide: Text.ElideRight
                            font.pixelSize: 16
                            maximumLineCount: 3
                            text: page.logic.name
                            width: parent.width
                            wrapMode: Text.Wrap
                        }
                        AppText {
                            color: Theme.secondary
                            elide: Text.ElideRight
                            font.pixelSize: 12
                            text: page.logic.author
                            width: parent.width
                        }
                    }
                    CoverWidget {
                        id: cover
                        anchors.right: parent.right
                        book: page.logic.book
                        height: 92
                        width: 60.72
                    }
                }
                Row {
                    id: buttons

                    readonly property real buttonWidth: (width - 2 * spacing) / 3

                    spacing: 8
                    width: parent.width

                    StatusButton {
                        chosen: !page.logic.finished
                        symbol: "mark_chat_unread"
                        text: Trans.tr("duration_status_reading")
                        width: buttons.buttonWidth

                        onClicked: page.logic.markAsReading()
                    }
                    StatusButton {
                        chosen: page.logic.finished
                        symbol: "mark_chat_read"
                        text: Trans.tr("duration_status_finished")
                        width: buttons.buttonWidth

                        onClicked: page.logic.markAsFinished()
                    }
                    AppButton {
                        danger: true
                        symbol: "delete"
                        text: Trans.tr("common_delete")
                        width: buttons.buttonWidth

                        onClicked: page.logic.removeRecords()
                    }
                }
            }
        }
        Rectangle {
            anchors.bottom: readButton.top
            anchors.bottomMargin: 12
            anchors.top: bookCard.bottom
            anchors.topMargin: 12
            color: Theme.surfaceContainerLow
            radius: Theme.dialogRadius
            width: parent.width

            Flow {
                id: figures
                spacing: 16
                width: parent.width - 24
                x: 12
                y: 12

                DurationFigure {
                    caption: Trans.tr("duration_totalDuration")
                    note: page.logic.startTips
                    parts: page.logic.total
                }
                DurationFigure {
                    caption: Trans.tr("duration_readDays")
                    note: page.logic.lastTips
                    parts: [{
                            "number": page.logic.readDays,
                            "unit": Trans.tr("duration_unit_day")
                        }]
                }
                DurationFigure {
                    caption: Trans.tr("duration_dayLongest")
                    note: page.logic.longestText
                    parts: page.logic.longest
                }
            }
            DurationBarChart {
                anchors.bottom: parent.bottom
                anchors.bottomMargin: 12
                anchors.top: figures.bottom
                anchors.topMargin: 12
                days: page.logic.days
                width: parent.width - 24
                x: 12
            }
        }
        AppButton {
            id: readButton
            anchors.bottom: parent.bottom
            height: 40
            kind: "filled"
            text: Trans.tr("duration_read")
            width: parent.width

            onClicked: page.logic.toRead()
        }
    }
}
