// A centred line on a book's cover.
import QtQuick
import Reader.Ui

AppText {
    color: Theme.secondary
    elide: Text.ElideRight
    horizontalAlignment: Text.AlignHCenter
    maximumLineCount: 1
    width: parent?.width ?? 0
}
