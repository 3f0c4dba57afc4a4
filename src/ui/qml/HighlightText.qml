// A text in which some words stand out, in whatever case they are written:
//   HighlightText { text: excerpt; words: [keyword] }
import QtQuick
import Reader.Ui

AppText {
    property bool highlightBold: true
    property color highlightColor: color
    property var words: []
}
