// How much the user has read in a week, a month, a year or at all.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property ReadDurationLogic logic
    readonly property var shown: logic.state

    title: Trans.tr("duration_title")

    Binding {
        property: "inSight"
        target: page.logic.reload
        value: page.visible
    }
    Segments {
        id: groups
        anchors.horizontalCenter: parent.horizontalCenter
        texts: values.map(group => Trans.tr("duration_group_" + group))
        value: page.logic.group
        values: ["week", "month", "year", "all"]

        onChosen: group => page.logic.group = group
    }
    ScrollArea {
        anchors.bottom: parent.bottom
        anchors.top: groups.bottom
        focus: true
        padding: 16
        width: parent.width

        Grid {
            id: grid

            readonly property real blockWidth: (width - (columns - 1) * columnSpacing) / columns

            columnSpacing: 24
            columns: width > 720 ? 2 : 1
            rowSpacing: 24
            width: parent.width

            Column {
                spacing: 12
                width: grid.blockWidth

                Item {
                    height: 36
                    visible: page.logic.group !== "all"
                    width: parent.width

                    AppText {
                        anchors.left: parent.left
                        anchors.right: moves.left
                        anchors.rightMargin: 8
                        anchors.verticalCenter: parent.verticalCenter
                        elide: Text.ElideRight
                        font.pixelSize: 16
                        fontSizeMode: Text.HorizontalFit
                        minimumPixelSize: 12
                        text: page.shown.timeRange
                        verticalAlignment: Text.AlignVCenter
                    }
                    Row {
                        id: moves
                        anchors.right: parent.right
                        anchors.verticalCenter: parent.verticalCenter
                        spacing: 12

                        RoundButton {
                            label: Trans.tr("duration_previous")
                            symbol: "chevron_left"

                            onClicked: page.logic.prevRange()
                        }
                        RoundButton {
                            label: Trans.tr("duration_next")
                            symbol: "chevron_right"

                            onClicked: page.logic.nextRange()
                        }
                    }
                }
                DurationText {
                    numberSize: 32
                    parts: page.shown.total
                }
                AppText {
                    color: Theme.onSurfaceVariant
                    text: page.shown.tips
                }
                Flow {
                    spacing: 8
                    width: parent.width

                    DurationChip {
                        label: Trans.tr("duration_status_read")
                        number: page.shown.readingCount
                        unit: Trans.tr("duration_unit_book", {
                                "n": number
                            })

                        onClicked: Navigator.open("/mine/readBooks", undefined, {
                                "type": "read"
                            })
                    }
                    DurationChip {
                        label: Trans.tr("duration_status_finished")
                        number: page.shown.finishedCount
                        unit: Trans.tr("duration_unit_book", {
                                "n": number
                            })

                        onClicked: Navigator.open("/mine/readBooks", undefined, {
                                "type": "finished"
                            })
                    }
                    DurationChip {
                        label: Trans.tr("duration_read")
                        number: page.shown.readDays
                        unit: Trans.tr("duration_unit_day")

                        onClicked: page.logic.toHeatmap()
                    }
                }
            }
            Rectangle {
                color: Theme.surfaceContainerLow
                height: card.height + 24
                radius: Theme.dialogRadius
                width: grid.blockWidth

                Column {
                    id: card
                    spacing: 16
                    width: parent.width - 24
                    x: 12
                    y: 12

                    Item {
                        height: calendar.height
                        width: parent.width

                        AppText {
                            anchors.verticalCenter: parent.verticalCenter
                            text: Trans.tr("duration_distribution")
                        }
                        IconButton {
                            id: calendar
                            anchors.right: parent.right
                            label: Trans.tr("duration_readDays")
                            symbol: "calendar_month"

                            onClicked: page.logic.toHeatmap()
                        }
                    }
                    BarChart {
                        bars: page.shown.chart
                        height: width / 1.5
                        width: parent.width
                    }
                }
            }
        }
    }
}
