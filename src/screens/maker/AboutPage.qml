// The program's version, and the maker's pages about it.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property AboutLogic logic

    title: Trans.tr("mine_main_about")

    ScrollArea {
        anchors.fill: parent
        focus: true
        padding: 16

        Image {
            anchors.horizontalCenter: parent.horizontalCenter
            height: 120
            source: "image://appIcon/AppIcon"
            sourceSize: Qt.size(240, 240)
            width: 120
        }
        AppText {
            anchors.horizontalCenter: parent.horizontalCenter
            bottomPadding: 20
            text: page.logic.version
            topPadding: 16
        }
        Column {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 8
            width: Math.min(parent.width, 480)

            Repeater {
                model: ["introduction", "plan", "changelog", "guideline", "openSource", "privacy"]

                ListCell {
                    required property string modelData

                    title: Trans.tr("mine_about_" + modelData)
                    width: parent?.width ?? 0

                    onTap: {
                        if (modelData === "changelog")
                            Navigator.open("/mine/changeLog");
                        else if (modelData === "openSource")
                            Navigator.open("/mine/licences");
                        else
                            page.logic.open("mine_about_" + modelData);
                    }
                }
            }
        }
        AppText {
            color: Theme.onSurfaceVariant
            font.pixelSize: 12
            horizontalAlignment: Text.AlignHCenter
            text: Trans.tr("mine_about_copyright", {
                    "m": page.logic.year
                })
            topPadding: 16
            width: parent.width
            wrapMode: Text.Wrap
        }
    }
}
