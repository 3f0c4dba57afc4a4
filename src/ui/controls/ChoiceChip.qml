// One of several values that stand side by side:
//   ChoiceChip { text: …; chosen: logic.sort === 1; onClicked: logic.sort = 1 }
import QtQuick
import Reader.Ui

PressArea {
    id: chip
    Accessible.name: text
    horizontalPadding: 14
    implicitHeight: 32
    implicitWidth: Math.max(48, implicitContentWidth + leftPadding + rightPadding)
    role: Accessible.RadioButton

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
}
