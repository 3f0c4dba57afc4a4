// Asks for parts of the library: closes with the place of the chosen answer, or with nothing. `answers`: {label, size}, of which
// `size` names the sum behind the label, which is empty when nobody knows it; `bare` leaves out a sum of nothing.
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    property var answers: []
    required property var choice
    // Offers to remove what nobody needs first.
    property bool cleanable: false
    property string warning

    buttons: [
        AppButton {
            foreground: Theme.secondary
            text: Trans.tr("common_cancel")

            onClicked: Route.close()
        },
        Repeater {
            model: dialog.answers

            AppButton {
                required property int index
                required property var modelData
                readonly property string size: dialog.choice[modelData.size] ?? ""

                danger: true
                font.pixelSize: 13
                text: Trans.tr(modelData.label) + (size === "" || (modelData.bare && size === "0") ? "" : " (" + size + ")")

                onClicked: Route.close(index)
            }
        }
    ]

    // Below the parts nobody would see it: the dialog scrolls.
    AppText {
        bottomPadding: 8
        color: Theme.error
        font.pixelSize: 12
        text: [dialog.choice.problem, dialog.warning].filter(line => line !== "").join("\n")
        visible: text !== ""
        width: parent.width
        wrapMode: Text.Wrap
    }
    // Above the others: nobody has to look for what it deletes.
    TickRow {
        note: [Trans.tr("backup_chosen_cleanTips"), dialog.choice.cleanNote].filter(text => text).join("\n")
        title: Trans.tr("backup_chosen_clean")
        value: dialog.choice.clean
        visible: dialog.cleanable

        onChanged: value => dialog.choice.clean = value
    }
    Rectangle {
        color: Theme.outlineVariant
        height: 1
        visible: dialog.cleanable
        width: parent.width
    }
    Repeater {
        model: dialog.choice.items

        TickRow {
            required property bool fixed
            required property string path
            required property string sizes
            required property bool ticked
            required property string tips

            enabled: !fixed
            note: tips
            size: sizes
            value: ticked

            onChanged: value => dialog.choice.tick(path, value)
        }
    }
    Rectangle {
        color: Theme.outlineVariant
        height: 1
        width: parent.width
    }
    TickRow {
        title: Trans.tr(value ? "backup_chosen_deselectAll" : "backup_chosen_selectAll")
        value: dialog.choice.all

        onChanged: value => dialog.choice.all = value
    }
}
