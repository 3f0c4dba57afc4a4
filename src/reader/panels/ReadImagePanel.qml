// The picture behind the pages.
import QtQuick
import Reader.Ui

BottomPanel {
    id: panel
    title: logic.themeEditor.title

    actions: AppButton {
        font.pixelSize: 12
        horizontalPadding: 8
        implicitHeight: 32
        text: Trans.tr("common_import")

        onClicked: Imports.open("image")
    }

    PictureFiles {
        chosen: panel.logic.themeEditor.value ?? ""
        fullWidth: Window.width - 48

        onPicked: picture => panel.logic.themeEditor.choose(picture)
    }
}
