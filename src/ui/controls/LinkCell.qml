// A row that leads to another page. It isn't shown while that page doesn't exist.
import QtQuick
import Reader.Ui

ListCell {
    property var argument
    readonly property bool exists: Navigator.exists(route)
    // The key of its text.
    property string label
    required property string route

    title: Trans.tr(label)
    visible: exists

    onTap: Navigator.open(route, argument)
}
