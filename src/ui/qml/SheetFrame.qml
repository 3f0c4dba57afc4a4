// The ground of the sheets that come up from the window's foot: Navigator.openSheet("…", {…}) shows them.
//   SheetFrame { hasHandle: true; Column { width: parent.width; … } }
import QtQuick
import Reader.Ui

Rectangle {
    id: sheet

    default property alias content: column.data
    property bool hasHandle: true
    property real padding: 16
    property real spacing: 8

    color: Theme.surfaceContainerLow
    implicitHeight: column.height + 2 * padding
    implicitWidth: 500

    Column {
        id: column
        spacing: sheet.spacing
        width: parent.width - 2 * sheet.padding
        x: sheet.padding
        y: sheet.padding
    }
}
