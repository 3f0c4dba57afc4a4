// The bar at the top of the reader's menu: the way back, the book's name, and what concerns the book as a whole.
import QtQuick
import Reader.Ui
import Reader.Reading

Item {
    id: bar

    required property Reader3rdLogic logic

    implicitHeight: 48

    PanelGround {
        anchors.fill: parent
    }
    BarButton {
        id: backButton
        anchors.verticalCenter: parent.verticalCenter
        label: Trans.tr("common_back")
        symbol: "arrow_back"
        x: 4

        onClicked: bar.logic.system.back()
    }
    PressArea {
        Accessible.name: bar.logic.bookName
        anchors.left: backButton.right
        anchors.right: actions.left
        enabled: infoButton.visible
        height: parent.height

        contentItem: AppText {
            color: Theme.primary
            elide: Text.ElideRight
            font.pixelSize: 14
            text: bar.logic.bookName
            verticalAlignment: Text.AlignVCenter
        }

        onClicked: bar.logic.action.toBookInfo()
    }
    Row {
        id: actions
        anchors.right: parent.right
        anchors.rightMargin: 4
        anchors.verticalCenter: parent.verticalCenter

        BarButton {
            label: Trans.tr("read_toWeb")
            symbol: "link"
            visible: bar.logic.action.hasWeb

            onClicked: bar.logic.action.toWeb()
        }
        BarButton {
            id: infoButton
            label: Trans.tr("read_toInfo")
            symbol: "info"
            visible: bar.logic.action.hasInfo

            onClicked: bar.logic.action.toBookInfo()
        }
        BarButton {
            label: Trans.tr(bar.logic.inShelf ? "shelf_shiftOut" : "shelf_shiftIn")
            symbol: bar.logic.inShelf ? "library_add_check" : "library_add"

            onClicked: bar.logic.action.toggleShelf()
            // Its second click would undo the first.
            onDoubleClicked: {
            }
        }
        BarButton {
            label: Trans.tr(bar.logic.inBookmark ? "read_removeBookmark" : "read_addBookmark")
            symbol: bar.logic.inBookmark ? "bookmark_remove" : "bookmark_add"

            onClicked: bar.logic.action.toggleBookmark()
            // Its second click would undo the first.
            onDoubleClicked: {
            }
        }
    }

    component BarButton: IconButton {
        color: Theme.primary
        height: 44
        width: 44
    }
}
