// One of several values that stand side by side:
//   ChoiceChip { text: …; chosen: logic.sort === 1; onClicked: logic.sort = 1 }
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

T.AbstractButton {
    id: chip

    property bool chosen: false

    Accessible.checkable: true
    Accessible.checked: chosen
    Accessible.name: text
    Accessible.role: Accessible.RadioButton
    focusPolicy: Qt.TabFocus
    horizontalPadding: 14
    hoverEnabled: true
    implicitHeight: 32
    implicitWidth: Math.max(48, implicitContentWidth + leftPadding + rightPadding)

    background: Rectangle {
        color: chip.chosen ? Theme.primary : Theme.surfaceContainerHighest
        radius: 16

        StateLayer {
            control: chip
        }
    }
    contentItem: AppText {
        color: chip.chosen ? Theme.onPrimary : Theme.onSurface
        elide: Text.ElideRight
        font.pixelSize: 12
        horizontalAlignment: Text.AlignHCenter
        text: chip.text
        verticalAlignment: Text.AlignVCenter
    }

    Keys.onEnterPressed: clicked()
    Keys.onReturnPressed: clicked()
}
