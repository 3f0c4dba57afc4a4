// A column of items that scrolls by finger, by dragging the mouse and by its wheel. For long lists take a ListView with
// `ScrollBar.vertical: ScrollLine {}`.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

Flickable {
    id: area

    default property alias content: column.data
    property real padding: 0
    property alias spacing: column.spacing

    boundsBehavior: Flickable.StopAtBounds
    clip: true
    contentHeight: column.height + 2 * padding
    contentWidth: width

    T.ScrollBar.vertical: ScrollLine {
    }

    FollowFocus {
        area: area
    }
    Column {
        id: column
        // Newer releases of Qt ask once more when the area has gone.
        width: area ? area.width - 2 * area.padding : 0
        x: area.padding
        y: area.padding
    }
}
