// What a chapter shows that couldn't be loaded: ways to go on.
import QtQuick
import Reader.Reading
import Reader.Ui

Item {
    id: view

    required property Reader3rdLogic logic

    Column {
        anchors.centerIn: parent
        spacing: 16
        width: parent.width - 32

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: "inbox"
            opacity: 0.5
            size: Math.min(100, view.height / 4)
        }
        AppText {
            horizontalAlignment: Text.AlignHCenter
            text: Trans.tr(view.logic.action.fileMissing ? "book_fileMissing" : view.logic.hasChapters ? "read_contentErrorTips" : "search_noChapter")
            width: parent.width
            wrapMode: Text.Wrap
        }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 16

            WayButton {
                label: Trans.tr("book_chooseFile")
                symbol: "folder_open"
                visible: view.logic.action.fileMissing

                onClicked: view.logic.action.chooseFile()
            }
            WayButton {
                label: Trans.tr("read_retry")
                symbol: "refresh"
                visible: !view.logic.action.fileMissing

                onClicked: view.logic.action.refreshCurrentPage()
            }
            WayButton {
                label: Trans.tr("book_changeSource")
                symbol: "find_replace"
                visible: view.logic.action.canChangeSource

                onClicked: view.logic.action.changeSource()
            }
            WayButton {
                label: Trans.tr("common_delete")
                symbol: "delete"

                onClicked: view.logic.action.removeBook()
            }
        }
    }

    component WayButton: PanelButton {
        faded: false
    }
}
