// Edits the theme that the pages are drawn with.
import QtQuick
import Reader.Reading
import Reader.Ui

BottomPanel {
    id: panel

    readonly property ThemeEditor editor: logic.themeEditor

    // A hint of the page, which mustn't disturb.
    opaqueness: 0.97

    actions: [
        AppButton {
            font.pixelSize: 12
            horizontalPadding: 8
            implicitHeight: 32
            text: Trans.tr("theme_edit_copy")

            onClicked: panel.editor.copy()
        },
        AppButton {
            font.pixelSize: 12
            horizontalPadding: 8
            implicitHeight: 32
            text: Trans.tr("theme_edit_share")

            onClicked: panel.editor.share()
        }
    ]
    titleView: ThemeName {
        anchors.centerIn: parent
        editor: panel.editor
        width: parent.width
    }

    Item {
        ThemeAttributes {
            anchors.bottom: presets.top
            anchors.bottomMargin: 8
            anchors.top: parent.top
            logic: panel.logic
            width: parent.width
        }
        Row {
            id: presets
            anchors.bottom: parent.bottom
            anchors.bottomMargin: 8
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 8

            Repeater {
                model: ["regular", "compact", "wide", "ultra"]

                SmallButton {
                    required property string modelData

                    text: Trans.tr("theme_edit_" + modelData)

                    onClicked: panel.editor.changeSpacing(modelData)
                }
            }
            SmallButton {
                danger: true
                text: Trans.tr(panel.editor.preset ? "theme_edit_reset" : "theme_edit_delete")

                onClicked: {
                    if (panel.editor.preset)
                        panel.editor.reset();
                    else
                        panel.editor.remove();
                }
            }
        }
    }
}
