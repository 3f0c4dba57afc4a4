// Two preferences that are colours, for light and for dark: PrefColors { light: "lightSeedColor"; dark: "darkSeedColor"; label: "…" }
import QtQuick
import Reader.Ui

ListCell {
    id: cell

    required property string dark
    property string label
    required property string light
    property string tips

    subtitle: Trans.tr(tips)
    title: Trans.tr(label)

    trailing: Row {
        spacing: 8

        Repeater {
            model: [{
                    "pref": cell.light,
                    "mode": "light",
                    "symbol": "light_mode"
                }, {
                    "pref": cell.dark,
                    "mode": "dark",
                    "symbol": "dark_mode"
                }]

            Row {
                id: choice

                required property var modelData

                spacing: 4

                Icon {
                    anchors.verticalCenter: parent.verticalCenter
                    color: Theme.onSurfaceVariant
                    name: choice.modelData.symbol
                    size: 16
                }
                RoundSwatch {
                    color: Prefs[choice.modelData.pref]
                    label: cell.title + ", " + Trans.tr("mine_setting_" + choice.modelData.mode)

                    onClicked: Navigator.openDialog("Ui/AppColorDialog.qml", {
                            "color": color
                        }, picked => {
                            if (picked)
                                Prefs[choice.modelData.pref] = picked;
                        })
                }
            }
        }
    }
}
