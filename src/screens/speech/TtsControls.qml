// What steers the voice: the place in the chapter, and the buttons below it.
import QtQuick
import Reader.Screens
import Reader.Ui

Column {
    id: controls

    required property TtsLogic logic

    function clock(seconds) {
        const pad = number => String(number).padStart(2, "0");
        const minutes = Math.floor(seconds / 60);
        return (minutes < 60 ? "" : Math.floor(minutes / 60) + ":") + pad(minutes % 60) + ":" + pad(Math.floor(seconds) % 60);
    }

    bottomPadding: 12
    spacing: 4

    AppText {
        elide: Text.ElideRight
        font.pixelSize: 14
        font.weight: Font.Bold
        horizontalAlignment: Text.AlignHCenter
        text: Speech.chapterTitle
        topPadding: 8
        width: parent.width - 40
        x: 20
    }
    Item {
        height: 32
        width: parent.width - 32
        x: 16

        AppSlider {
            id: place

            // Where the user let go, until the voice is there.
            function go() {
                Speech.seek(value);
            }

            Accessible.name: Trans.tr("tts_info")
            anchors.left: parent.left
            anchors.right: end.left
            stepSize: 0.01
            to: 1
            valueText: Speech.isAudioBook ? controls.clock(value * Speech.duration) + " / " + controls.clock(Speech.duration) : Math.floor(100 * value) + "%"

            handle: TextSliderThumbShape {
                control: place
                text: place.valueText
            }

            onMoved: {
                if (!pressed)
                    go();
            }
            onPressedChanged: {
                if (!pressed && value !== Speech.progress)
                    go();
            }

            Binding {
                property: "value"
                restoreMode: Binding.RestoreNone
                target: place
                value: Speech.progress
                when: !place.pressed
            }
        }
        AppText {
            id: end
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            color: Theme.onSurfaceVariant
            font.pixelSize: 11
            horizontalAlignment: Text.AlignHCenter
            text: (Speech.chapterIndex + 1) + "/" + Speech.chapterCount
            width: Math.max(44, implicitWidth + 8)
        }
    }
    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        spacing: 8

        Steer {
            enabled: Speech.chapterIndex > 0
            label: Trans.tr("read_prevChapter")
            symbol: "skip_previous"

            onClicked: Speech.previousChapter()
        }
        Steer {
            label: Trans.tr("tts_backward30")
            symbol: "replay_30"

            onClicked: Speech.skip(-30)
        }
        IconButton {
            color: Theme.onPrimary
            fill: Theme.primary
            filled: true
            iconSize: 36
            label: Trans.tr(Speech.isPlaying ? "tts_pause" : "tts_play")
            objectName: "play"
            radius: 28
            symbol: Speech.isPlaying ? "pause" : "play_arrow"

            onClicked: Speech.toggle()

            ProgressRing {
                anchors.centerIn: parent
                color: Theme.onPrimary
                running: visible
                visible: Speech.isPlaying && Speech.isWaiting
                width: 50
            }
        }
        Steer {
            label: Trans.tr("tts_forward30")
            symbol: "forward_30"

            onClicked: Speech.skip(30)
        }
        Steer {
            enabled: Speech.chapterIndex + 1 < Speech.chapterCount
            label: Trans.tr("read_nextChapter")
            symbol: "skip_next"

            onClicked: Speech.nextChapter()
        }
    }
    Row {
        id: tools

        readonly property int count: Speech.isAudioBook ? 4 : 6

        // Names of voices take one line or two.
        height: 60
        width: parent.width - 16
        x: 8

        Tool {
            label: Trans.tr("read_chapters")
            symbol: "format_list_bulleted"

            onClicked: {
                controls.logic.prepareToc();
                Navigator.openSheet("Screens/BookTocSheet.qml", {
                        "toc": controls.logic.toc
                    });
            }
        }
        Tool {
            label: controls.logic.voiceName || Trans.tr("tts_title")
            symbol: "record_voice_over"
            visible: !Speech.isAudioBook

            onClicked: Navigator.open("/speech/voice")
        }
        Tool {
            label: Trans.tr("tts_role_multi")
            symbol: "group"
            visible: !Speech.isAudioBook

            onClicked: Navigator.open("/speech/roles")
        }
        Tool {
            label: Trans.tr("tts_speed") + " " + Math.round(100 * Prefs.speechSpeed) / 100 + "×"
            symbol: "speed"

            onClicked: Navigator.openSheet("Screens/VoiceSpeedSheet.qml")
        }
        Tool {
            label: Speech.sleepLeft > 0 ? controls.clock(Speech.sleepLeft) : Trans.tr("tts_timing")
            symbol: "bedtime"

            onClicked: Navigator.openSheet("Screens/SleepTimerSheet.qml")
        }
        Tool {
            label: Trans.tr("import_type_music")
            symbol: "music_note"

            onClicked: Navigator.openSheet("Screens/MusicSheet.qml")
        }
    }

    component Steer: IconButton {
        anchors.verticalCenter: parent.verticalCenter
        color: Theme.onSurface
        filled: true
        iconSize: 28
    }
    component Tool: PanelButton {
        width: tools.width / tools.count
    }
}
