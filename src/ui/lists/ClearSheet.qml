// Which records of a list are cleared: closes with the place of a ClearRange, or with nothing.
//   Navigator.openSheet("Ui/ClearSheet.qml", {title: …}, range => { if (range !== undefined) logic.clear(range); })
import QtQuick
import Reader.Ui

CommonSheet {
    readonly property bool asks: true

    closeType: "cancel"

    Repeater {
        model: ["time_today", "time_monthAgo", "time_all"]

        AppButton {
            required property int index
            required property string modelData

            danger: true
            text: Trans.tr(modelData)
            width: parent?.width ?? 0

            onClicked: Route.close(index)
        }
    }
}
