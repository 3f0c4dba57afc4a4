// A button in the reader's panels.
import QtQuick
import Reader.Ui

AppButton {
    fill: Qt.alpha(Theme.primary, 0.06)
    font.pixelSize: 12
    horizontalPadding: 8
    implicitHeight: 32
    implicitWidth: Math.max(32, implicitContentWidth + leftPadding + rightPadding)
}
