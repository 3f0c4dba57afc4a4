// A text in which some words stand out, in whatever case they are written:
//   HighlightText { text: excerpt; words: [keyword]; highlightColor: Theme.primary }
import QtQuick
import Reader.Ui

Item {
    id: view

    property alias color: label.color
    property alias font: label.font
    property bool highlightBold: true
    property color highlightColor: color
    // Nothing in it counts as markup.
    property string text
    property var words: []

    Accessible.name: text
    Accessible.role: Accessible.StaticText
    implicitHeight: label.implicitHeight
    implicitWidth: label.implicitWidth

    AppText {
        id: label
        Accessible.ignored: true
        elide: Text.ElideRight
        maximumLineCount: 4
        text: Highlight.markup(view.text, view.words, view.highlightColor, view.highlightBold)
        textFormat: Text.StyledText
        width: view.width
        wrapMode: Text.Wrap
    }
}
