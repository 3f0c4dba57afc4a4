// A text in which some words stand out, in whatever case they are written:
//   HighlightText { text: excerpt; words: [keyword]; highlightColor: Theme.primary }
import QtQuick
import Reader.Ui

Text {
    id: view

    property bool highlightBold: true
    property color highlightColor: color
    // Nothing in it counts as markup.
    required property string plainText
    property var words: []

    Accessible.name: plainText
    color: Theme.onSurface
    elide: Text.ElideRight
    font.family: Theme.fontFamily
    font.pixelSize: 14
    maximumLineCount: 4
    text: Highlight.markup(plainText, words, highlightColor, highlightBold)
    textFormat: Text.StyledText
    wrapMode: Text.Wrap
}
