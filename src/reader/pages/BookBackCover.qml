// The page after a book's last chapter: how long it was read, and where to go from here.
import QtQuick
import Reader.Ui
import Reader.Reading

CoverPage {
    id: cover
    gap: 16

    ReadingFigures {
        id: figures
        bookName: cover.face.name
    }
    Rectangle {
        color: Qt.alpha(Theme.onPrimaryContainer, 16 / 255)
        height: cells.height + 32
        radius: 5
        width: parent.width

        Flow {
            id: cells

            readonly property bool fits: needed + 16 <= width
            readonly property real needed: total.implicitWidth + days.implicitWidth + longest.implicitWidth

            spacing: fits ? Math.floor((width - needed) / 2) : 16
            width: parent.width - 32
            x: 16
            y: 16

            Figure {
                id: total
                minutes: figures.total
                subtitle: figures.startTip
                title: Trans.tr("duration_totalDuration")
            }
            Figure {
                id: days
                number: figures.days
                subtitle: figures.lastTip
                title: Trans.tr("duration_readDays")
                unit: Trans.tr("duration_unit_day")
            }
            Figure {
                id: longest
                minutes: figures.longest
                subtitle: figures.longestDate
                title: Trans.tr("duration_dayLongest")
            }
        }
    }
    Item {
        height: 12 * cover.scaling
        width: 1
    }
    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        spacing: Math.min(40, parent.width - wayStats.width - wayHome.width)

        WayButton {
            id: wayStats
            text: Trans.tr("duration_book_viewDuration")
            visible: cover.logic.action.hasBookDuration

            onClicked: cover.logic.action.toBookDuration()
        }
        WayButton {
            id: wayHome
            text: Trans.tr("read_readNext")

            onClicked: cover.logic.action.toNextBook()
        }
    }

    component Figure: Column {
        id: figure

        // Shown as hours and minutes, unless there is a number with a unit.
        property int minutes: 0
        property int number: -1
        property string subtitle
        property string title
        property string unit

        spacing: 4

        AppText {
            color: Theme.secondary
            font.pixelSize: 12 * cover.scaling
            text: figure.title
        }
        Row {
            Value {
                number: Math.floor(figure.minutes / 60)
                unit: Trans.tr("duration_unitFull_hour")
                visible: number > 0 && figure.number < 0
            }
            Value {
                number: figure.number < 0 ? figure.minutes % 60 : figure.number
                unit: figure.unit || Trans.tr("duration_unitFull_minute")
            }
        }
        AppText {
            color: Theme.secondary
            font.pixelSize: 11 * cover.scaling
            opacity: 0.8
            text: figure.subtitle.trim()
        }
    }
    component Value: Row {
        property int number
        property string unit

        AppText {
            id: digits
            color: Theme.primary
            font.pixelSize: 20 * cover.scaling
            text: parent.number
        }
        AppText {
            anchors.baseline: digits.baseline
            color: Theme.primary
            font.pixelSize: 12 * cover.scaling
            text: parent.unit
        }
    }
    component WayButton: AppButton {
        faded: false
        fill: Qt.alpha(Theme.primary, 25 / 255)
        font.pixelSize: 12 * cover.scaling
        implicitHeight: 40
        implicitWidth: Math.max(120, implicitContentWidth + 32)
        radius: 20
    }
}
