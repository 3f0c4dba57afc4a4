// One page of the book: a cover, a page of a chapter with its status bars, or what stands in for one.
import QtQuick
import Reader.Ui
import Reader.Reading

Item {
    id: sheet

    // A page that is longer than the view is entered at its end.
    property bool atEnd: false
    // The page that is being read.
    property bool inView: false
    readonly property bool isCover: page.view === "cover" || page.view === "backCover"
    // The page may be seen with the next turn.
    property bool isNear: true
    required property Reader3rdLogic logic
    required property var page
    readonly property alias paper: paper
    readonly property bool scrolls: logic.flip.scrolls
    // Screen readers aren't told what lies beside the page in view, or below it.
    readonly property bool silent: !inView
    // What shows the text, and knows its places.
    readonly property Item textView: page.view === "html" ? content.item : paper

    Accessible.role: Accessible.Pane

    PagePaper {
        id: paper
        Accessible.ignored: !sheet.inView || text === ""
        Accessible.name: sheet.inView ? text : ""
        Accessible.role: Accessible.StaticText
        anchors.fill: parent
        kept: sheet.isNear
        logic: sheet.logic
        page: sheet.page
    }
    ReadStatusBar {
        chapter: sheet.page.chTitle
        logic: sheet.logic
        progress: sheet.page.progress
        visible: !sheet.isCover && !sheet.scrolls
        width: parent.width
    }
    ReadStatusBar {
        anchors.bottom: parent.bottom
        chapter: sheet.page.chTitle
        isFoot: true
        logic: sheet.logic
        progress: sheet.page.progress
        visible: !sheet.isCover && !sheet.scrolls
        width: parent.width
    }
    Loader {
        id: content

        readonly property rect area: sheet.isCover ? Qt.rect(0, 0, sheet.width, sheet.height) : sheet.logic.frame.textArea

        Theme.data: sheet.logic.theme.paperData
        height: area.height
        sourceComponent: ({
                "cover": frontCover,
                "backCover": backCover,
                "loading": loading,
                "error": error,
                "html": html,
                "images": images
            })[sheet.page.view] ?? null
        width: area.width
        x: area.x
        y: area.y
    }
    Component {
        id: frontCover
        BookFrontCover {
            logic: sheet.logic
        }
    }
    Component {
        id: backCover
        BookBackCover {
            logic: sheet.logic
        }
    }
    Component {
        id: loading
        LoadingPage {
            hasChapter: sheet.page.chUrl !== ""
        }
    }
    Component {
        id: error
        ChapterErrorPage {
            logic: sheet.logic
        }
    }
    Component {
        id: html
        ReaderHtmlView {
            atEnd: sheet.atEnd
            inView: sheet.inView
            logic: sheet.logic
            page: sheet.page
        }
    }
    Component {
        id: images
        ReaderImagesView {
            atEnd: sheet.atEnd
            inView: sheet.inView
            logic: sheet.logic
            page: sheet.page
        }
    }
}
