// How fast and how high the voice speaks.
import QtQuick
import Reader.Ui

CommonSheet {
    title: Trans.tr("tts_voiceSpeed")

    Factor {
        label: "tts_speed"
        pref: "speechSpeed"
        to: 3
    }
    Factor {
        label: "tts_pitch"
        pref: "speechPitch"
        to: 2
    }

    component Factor: Column {
        id: factor

        required property string label
        required property string pref
        property alias to: slider.to

        bottomPadding: 16

        Item {
            height: 40
            width: parent.width

            AppText {
                anchors.verticalCenter: parent.verticalCenter
                text: Trans.tr(factor.label) + "  " + Math.round(100 * Prefs[factor.pref]) / 100 + "×"
            }
            AppButton {
                anchors.right: parent.right
                enabled: Prefs[factor.pref] !== 1
                text: Trans.tr("common_reset")

                onClicked: Prefs[factor.pref] = 1
            }
        }
        AppSlider {
            id: slider
            Accessible.name: Trans.tr(factor.label)
            from: 0.5
            snapMode: AppSlider.SnapAlways
            stepSize: 0.05
            value: Prefs[factor.pref]
            width: parent.width

            onMoved: Prefs[factor.pref] = Math.round(20 * value) / 20
        }
    }
}
