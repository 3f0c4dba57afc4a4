// The search engines of the web, to look for the keyword there.
import QtQuick
import Reader.Screens
import Reader.Ui

AutoScrollRow {
    id: row

    required property string keyword
    // A WebSearch.
    required property WebSearch web

    height: 32
    spacing: 8
    visible: web.engines.length > 0

    AppText {
        color: Theme.onSurfaceVariant
        font.pixelSize: 12
        height: 32
        text: Trans.tr("search_web")
        verticalAlignment: Text.AlignVCenter
    }
    Repeater {
        model: row.web.engines

        WordChip {
            required property int index
            required property string modelData

            text: modelData

            onClicked: row.web.open(index, row.keyword)
        }
    }
    IconButton {
        height: 32
        iconSize: Theme.menuIconSize
        label: Trans.tr("search_engine")
        padding: 8
        symbol: "settings"

        onClicked: Navigator.open("/mine/engine")
    }
}
