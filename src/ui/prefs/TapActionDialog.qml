// What a tap in one zone of a page can do. `zone` is its preference.
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    required property string zone

    implicitWidth: 240
    title: Trans.tr("pref_read_action_label")

    Repeater {
        model: Prefs.names(dialog.zone)

        CheckmarkCell {
            id: cell

            required property int index
            required property string modelData

            chosen: Prefs[dialog.zone] === modelData
            color: "transparent"
            height: 40
            title: Trans.tr("pref_read_action_" + modelData)
            width: parent?.width ?? 0

            onTap: {
                TapAreas.choose(dialog.zone, modelData);
                Navigator.close();
            }

            Rectangle {
                anchors.bottom: parent.bottom
                color: Theme.outlineVariant
                height: 1
                visible: cell.index < 7
                width: parent.width
            }
        }
    }
}
