// Large buttons in the middle of the page, for users who can't see its tap zones.
import QtQuick
import Reader.Ui
import Reader.Reading

Column {
    id: buttons

    readonly property Read3rdAction action: logic.action
    required property Reader3rdLogic logic
    // What an open panel asks comes first. These can still be pressed.
    readonly property int stop: logic.panel.shown === ReadPanel.None ? Qt.TabFocus : Qt.NoFocus

    spacing: 8

    ButtonRow {
        LargeButton {
            label: Trans.tr("pref_read_action_prevPage")
            symbol: "arrow_back"

            onClicked: buttons.action.toPrevPage()
        }
        LargeButton {
            label: Trans.tr("book_speech")
            symbol: "hearing"
            visible: buttons.action.canCache

            onClicked: buttons.logic.speech.open()
        }
        LargeButton {
            label: Trans.tr("pref_read_action_nextPage")
            symbol: "arrow_forward"

            onClicked: buttons.action.toNextPage()
        }
    }
    ButtonRow {
        LargeButton {
            label: Trans.tr("read_prevChapter")
            symbol: "skip_previous"

            onClicked: buttons.action.toPrevChapter()
        }
        LargeButton {
            label: Trans.tr("pref_read_action_menu")
            symbol: "menu"

            onClicked: buttons.logic.panel.show(ReadPanel.Menu)
        }
        LargeButton {
            label: Trans.tr("read_nextChapter")
            symbol: "skip_next"

            onClicked: buttons.action.toNextChapter()
        }
    }
    ButtonRow {
        LargeButton {
            label: Trans.tr(buttons.logic.inShelf ? "shelf_shiftOut" : "shelf_shiftIn")
            symbol: buttons.logic.inShelf ? "library_add_check" : "library_add"

            onClicked: buttons.action.toggleShelf()
            // Its second click would undo the first.
            onDoubleClicked: {
            }
        }
        LargeButton {
            label: Trans.tr("web_refresh")
            symbol: "sync"

            onClicked: buttons.action.refreshCurrentPage()
        }
        LargeButton {
            label: Trans.tr("book_changeSource")
            symbol: "swap_horiz"
            visible: buttons.action.canChangeSource

            onClicked: buttons.action.changeSource()
        }
    }
    ButtonRow {
        LargeButton {
            label: Trans.tr("read_chapters")
            symbol: "format_list_bulleted"

            onClicked: buttons.logic.panel.show(ReadPanel.Toc)
        }
        LargeButton {
            label: Trans.tr("book_cache")
            symbol: buttons.action.caching ? "pause" : "download"
            visible: buttons.action.canCache

            onClicked: buttons.action.cache(false, false)
            // Its second click would undo the first.
            onDoubleClicked: {
            }
        }
        FloatButton {
            anchors.verticalCenter: parent.verticalCenter
            focusPolicy: buttons.stop
            fontSize: 16
            implicitHeight: 64
            implicitWidth: 64
            text: Trans.tr("read_login")
            visible: buttons.action.hasLogin
            withText: false

            onClicked: buttons.action.toLoginSource()
        }
        // Whoever needs the others shan't close them by chance.
        LargeButton {
            Accessible.ignored: true
            color: Theme.error
            focusPolicy: Qt.NoFocus
            label: Trans.tr("pref_read_other_narrationCloseTips")
            symbol: "close"

            onClicked: buttons.action.hideNarrationButtons()
        }
    }

    component ButtonRow: Row {
        anchors.horizontalCenter: parent.horizontalCenter
        spacing: 8
    }
    component LargeButton: IconButton {
        color: Theme.primary
        focusPolicy: buttons.stop
        iconSize: 48

        Spoken {
            text: buttons.logic.placeText
        }
    }
}
