// A button with a text and perhaps a symbol. `kind`: "text", "filled", "tonal", "pale" or "outlined"; `danger` warns.
import QtQuick
import Reader.Ui

PressArea {
    id: button

    // Of symbol and text, in a button that is wider than they are.
    property int alignment: Qt.AlignHCenter
    property bool danger: false
    property color fill: {
        if (kind === "filled")
            return danger ? Theme.error : Theme.primary;
        if (kind === "pale")
            return Qt.alpha(Theme.primaryContainer, 0.5);
        return kind === "tonal" ? Theme.secondaryContainer : "transparent";
    }
    property color foreground: {
        if (kind === "filled")
            return danger ? Theme.onError : Theme.onPrimary;
        if (danger)
            return Theme.error;
        return kind === "tonal" ? Theme.onSecondaryContainer : Theme.primary;
    }
    property string kind: "text"
    property color outline: Theme.outline
    property real radius: Theme.radius
    property string symbol

    Accessible.name: text
    font.capitalization: Font.MixedCase
    font.family: Theme.fontFamily
    font.pixelSize: 14
    horizontalPadding: 12
    implicitHeight: 36
    implicitWidth: Math.max(48, implicitContentWidth + leftPadding + rightPadding)

    background: Rectangle {
        border.color: button.outline
        border.width: button.kind === "outlined" ? 1 : 0
        color: !button.faded || button.fill.a === 0 ? button.fill : Qt.alpha(Theme.onSurface, 0.12)
        radius: button.radius

        StateLayer {
            color: button.foreground
            control: button
        }
    }
    contentItem: Item {
        id: content

        readonly property color color: button.faded ? Theme.onSurface : button.foreground
        // What the symbol takes.
        readonly property real indent: button.symbol === "" ? 0 : icon.size + 6
        readonly property real slack: button.alignment === Qt.AlignLeft ? 0 : Math.max(0, (width - implicitWidth) / 2)

        implicitHeight: label.implicitHeight
        implicitWidth: label.implicitWidth + indent
        opacity: button.faded ? 0.38 : 1

        Icon {
            id: icon
            anchors.verticalCenter: parent.verticalCenter
            color: content.color
            name: button.symbol
            size: 18
            visible: button.symbol !== ""
            x: content.slack
        }
        AppText {
            id: label
            anchors.verticalCenter: parent.verticalCenter
            color: content.color
            elide: Text.ElideRight
            font: button.font
            text: button.text
            width: Math.min(implicitWidth, content.width - content.indent)
            x: content.slack + content.indent
        }
    }

    // What an input method still holds belongs to the text, too. While the button is held, it would filter the list around it,
    // and another row would lie below the pointer.
    onClicked: Qt.inputMethod.commit()
}
