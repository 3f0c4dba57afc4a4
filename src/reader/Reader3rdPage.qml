// The reading screen: the open book's pages, and over them the menus and panels.
import QtQuick
import Reader.Ui
import Reader.Reading

FocusScope {
    id: screen

    readonly property bool hasPage: logic.curPage.view !== "loading"
    required property Reader3rdLogic logic
    // There is something to see: a page, or after a moment what stands in for it.
    property bool ready: false
    readonly property bool scrolls: logic.flip.scrolls

    Theme.data: logic.theme.data
    focus: true
    // Only while it is wanted, and where the graphics can do it: a layer costs as much as the screen itself.
    layer.enabled: Prefs.eyeProtectionMode && GraphicsInfo.api !== GraphicsInfo.Software

    layer.effect: ShaderEffect {
        fragmentShader: "qrc:/shaders/less_blue.frag.qsb"
    }

    onHasPageChanged: ready = true

    Timer {
        // As long as the loading page shows nothing.
        interval: 250
        running: !screen.ready

        onTriggered: screen.ready = true
    }
    Rectangle {
        anchors.fill: parent
        color: screen.logic.frame.backdrop
    }
    // Pages that scroll lie on one ground. Those that fade show what lies behind them.
    Loader {
        active: screen.scrolls || screen.logic.flip.fades
        anchors.fill: parent

        sourceComponent: PagePaper {
            background: true
            logic: screen.logic
            page: screen.logic.curPage
        }
    }
    // Pages that scroll pass between bars that stay; others carry their own along.
    ReadStatusBar {
        id: head
        logic: screen.logic
        visible: screen.scrolls
        width: parent.width
    }
    ReadStatusBar {
        id: foot
        anchors.bottom: parent.bottom
        isFoot: true
        logic: screen.logic
        visible: screen.scrolls
        width: parent.width
    }
    Flipper {
        id: flipper
        anchors.bottomMargin: screen.scrolls ? foot.height + screen.logic.frame.marginBelow : 0
        anchors.fill: parent
        anchors.topMargin: screen.scrolls ? head.height + screen.logic.frame.marginAbove : 0
        focus: true
        logic: screen.logic
    }
    // The text comes first, unless one of the panels is open.
    Loader {
        readonly property bool isOpen: screen.logic.panel.shown !== ReadPanel.None

        active: screen.ready || isOpen
        anchors.fill: parent
        asynchronous: !isOpen

        sourceComponent: ReadAbilityView {
            logic: screen.logic
            pages: flipper
        }
    }
    // Stands in where the graphics can't take the blue light away.
    LessBlue {
        anchors.fill: parent
        visible: Prefs.eyeProtectionMode && GraphicsInfo.api === GraphicsInfo.Software
    }
}
