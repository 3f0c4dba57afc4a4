// A sheet of PanelButtons, perhaps under a title.
import QtQuick
import Reader.Ui

SheetFrame {
    default property alias buttons: flow.buttons
    property alias title: heading.text

    Accessible.name: title || Trans.tr("common_moreCommand")
    bottomPadding: 16
    hasHandle: true
    padding: 8
    topPadding: 16

    AppText {
        id: heading
        Accessible.role: Accessible.Heading
        elide: Text.ElideRight
        font.weight: Font.Medium
        horizontalAlignment: Text.AlignHCenter
        visible: text !== ""
    }
    ButtonFlow {
        id: flow
    }
}
