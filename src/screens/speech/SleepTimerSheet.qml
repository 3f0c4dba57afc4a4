// Ends the voice after a while.
import QtQuick
import Reader.Ui

CommonSheet {
    id: sheet

    readonly property int minutes: Math.ceil(Speech.sleepLeft / 60)

    subtitle: minutes > 0 ? Trans.tr("tts_timingClose", {
            "m": Trans.tr("tts_minutes", {
                    "m": minutes
                })
        }) : ""
    title: Trans.tr("tts_timing")

    Flow {
        spacing: 8

        Repeater {
            model: [10, 15, 20, 30, 45, 60, 90, 120]

            AppButton {
                required property int modelData

                kind: "tonal"
                text: Trans.tr("tts_minutes", {
                        "m": modelData
                    })
                width: ((parent?.width ?? 0) - 24) / 4

                onClicked: {
                    Speech.sleepIn(60 * modelData);
                    sheet.Route.close();
                }
            }
        }
    }
    AppButton {
        text: Trans.tr("tts_offTimer")
        visible: Speech.sleepLeft > 0

        onClicked: {
            Speech.sleepIn(0);
            sheet.Route.close();
        }
    }
}
