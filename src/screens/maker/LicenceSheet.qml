// The text of a licence.
import QtQuick
import Reader.Ui

SheetPage {
    id: sheet

    property var paragraphs: []

    RowList {
        anchors.fill: parent
        focus: true
        model: sheet.paragraphs
        spacing: 10

        delegate: AppText {
            required property string modelData

            font.pixelSize: 12
            leftPadding: 16
            rightPadding: 16
            text: modelData
            width: ListView.view.width
            wrapMode: Text.Wrap
        }
    }
}
