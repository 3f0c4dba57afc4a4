// The user's own music, one of which plays under the voice.
import QtQuick
import Reader.Ui

SheetPage {
    id: sheet

    readonly property OwnFiles files: OwnFiles {
        kind: "music"
    }

    part: 0.6
    title: Trans.tr("tts_bgm_title")

    actions: IconButton {
        label: Trans.tr("common_import")
        symbol: "add"

        onClicked: sheet.files.add()
    }

    ListCell {
        id: volume
        color: "transparent"
        title: Trans.tr("tts_bgm_volume")
        width: parent.width - 24
        x: 12

        trailing: AppSlider {
            Accessible.name: volume.title
            stepSize: 1
            to: 100
            value: Prefs.speechBgmVolume
            width: 0.6 * volume.width

            onMoved: Prefs.speechBgmVolume = value
        }
    }
    AdaptiveGrid {
        id: grid
        anchors.bottom: parent.bottom
        anchors.top: volume.bottom
        focus: true
        fullWidth: 1
        itemHeight: 44
        model: sheet.files.names
        padding: 16
        width: parent.width

        delegate: ListCell {
            id: cell

            required property string modelData

            chosen: Array.from(Prefs.speechBgmMusic).some(name => name.replace(/^music\//, "") === modelData)
            role: Accessible.RadioButton
            title: modelData.replace(/\.[^.]*$/, "")

            trailing: [
                Icon {
                    anchors.verticalCenter: parent?.verticalCenter
                    color: Theme.primary
                    name: "check"
                    size: 16
                    visible: cell.chosen
                },
                IconButton {
                    iconSize: 16
                    label: Trans.tr("common_delete")
                    padding: 8
                    symbol: "delete"

                    onClicked: sheet.files.remove(cell.modelData)
                }
            ]

            // Chosen again, the music ends.
            onTap: Prefs.speechBgmMusic = chosen ? [] : ["music/" + modelData]
        }
    }
    EmptyWidget {
        anchors.fill: grid
        icon: "music_note"
        load: sheet.files.reload
        minHeight: 0
        visible: grid.count === 0

        EmptyButton {
            text: Trans.tr("common_import")

            onClicked: sheet.files.add()
        }
    }
}
