// An entry of an EntryGroup, with the number of records that its page has.
import QtQuick
import Reader.Ui

EntryButton {
    readonly property bool exists: Navigator.exists(route)
    property string label
    property var parameters: ({})
    required property string route

    text: Trans.tr(label)
    value: parent?.counts[route] ?? ""
    visible: exists

    onClicked: Navigator.open(route, undefined, parameters)
}
