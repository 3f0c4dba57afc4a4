// A row of a list or a menu: texts, perhaps a view before them, a value or a view after them.
//   ListCell { title: Trans.tr("…"); trailingText: logic.size; onTap: logic.chooseSize() }
// Without `onTap` nothing happens when it is pressed, and it has no arrow.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

T.AbstractButton {
    id: cell

    property color color: Theme.surfaceContainerLow
    property bool danger: false
    // A view before the texts.
    property alias leading: leadingRow.data
    property real radius: Theme.radius
    // Between the two lines.
    property real spacing: 0
    property string subtitle
    // Takes the place of the second line.
    property alias subtitleView: subtitleRow.data
    property string title
    // Takes the place of the title.
    property alias titleView: titleRow.data
    // Takes the place of value and arrow.
    property alias trailing: trailingRow.data
    property string trailingText

    signal tap

    Row {
        id: leadingRow
    }
    Row {
        id: titleRow
    }
    Row {
        id: subtitleRow
    }
    Row {
        id: trailingRow
    }
}
