// The typography of the basic reader, over the dimmed page. A tap beside its controls closes it.
import QtQuick
import Reader.Ui
import Reader.Reading

MouseArea {
    id: view

    // Preferences, by the section that they stand in.
    readonly property var groups: ({
            "text": ["fontSize", "fontWeight", "textIndent"],
            "spacing": ["letterSpacing", "lineSpacing", "titleSpacing", "paragraphSpacing"],
            "column": ["column", "columnSpacing"],
            "margin": ["marginTop", "marginBottom", "marginLeft", "marginRight"],
            "status": ["statusTop", "statusBottom"]
        })
    required property Reader3rdLogic logic

    hoverEnabled: true

    onClicked: logic.panel.home()
    onWheel: wheel => wheel.accepted = true

    // The page still shines through, but not so much that it disturbs.
    Rectangle {
        anchors.horizontalCenter: parent.horizontalCenter
        color: "#80000000"
        height: parent.height
        width: area.width + 32
    }
    Item {
        id: bar
        anchors.horizontalCenter: parent.horizontalCenter
        height: 44
        width: area.width
        y: 12

        AppText {
            Accessible.role: Accessible.Heading
            anchors.verticalCenter: parent.verticalCenter
            color: "white"
            text: Trans.tr("pref_read_layout_label")
        }
        IconButton {
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            color: "white"
            label: Trans.tr("common_close")
            symbol: "close"

            onClicked: view.logic.panel.home()
        }
    }
    ScrollArea {
        id: area
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 16
        anchors.horizontalCenter: parent.horizontalCenter
        anchors.top: bar.bottom
        width: Math.min(parent.width - 32, 640)

        Repeater {
            model: Object.keys(view.groups)

            // One after another: all at once take longer than a frame.
            Loader {
                id: part

                required property string modelData

                asynchronous: true
                width: parent?.width ?? 0

                sourceComponent: Group {
                    name: part.modelData
                }
            }
        }
        Line {
        }
        Item {
            height: 32
            width: parent.width

            AppText {
                id: label
                anchors.verticalCenter: parent.verticalCenter
                color: "white"
                text: Trans.tr("pref_read_layout_pureMode")
                width: 72
            }
            AppText {
                anchors.left: label.right
                anchors.leftMargin: 4
                anchors.right: toggle.left
                anchors.verticalCenter: parent.verticalCenter
                color: "lightgray"
                elide: Text.ElideRight
                font.pixelSize: 11
                text: Trans.tr("pref_read_layout_pureModeTips")
            }
            AppSwitch {
                id: toggle
                Accessible.name: label.text
                anchors.right: parent.right
                anchors.rightMargin: 8
                anchors.verticalCenter: parent.verticalCenter
                chosen: Prefs.cleanMode
                size: 20

                onClicked: Prefs.cleanMode = !chosen
            }
        }
        Line {
        }
        Row {
            bottomPadding: 8
            spacing: (width - 4 * 72) / 3
            topPadding: 8
            width: parent.width

            Repeater {
                model: ["compact", "regular", "plus", "ultra"]

                AppButton {
                    required property string modelData

                    fill: "#33ffffff"
                    foreground: "white"
                    horizontalPadding: 8
                    radius: 16
                    text: Trans.tr("pref_read_layout_" + modelData)
                    width: 72

                    onClicked: view.logic.themeEditor.changeSpacing(modelData)
                }
            }
        }
    }

    // What scrolls would keep the taps between its controls.
    MouseArea {
        height: Math.max(area.height, area.contentHeight)
        parent: area.contentItem
        width: area.width
        z: -1

        onClicked: view.logic.panel.home()
    }

    component Group: Column {
        id: group

        required property string name

        Line {
        }
        AppText {
            Accessible.role: Accessible.Heading
            bottomPadding: 4
            color: "white"
            font.pixelSize: 16
            font.weight: Font.Bold
            text: Trans.tr("pref_read_layout_" + group.name)
            topPadding: 4
        }
        Repeater {
            model: view.groups[group.name]

            SlideStepper {
                required property string modelData

                listenKey: modelData
                max: Prefs.high(modelData)
                min: Prefs.low(modelData)
                title: Trans.tr("pref_read_layout_" + (modelData === "column" ? "columns" : modelData))
                value: Prefs[modelData]
                width: group.width

                // The page follows while the slider is dragged.
                onCurrentChanged: {
                    if (current !== Prefs[modelData])
                        Prefs[modelData] = current;
                }
            }
        }
    }
    component Line: Rectangle {
        color: "#66ffffff"
        height: 1
        width: parent?.width ?? 0
    }
}
