// What a list shows while it has nothing to show: EmptyWidget { loading: logic.loading; EmptyButton { preset: "source" } }
import QtQuick
import Reader.Ui

Flickable {
    default property alias buttons: column.data
    // A symbol.
    property string icon
    property bool loading: false
    property real minHeight: 0
    property string subtitle
    property string title: Trans.tr("empty_title_common")

    Column {
        id: column
    }
}
