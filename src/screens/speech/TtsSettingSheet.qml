// How the reader and the voice go together, and what shows while one listens.
import QtQuick
import Reader.Screens
import Reader.Ui

CommonSheet {
    id: sheet

    required property TtsLogic logic

    title: Trans.tr("semantic_setting")

    PrefSwitch {
        label: "tts_syncFlip"
        pref: "speechSyncFlip"
        visible: !Speech.isAudioBook
    }
    PrefSwitch {
        label: "tts_settings_followChapter"
        pref: "speechSyncChap"
        visible: !Speech.isAudioBook
    }
    PrefChoice {
        label: "tts_float_title"
        pref: "speechFloat"
        texts: "tts_float_"
    }
    PrefChoice {
        label: "tts_spectrum"
        pref: "speechSpectrum"
        texts: "tts_spectrum_"
    }
    SectionHeader {
        leftPadding: 12
        title: Trans.tr("tts_settings_book")
        visible: Speech.isAudioBook
    }
    Seconds {
        title: Trans.tr("tts_settings_skipBeginning")
        value: sheet.logic.skipBeginning

        onChanged: value => sheet.logic.skipBeginning = value
    }
    Seconds {
        title: Trans.tr("tts_settings_skipEnding")
        value: sheet.logic.skipEnding

        onChanged: value => sheet.logic.skipEnding = value
    }
    SectionHeader {
        leftPadding: 12
        title: Trans.tr("tts_settings_global")
        visible: Speech.isAudioBook
    }
    Seconds {
        title: Trans.tr("tts_settings_skipBeginning")
        value: Prefs.audiobookSkipBeginning

        onChanged: value => Prefs.audiobookSkipBeginning = value
    }
    Seconds {
        title: Trans.tr("tts_settings_skipEnding")
        value: Prefs.audiobookSkipEnding

        onChanged: value => Prefs.audiobookSkipEnding = value
    }

    component Seconds: ListCell {
        id: cell

        property alias value: stepper.value

        signal changed(int value)

        visible: Speech.isAudioBook

        trailing: NumberStepper {
            id: stepper
            Accessible.name: cell.title
            max: 600
            step: 5

            onChanged: value => cell.changed(value)
        }
    }
}
