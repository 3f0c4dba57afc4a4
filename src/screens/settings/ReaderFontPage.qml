// Chooses a font.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property ReaderFontLogic logic

    title: Trans.tr("mine_read_font_choose")

    FontFiles {
        anchors.fill: parent
        chosen: Prefs[page.logic.pref]
        focus: true

        onPicked: font => Prefs[page.logic.pref] = font
    }
}
