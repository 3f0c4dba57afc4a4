// A page in a sheet, with its own title bar: SheetPage { title: …; actions: [IconButton { … }]; ListView { … } }
import QtQuick
import Reader.Ui

FocusScope {
    id: sheet

    property alias actions: extra.data
    default property alias content: page.content
    // How much of the window's height the sheet takes.
    property real part: 0.8
    property alias title: page.title
    property alias titleView: page.titleView

    Accessible.name: title
    Accessible.role: Accessible.Dialog
    focus: true
    implicitHeight: part * (Window.height ?? 0)
    implicitWidth: 720

    SheetGround {
        anchors.fill: parent
    }
    PageFrame {
        id: page
        Accessible.ignored: true
        anchors.fill: parent
        anchors.topMargin: 4
        color: "transparent"
        focus: true
        hasBack: false

        actions: [
            Row {
                id: extra
            },
            IconButton {
                label: Trans.tr("common_close")
                symbol: "close"

                onClicked: sheet.Route.close()
            }
        ]
    }
}
