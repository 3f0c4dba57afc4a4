// Above a month or a year of a heat map: what it is, and what was read in it.
import QtQuick
import Reader.Ui

Column {
    property alias summary: summaryText.text
    property alias title: titleText.text

    bottomPadding: 8
    leftPadding: 4

    AppText {
        id: titleText
        font.bold: true
        font.pixelSize: 12
    }
    AppText {
        id: summaryText
        color: Theme.secondary
        font.pixelSize: 12
    }
}
