// A file of the picture folder, to choose and to delete.
import QtQuick
import Reader.Ui

Item {
    id: tile

    required property string fileName
    property bool selected: false

    signal deleted
    signal tap
}
