// A dialog over a sheet over a page, a toast and the busy ring.
import QtQuick
import Reader.Ui

RootView {
    id: root

    property string what: "dialog"

    Component.onCompleted: {
        Navigator.open("/not_found");
        Navigator.openSheet(sheet, {}, result => console.log("sheet gave", result));
        Navigator.openDialog("Ui/ConfirmDialog.qml", {
                "message": "要删除这本书吗？It will be gone for good, with all its bookmarks and notes."
            });
        Toast.show("已复制到剪贴板");
    }

    Component {
        id: sheet
        Rectangle {
            color: Theme.surfaceContainerLow
            implicitHeight: 300
            radius: Theme.dialogRadius

            AppText {
                anchors.centerIn: parent
                text: "A sheet " + Route.kind
            }
        }
    }
}
