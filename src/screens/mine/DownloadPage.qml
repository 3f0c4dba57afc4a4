// The downloads.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property DownloadLogic logic

    title: Trans.tr("mine_main_download")

    actions: [
        IconButton {
            label: Trans.tr("semantic_add")
            symbol: "add"

            onClicked: page.logic.add()
        },
        IconButton {
            enabled: list.count > 0
            label: Trans.tr("common_clean")
            symbol: "delete_sweep"

            onClicked: Navigator.openSheet("Ui/ClearSheet.qml", {
                    "title": Trans.tr("mine_download_clean"),
                    "subtitle": Trans.tr("mine_download_cleanTips")
                }, range => {
                    if (range !== undefined)
                        page.logic.clear(range);
                })
        }
    ]

    Row {
        id: tabs
        anchors.horizontalCenter: parent.horizontalCenter
        height: 40
        spacing: 8

        Repeater {
            model: page.logic.tabs

            ChoiceChip {
                required property int index
                required property string modelData

                chosen: index === page.logic.tab
                text: modelData

                onClicked: page.logic.tab = index
            }
        }
    }
    DatedList {
        id: list
        anchors.bottom: parent.bottom
        anchors.top: tabs.bottom
        focus: true
        model: page.logic.tasks
        periods: page.logic.periods
        titled: true
        width: parent.width

        delegate: DownloadRow {
            width: ListView.view.width

            onClose: page.logic.remove(taskId)
            onCopy: page.logic.copyToClipboard(taskId)
            onProcess: page.logic.process(taskId)
            onTap: page.logic.importDownloaded(taskId)
        }

        onClearPeriod: key => page.logic.clearDay(key)
    }
    EmptyWidget {
        anchors.fill: list
        icon: "download"
        load: page.logic.reload
        visible: list.count === 0
    }
}
