// A cover from a file of the program, or a drawn one with the title on it.
import QtQuick
import Reader.Ui

Item {
    id: cover

    // The file belongs to the covers that were taken out of books.
    property bool coverEmbedded: false
    property real radius: 0
    // A file's name, a picture of the program ("assets/…") or nothing.
    property string src
    property string title
}
