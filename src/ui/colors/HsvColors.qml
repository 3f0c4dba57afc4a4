// A colour of free choice: saturation and brightness in an area, hue and opacity on sliders, or as a number.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

Flickable {
    id: picker

    property color color
    // Grey has no hue: the one it had stays.
    property real hue: 0
    readonly property color pure: Qt.hsva(hue, 1, 1, 1)

    signal picked(color color)

    function take() {
        if (color.hsvHue >= 0 && color.hsvSaturation > 0 && color.hsvValue > 0)
            hue = color.hsvHue;
    }
    function whole(value, unit = 100) {
        return Math.round(value * unit);
    }

    boundsBehavior: Flickable.StopAtBounds
    clip: true
    contentHeight: column.height + 16

    T.ScrollBar.vertical: ScrollLine {
        implicitWidth: 20
        padding: 7
    }

    Component.onCompleted: take()
    onColorChanged: take()

    Column {
        id: column
        spacing: 12
        width: Math.min(300, picker.width - 32)
        x: Math.max(16, (picker.width - width) / 2)
        y: 8

        Rectangle {
            id: area
            function pick(x, y) {
                const saturation = Math.max(0, Math.min(x / width, 1));
                const brightness = 1 - Math.max(0, Math.min(y / height, 1));
                // Where there was no colour, the first one can be seen.
                picker.picked(Qt.hsva(picker.hue, saturation, brightness, picker.color.a || 1));
            }

            color: picker.pure
            height: width * 0.4
            width: parent.width

            Rectangle {
                anchors.fill: parent

                gradient: Gradient {
                    orientation: Gradient.Horizontal

                    GradientStop {
                        color: "white"
                        position: 0
                    }
                    GradientStop {
                        color: "#00ffffff"
                        position: 1
                    }
                }
            }
            Rectangle {
                anchors.fill: parent

                gradient: Gradient {
                    GradientStop {
                        color: "#00000000"
                        position: 0
                    }
                    GradientStop {
                        color: "black"
                        position: 1
                    }
                }
            }
            Rectangle {
                border.color: picker.color.hsvValue > 0.6 && picker.color.hsvSaturation < 0.5 ? "black" : "white"
                border.width: 2
                color: "transparent"
                height: 14
                radius: 7
                width: 14
                x: picker.color.hsvSaturation * area.width - 7
                y: (1 - picker.color.hsvValue) * area.height - 7
            }
            MouseArea {
                anchors.fill: parent
                preventStealing: true

                onPositionChanged: mouse => area.pick(mouse.x, mouse.y)
                onPressed: mouse => area.pick(mouse.x, mouse.y)
            }
        }
        Row {
            spacing: 12
            width: parent.width

            // Light shines through thin colours.
            Rectangle {
                anchors.verticalCenter: parent.verticalCenter
                color: "white"
                height: 40
                radius: 20
                width: 40

                Rectangle {
                    anchors.fill: parent
                    border.color: Theme.outlineVariant
                    color: picker.color
                    radius: 20
                }
            }
            Column {
                spacing: 4
                width: parent.width - 52

                GradientSlider {
                    label: "H"
                    value: picker.hue
                    width: parent.width

                    track: Gradient {
                        orientation: Gradient.Horizontal

                        GradientStop {
                            color: "#ff0000"
                            position: 0
                        }
                        GradientStop {
                            color: "#ffff00"
                            position: 1 / 6
                        }
                        GradientStop {
                            color: "#00ff00"
                            position: 2 / 6
                        }
                        GradientStop {
                            color: "#00ffff"
                            position: 3 / 6
                        }
                        GradientStop {
                            color: "#0000ff"
                            position: 4 / 6
                        }
                        GradientStop {
                            color: "#ff00ff"
                            position: 5 / 6
                        }
                        GradientStop {
                            color: "#ff0000"
                            position: 1
                        }
                    }

                    onMoved: {
                        picker.hue = value;
                        const color = picker.color;
                        picker.picked(color.a === 0 ? picker.pure : Qt.hsva(value, color.hsvSaturation, color.hsvValue, color.a));
                    }
                }
                GradientSlider {
                    label: "A"
                    value: picker.color.a
                    width: parent.width

                    track: Gradient {
                        orientation: Gradient.Horizontal

                        GradientStop {
                            color: Qt.alpha(picker.color, 0)
                            position: 0
                        }
                        GradientStop {
                            color: Qt.alpha(picker.color, 1)
                            position: 1
                        }
                    }

                    onMoved: picker.picked(Qt.alpha(picker.color, value))
                }
            }
        }
        Grid {
            columnSpacing: 16
            columns: 4
            rowSpacing: 4

            Repeater {
                model: {
                    const c = picker.color;
                    const hue = picker.whole(picker.hue, 360) + "°";
                    return ["RGB", picker.whole(c.r, 255), picker.whole(c.g, 255), picker.whole(c.b, 255), "HSV", hue, picker.whole(c.hsvSaturation) + "%", picker.whole(c.hsvValue) + "%", "HSL", hue, picker.whole(c.hslSaturation) + "%", picker.whole(c.hslLightness) + "%"];
                }

                AppText {
                    required property int index
                    required property var modelData

                    color: index % 4 === 0 ? Theme.onSurfaceVariant : Theme.onSurface
                    font.pixelSize: 12
                    text: modelData
                }
            }
        }
        Rectangle {
            border.color: hex.activeFocus ? Theme.primary : Theme.outlineVariant
            color: "transparent"
            height: 32
            radius: Theme.radius
            width: 120

            AppText {
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.onSurfaceVariant
                text: "#"
                x: 10
            }
            FieldBase {
                id: hex

                // Alpha first, as the rest of the program writes colours.
                readonly property string current: picker.color.a < 1 ? picker.color.toString().slice(1) : picker.color.toString().slice(-6)

                Accessible.name: "#"
                anchors.fill: parent
                anchors.leftMargin: 22
                anchors.rightMargin: 8
                text: current.toUpperCase()

                validator: RegularExpressionValidator {
                    // Copied colours bring their own #.
                    regularExpression: /#?([0-9a-fA-F]{2})?[0-9a-fA-F]{6}/
                }

                onActiveFocusChanged: text = current.toUpperCase()
                onCurrentChanged: {
                    if (!activeFocus)
                        text = current.toUpperCase();
                }
                onTextEdited: {
                    if (acceptableInput)
                        picker.picked("#" + text.replace("#", ""));
                }
            }
        }
    }
}
