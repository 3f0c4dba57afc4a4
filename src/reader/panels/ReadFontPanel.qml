// The font of a part of the theme.
import QtQuick
import Reader.Ui

BottomPanel {
    id: panel
    title: logic.themeEditor.title

    FontFiles {
        chosen: panel.logic.themeEditor.value ?? ""
        phoneColumns: 2

        onPicked: font => panel.logic.themeEditor.choose(font)
    }
}
