// The quick settings of the pages: size and font, theme, space between the lines, and ways to the other panels.
import QtQuick
import QtQuick.Layouts
import Reader.Ui
import Reader.Reading

Item {
    id: panel

    // The theme reader edits the theme, the basic one its preferences.
    readonly property bool basic: !Prefs.reader3rd
    readonly property ThemeEditor editor: logic.themeEditor
    readonly property real lineSpacing: basic ? Prefs.lineSpacing : values.global.lineSpacing ?? 0
    required property Reader3rdLogic logic
    readonly property var values: editor.values

    implicitHeight: rows.height + 24

    PanelGround {
        anchors.fill: parent
        shadowAbove: true
    }
    ColumnLayout {
        id: rows
        anchors.horizontalCenter: parent.horizontalCenter
        spacing: 8
        width: Math.min(parent.width - 32, 640)
        y: 16

        RowLayout {
            SmallButton {
                Accessible.description: fontSize.text
                Accessible.name: Trans.tr("theme_font_minus")
                font.pixelSize: 14
                implicitWidth: 48
                repeats: true
                text: "A-"

                onClicked: panel.editor.minusFont()

                Spoken {
                    text: fontSize.text
                }
            }
            AppText {
                id: fontSize
                Layout.preferredWidth: 32
                color: Theme.primary
                elide: Text.ElideRight
                horizontalAlignment: Text.AlignHCenter
                text: panel.basic ? Prefs.fontSize : panel.values.content.fontSize ?? 20
            }
            SmallButton {
                Accessible.description: fontSize.text
                Accessible.name: Trans.tr("theme_font_plus")
                font.pixelSize: 14
                implicitWidth: 48
                repeats: true
                text: "A+"

                onClicked: panel.editor.plusFont()

                Spoken {
                    text: fontSize.text
                }
            }
            Item {
                Layout.fillWidth: true
            }
            SmallButton {
                text: Trans.tr("theme_attr_backgroundImage")
                visible: !panel.basic

                onClicked: panel.editor.edit(panel.logic.theme.dark ? "darkGlobal" : "global", "backgroundImage")
            }
            SmallButton {
                implicitWidth: 60
                text: FontSamples.nameOf(panel.values.global.fontFamily ?? "")

                onClicked: panel.editor.edit("global", "fontFamily")
            }
        }
        RowLayout {
            // By number: a tile keeps the focus while its theme changes.
            Repeater {
                model: Math.min(panel.logic.theme.tiles.length, 5)

                ThemeTile {
                    required property int index

                    Layout.fillWidth: true
                    Layout.maximumWidth: 96
                    Layout.minimumWidth: 48
                    fontSize: 12
                    implicitHeight: 32
                    look: panel.logic.theme.tiles[index] ?? ({})

                    onClicked: panel.logic.theme.changeTheme(look.id)

                    Rectangle {
                        anchors.fill: parent
                        border.color: parent.foreground
                        border.width: 2
                        color: "transparent"
                        radius: 5
                        visible: parent.chosen
                    }
                }
            }
            Item {
                Layout.fillWidth: true
            }
            SmallButton {
                text: Trans.tr("theme_common_more")
                visible: !panel.basic

                onClicked: panel.logic.panel.show(ReadPanel.ThemeList)
            }
        }
        RowLayout {
            Repeater {
                model: [[20, "density_large"], [15, "density_medium"], [12, "density_small"], [10, "view_headline"]]

                IconButton {
                    required property int index
                    required property var modelData

                    Layout.fillWidth: true
                    Layout.maximumWidth: 96
                    Layout.minimumWidth: 56
                    chosen: modelData[0] === panel.lineSpacing
                    color: Theme.primary
                    fill: Qt.alpha(Theme.primary, 0.06)
                    implicitHeight: 32
                    label: Trans.tr("read_spacing") + " " + index
                    padding: 4
                    role: Accessible.RadioButton
                    symbol: modelData[1]

                    onClicked: {
                        if (panel.basic)
                            Prefs.lineSpacing = modelData[0];
                        else
                            panel.editor.set("global", "lineSpacing", modelData[0]);
                    }

                    Rectangle {
                        anchors.fill: parent
                        border.color: Qt.alpha(Theme.primary, 0.7)
                        border.width: 2
                        color: "transparent"
                        radius: parent.radius
                        visible: parent.chosen
                    }
                }
            }
            Item {
                Layout.fillWidth: true
            }
            SmallButton {
                text: Trans.tr(panel.basic ? "pref_read_layout_label" : "theme_common_edit")

                onClicked: panel.logic.panel.show(panel.basic ? ReadPanel.BasicLayout : ReadPanel.ThemeEdit)
            }
        }
        RowLayout {
            spacing: 0

            LinkButton {
                panelNumber: ReadPanel.AutoMini
                text: Trans.tr("read_autoRead")
            }
            LinkButton {
                panelNumber: ReadPanel.TapArea
                text: Trans.tr("pref_read_action_title")
            }
            LinkButton {
                panelNumber: ReadPanel.Flip
                text: Trans.tr("pref_read_flip_" + Prefs.flip)
            }
            LinkButton {
                text: Trans.tr("read_more")
                visible: Navigator.exists("/mine/read_setting")

                onClicked: panel.logic.action.toMore()
            }
        }
    }

    component LinkButton: AppButton {
        // What it shows, if it isn't a page.
        property int panelNumber: ReadPanel.None

        Layout.fillWidth: true
        font.pixelSize: 12
        implicitHeight: 32
        leftPadding: 4
        rightPadding: 20

        onClicked: {
            if (panelNumber !== ReadPanel.None)
                panel.logic.panel.show(panelNumber);
        }

        Icon {
            anchors.verticalCenter: parent.verticalCenter
            color: parent.foreground
            name: "chevron_right"
            size: 14
            // Behind the text, which stands in the middle.
            x: parent.leftPadding + (parent.availableWidth + parent.implicitContentWidth) / 2
        }
    }
}
