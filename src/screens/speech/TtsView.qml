// A book that is heard: its words with those that are spoken, or how they sound, and what steers the voice.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    readonly property bool isThere: Speech.bookUrl !== "" && !logic.opening
    required property TtsLogic logic
    // Audio books have no words.
    readonly property string shown: {
        if (Speech.isAudioBook)
            return Prefs.speechSpectrum === "bar" ? "bar" : "circular";
        return logic.hasLoudness ? Prefs.speechSpectrum : "text";
    }

    focus: true
    title: Speech.bookName

    actions: [
        IconButton {
            label: Trans.tr("tts_refreshChapter")
            symbol: "sync"
            visible: page.isThere && page.logic.canRefresh

            onClicked: page.logic.refreshChapter()
        },
        IconButton {
            label: Trans.tr("book_readNow")
            symbol: "menu_book"
            visible: page.isThere && !Speech.isAudioBook

            onClicked: page.logic.toWords()
        },
        IconButton {
            label: Trans.tr("semantic_setting")
            symbol: "tune"

            onClicked: Navigator.openSheet("Screens/TtsSettingSheet.qml", {
                    "logic": page.logic
                })
        }
    ]

    Keys.onPressed: event => {
        if (event.key === Qt.Key_Space && !event.isAutoRepeat)
            Speech.toggle();
        else if (event.key === Qt.Key_Left && Speech.isAudioBook)
            Speech.skip(-30);
        else if (event.key === Qt.Key_Right && Speech.isAudioBook)
            Speech.skip(30);
        else
            return;
        event.accepted = true;
    }

    Loader {
        active: page.isThere
        anchors.bottom: controls.top
        anchors.horizontalCenter: parent.horizontalCenter
        anchors.top: parent.top
        sourceComponent: page.shown === "text" ? words : sound
        width: controls.width
    }
    Component {
        id: words
        SpokenText {
        }
    }
    Component {
        id: sound
        SpectrumView {
            circular: page.shown === "circular"
        }
    }
    EmptyWidget {
        anchors.fill: parent
        icon: "headphones"
        load: page.logic.opening ? page.logic.reload : null
        visible: !page.isThere
    }
    TtsControls {
        id: controls
        anchors.bottom: parent.bottom
        anchors.horizontalCenter: parent.horizontalCenter
        logic: page.logic
        visible: page.isThere
        width: Math.min(parent.width, 720)

        Component.onCompleted: Toast.keepClearOf(controls)
    }
}
