// A title over entries that lead to pages of their own; it isn't shown when none of these exists.
import QtQuick
import Reader.Ui

Column {
    id: group

    property var counts: ({})
    default property alias entries: flow.data
    property string title

    spacing: 8
    visible: flow.entered
    width: parent?.width ?? 0

    SectionHeader {
        leftPadding: 4
        title: group.title
        topPadding: 4
        width: parent.width
    }
    Flow {
        id: flow

        readonly property var counts: group.counts
        readonly property bool entered: Array.from(children).some(entry => entry.exists)

        spacing: 8
        width: parent.width
    }
}
