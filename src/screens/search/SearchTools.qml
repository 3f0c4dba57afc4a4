// What can be done with a whole search.
import QtQuick
import Reader.Screens
import Reader.Ui

Row {
    id: tools

    required property SearchRun run

    IconButton {
        enabled: tools.run.hasSources
        label: Trans.tr("semantic_reload")
        symbol: "refresh"

        onClicked: tools.run.reload()
    }
    IconButton {
        label: Trans.tr("mine_main_network")
        symbol: "settings"

        onClicked: Navigator.open("/mine/search_setting")
    }
}
