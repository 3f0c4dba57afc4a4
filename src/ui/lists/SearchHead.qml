// The head of a list beside a book: how much there is, the way to turn it around, and the field to search it.
//   SearchHead { count: Trans.tr(…); positive: logic.positive; text: logic.filter; onReversed: …; onChanged: text => … }
import QtQuick
import Reader.Ui

FocusScope {
    id: head

    property alias count: label.text
    property alias hint: field.hint
    // In the order of the book.
    property bool positive: true
    property alias text: field.text
    property color textColor: Theme.onSurface

    // The field is emptied by its button, too.
    signal changed(string text)
    signal reversed

    implicitHeight: 72

    AppText {
        id: label
        color: head.textColor
        font.pixelSize: 12
        height: 32
        verticalAlignment: Text.AlignVCenter
        x: 16
    }
    AppButton {
        anchors.right: parent.right
        anchors.rightMargin: 8
        font.pixelSize: 12
        horizontalPadding: 8
        implicitHeight: 28
        text: Trans.tr(head.positive ? "read_toc_reversed" : "read_toc_positive")
        y: 2

        onClicked: head.reversed()
    }
    RTextField {
        id: field
        anchors.bottom: parent.bottom
        anchors.left: parent.left
        anchors.leftMargin: 12
        anchors.right: parent.right
        anchors.rightMargin: 12
        color: Theme.surfaceContainerHigh
        focus: true

        onChanged: text => head.changed(text)
        onClear: head.changed("")
    }
}
