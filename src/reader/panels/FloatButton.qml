// A button that floats over the page: a symbol with its text beside it, or a disc with the symbol alone.
import QtQuick
import QtQuick.Layouts
import Reader.Ui

PressArea {
    id: button

    property real fontSize: withText ? 11 : 9
    // What it would take with its text, whether that shows or not.
    readonly property real fullWidth: symbol === "" ? 40 : Math.ceil(measure.advanceWidth) + 42
    // A ring around the symbol turns, and another fills, while this isn't negative.
    property real progress: -1
    // The text beside the symbol.
    property string shortText: text
    property string symbol
    property bool withText: true

    Accessible.name: text
    Layout.alignment: Qt.AlignBottom
    implicitHeight: withText ? 32 : 40
    implicitWidth: withText ? implicitContentWidth + 24 : 40

    background: Item {
        SoftShadow {
            radius: height / 2
        }
        Rectangle {
            anchors.fill: parent
            color: Theme.secondaryContainer
            radius: height / 2

            StateLayer {
                control: button
            }
        }
    }
    contentItem: Item {
        implicitWidth: face.width

        Row {
            id: face
            anchors.centerIn: parent
            spacing: 4

            Item {
                anchors.verticalCenter: parent.verticalCenter
                height: width
                visible: button.symbol !== ""
                width: button.withText ? 14 : 20

                Icon {
                    anchors.centerIn: parent
                    color: Theme.secondary
                    name: button.symbol
                    size: parent.width
                }
                Loader {
                    active: button.progress >= 0
                    anchors.centerIn: parent
                    height: width
                    width: parent.width + 6

                    sourceComponent: Item {
                        ProgressRing {
                            anchors.fill: parent
                            color: Qt.alpha(Theme.primary, 0.5)
                            progress: button.progress
                            stroke: 2
                        }
                        ProgressRing {
                            anchors.fill: parent
                            stroke: 2
                        }
                    }
                }
            }
            AppText {
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.secondary
                font.pixelSize: button.fontSize
                horizontalAlignment: Text.AlignHCenter
                maximumLineCount: 2
                text: button.withText ? button.shortText : button.text
                visible: button.withText || button.symbol === ""
                width: button.withText ? undefined : 2.7 * button.fontSize
                wrapMode: button.withText ? Text.NoWrap : Text.Wrap
            }
        }
    }

    TextMetrics {
        id: measure
        font.family: Theme.fontFamily
        font.pixelSize: 11
        text: button.shortText
    }
    Hint {
        control: button
        text: button.withText ? "" : button.text
    }
}
