// A font's name in its own letters; in the usual ones until they are drawn, and where the font lacks them.
import QtQuick
import QtQuick.Window
import Reader.Ui

Item {
    id: sample

    property color color: Theme.onSurface
    readonly property bool drawn: image.status === Image.Ready && image.implicitWidth > 1
    // As themes and preferences name it.
    required property string font
    property real pixelSize: 12
    property string text: FontSamples.nameOf(font)

    Accessible.name: text
    Accessible.role: Accessible.StaticText
    clip: true
    implicitHeight: label.implicitHeight
    implicitWidth: drawn ? image.width : label.implicitWidth

    AppText {
        id: label
        Accessible.ignored: true
        anchors.verticalCenter: parent.verticalCenter
        color: sample.color
        elide: Text.ElideRight
        font.family: FontSamples.familyOf(sample.font) || Theme.fontFamily
        font.pixelSize: sample.pixelSize
        text: sample.text
        visible: !sample.drawn
        width: Math.min(implicitWidth, parent.width)
    }
    Image {
        id: image
        anchors.verticalCenter: parent.verticalCenter
        height: implicitHeight / Screen.devicePixelRatio
        source: FontSamples.url(sample.font, sample.text, sample.color, sample.pixelSize * Screen.devicePixelRatio)
        visible: sample.drawn
        width: implicitWidth / Screen.devicePixelRatio
    }
}
