// PanelButtons at the foot of a page, as long as `shown`:
//   BottomNavigationPanel { anchors.bottom: parent.bottom; shown: logic.editing; hasClose: true; onClose: … }
import QtQuick
import Reader.Ui

Item {
    id: panel

    default property alias buttons: flow.buttons
    property bool hasClose: false
    property bool shown: true

    signal close

    clip: true
    enabled: shown
    height: shown ? flow.height + 32 : 0
    implicitWidth: 500
    visible: height > 0
    width: parent?.width ?? implicitWidth

    Behavior on height  {
        NumberAnimation {
            duration: 300
            easing.type: Easing.InOutQuad
        }
    }

    Component.onCompleted: Toast.keepClearOf(panel)

    SheetGround {
        anchors.fill: parent
    }
    ButtonFlow {
        id: flow
        width: parent.width - 16
        x: 8
        y: 16
    }
    SmallClose {
        visible: panel.hasClose

        onClicked: panel.close()
    }
}
