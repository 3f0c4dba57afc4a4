// A scrolling grid with as many columns as the window has room for. Delegates take their size from it:
//   AdaptiveGrid { model: …; itemHeight: 64; delegate: ListCell { width: GridView.view.itemWidth; height: GridView.view.itemHeight } }
// With `coverLabelHeight` the cells hold a book cover and that much below it.
import QtQuick
import Reader.Ui

GridView {
    id: grid

    property real columnSpacing: 16
    readonly property int columns: 1
    property real coverLabelHeight: 0
    property real itemHeight: 60
    readonly property real itemWidth: 0
    // How many cells stand side by side on 360 pixels.
    property int phoneColumns: 1
    property real rowSpacing: 8
}
