// How long something was read on each day, under months that open: DurationBarChart { days: logic.days }
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

ListView {
    id: chart

    // A QList<DateDuration>.
    property alias days: bars.days

    boundsBehavior: Flickable.StopAtBounds
    clip: true
    model: bars.rows
    spacing: 6

    T.ScrollBar.vertical: ScrollLine {
    }
    delegate: PressArea {
        id: row

        // Closed months and all days have one.
        readonly property real barWidth: isOpen ? 0 : width * fraction
        required property string duration
        required property real fraction
        required property bool isMonth
        required property bool isOpen
        required property string key
        required property string title

        Accessible.name: title + " " + duration
        focusPolicy: isMonth ? Qt.TabFocus : Qt.NoFocus
        height: isMonth ? 28 : 24
        hoverEnabled: isMonth
        role: isMonth ? Accessible.Button : Accessible.StaticText
        width: ListView.view.width - 12

        background: Item {
            StateLayer {
                anchors.fill: parent
                control: row
                radius: 4
                visible: row.isMonth
            }
        }
        contentItem: Item {
            // Once for the card, and once for the bar, which covers a part of it.
            DurationBarTexts {
                color: row.isMonth ? Theme.secondary : Theme.onSurface
                row: row
            }
            Item {
                clip: true
                height: row.height
                width: row.barWidth

                Rectangle {
                    anchors.fill: parent
                    color: row.isMonth ? "#81c784" : "#90caf9"
                    radius: 4
                }
                DurationBarTexts {
                    // The bar is as light by day as at night.
                    color: "#de000000"
                    row: row
                }
            }
        }

        onClicked: {
            if (isMonth)
                bars.toggle(key);
        }
    }

    DurationBars {
        id: bars
    }
    FollowFocus {
        area: chart
    }
}
