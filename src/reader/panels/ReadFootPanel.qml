// The lower half of the reader's menu: the chapter's title, what can be done with the text, and the slider through it.
import QtQuick
import QtQuick.Layouts
import Reader.Ui
import Reader.Reading

Column {
    id: panel

    readonly property Read3rdAction action: logic.action
    required property Reader3rdLogic logic
    // Low windows have room for the slider only.
    readonly property bool roomy: Window.height >= 300
    // Symbols alone where the texts would push the last buttons out of the window.
    readonly property bool withText: Prefs.readerTextButton && buttons.fullWidth <= width - 24

    spacing: 8

    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        height: title.height
        visible: title.text !== "" && panel.roomy
        width: title.width

        SoftShadow {
            radius: title.radius
        }
        TagWidget {
            id: title
            color: Theme.secondaryContainer
            fontSize: 12
            implicitHeight: 26
            maxWidth: 0.8 * panel.width - 2 * padding
            padding: 12
            radius: 13
            text: panel.logic.slider.title
        }
    }
    RowLayout {
        id: buttons

        readonly property real fullWidth: Array.from(children).reduce((sum, item) => sum + (item.visible ? (item.fullWidth ?? 0) + spacing : 0), -spacing)

        layoutDirection: Prefs.leftHandMode ? Qt.RightToLeft : Qt.LeftToRight
        spacing: 8
        visible: panel.roomy
        width: parent.width - 24
        x: 12

        FloatButton {
            text: Trans.tr("read_login")
            visible: panel.action.hasLogin
            withText: false

            onClicked: panel.action.toLoginSource()
        }
        FloatButton {
            shortText: panel.logic.wake.brief
            symbol: "timer"
            text: Trans.tr("read_wakelock_titleLong")
            withText: panel.withText

            onClicked: panel.logic.panel.show(ReadPanel.WakeLock)
        }
        Item {
            Layout.fillWidth: true
        }
        FloatButton {
            symbol: "sync"
            text: Trans.tr("web_refresh")
            withText: panel.withText

            onClicked: panel.action.refreshCurrentPage()
        }
        FloatButton {
            symbol: "swap_horiz"
            text: Trans.tr("book_changeSource")
            visible: panel.action.canChangeSource
            withText: panel.withText

            onClicked: panel.action.changeSource()
        }
        FloatButton {
            progress: panel.action.caching ? panel.action.cacheProgress : -1
            symbol: panel.action.caching ? "pause" : "cloud_download"
            text: Trans.tr("book_cache")
            visible: panel.action.canCache
            withText: panel.withText

            onClicked: panel.action.cache()
            // Its second click would undo the first.
            onDoubleClicked: {
            }
        }
        FloatButton {
            Accessible.name: Trans.tr("book_speech")
            fontSize: 16
            text: Trans.tr("read_listenShort")
            visible: panel.action.canCache
            withText: false

            onClicked: panel.logic.speech.open()
        }
    }
    ReadSliderBar {
        logic: panel.logic
        width: parent.width
    }
}
