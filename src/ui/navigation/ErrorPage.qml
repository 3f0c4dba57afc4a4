// The page of unknown routes, and of those whose page isn't there.
import QtQuick
import Reader.Ui

PageFrame {
    title: "404"

    AppText {
        anchors.centerIn: parent
        horizontalAlignment: Text.AlignHCenter
        text: Trans.tr("error_pageIsLost")
        width: Math.min(implicitWidth, parent.width - 32)
        wrapMode: Text.Wrap
    }
}
