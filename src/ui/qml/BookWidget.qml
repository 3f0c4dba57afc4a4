// A book in a list. Without `onTap`, `onLongPress` or `onCoverTap` the gesture opens the book.
//   BookWidget { book: model.book; isEdit: logic.editing; isSelected: …; onTap: book => logic.toggle(book) }
import QtQuick
import Reader.Ui

Item {
    id: tile

    required property var book
    property bool isEdit: false
    property bool isSelected: false
    // The book is a search hit, not one of the shelf.
    property bool online: false
    property bool showSourceStatus: false
    // Takes the place of the source's name; empty for none.
    property var tagText
    // Takes the place of the "more" button.
    property alias trailing: trailingRow.data

    signal coverTap(var book)
    signal longPress(var book)
    signal sourceTap(var book)
    signal tap(var book)

    implicitHeight: 92

    Row {
        id: trailingRow
    }
}
