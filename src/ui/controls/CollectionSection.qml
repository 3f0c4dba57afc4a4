// One section of a CollectionView: cells that stand in it, or a model with a delegate for each row.
//   CollectionSection { title: …; SwitchCell { … } ListCell { … } }
//   CollectionSection { title: …; model: logic.tasks; delegate: ListCell { required property string name; title: name } }
import QtQuick

QtObject {
    // Views at the end of the title line.
    property list<Item> actions
    default property list<Item> cells
    property Component delegate
    // The model's cells come row by row: a screenful of rich ones takes longer than a frame.
    property bool gradual: false
    // Of each cell; below 1 the view's own.
    property real itemHeight: 0
    property var model
    property string title
    property bool visible: true
}
