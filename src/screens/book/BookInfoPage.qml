// Everything about one book.
import QtQuick
import QtQuick.Layouts
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    readonly property bool isWide: width >= 800
    required property BookInfoLogic logic

    title: Trans.tr("book_details")

    actions: IconButton {
        enabled: !face.loading
        label: Trans.tr("book_updateToc")
        symbol: "refresh"

        onClicked: page.logic.refresh()
    }

    Keys.onPressed: event => {
        if (event.key !== Qt.Key_F5)
            return;
        logic.refresh();
        event.accepted = true;
    }

    BookFace {
        id: face
        book: page.logic.book
    }
    ScrollArea {
        id: info
        anchors.bottom: bar.top
        anchors.top: parent.top
        padding: 16
        spacing: 12
        width: page.isWide ? Math.min(560, page.width * 0.55) : page.width

        BookHeader {
            face: face
            logic: page.logic
            width: parent.width
        }
        BookIntro {
            text: face.intro
            width: parent.width
        }
        ListCell {
            subtitle: [face.lastCheck, face.latestChapter].filter(part => part !== "").join(" · ")
            title: Trans.tr("book_toc")
            trailingText: {
                if (page.logic.chapterCount > 0)
                    return Trans.tr("book_tocNum", {
                            "n": page.logic.chapterCount
                        });
                return Trans.tr(page.logic.toc.failed ? "common_clickRetry" : "common_loading");
            }
            visible: !page.isWide
            width: parent.width

            onTap: {
                if (page.logic.chapterCount > 0)
                    Navigator.openSheet("Screens/BookTocSheet.qml", {
                            "toc": page.logic.toc
                        });
                else if (page.logic.toc.failed)
                    page.logic.refresh();
            }
        }
        ListCell {
            title: Trans.tr("book_source")
            trailingText: face.origin
            width: parent.width

            onTap: page.logic.changeSource()
        }
        ListCell {
            title: Trans.tr("book_group")
            trailingText: page.logic.group || Trans.tr("group_ungrouped")
            visible: page.logic.onShelf
            width: parent.width

            onTap: page.logic.moveToGroup()
        }
        Rectangle {
            color: Theme.surfaceContainerLow
            height: tools.height + 16
            radius: Theme.radius
            visible: page.logic.actions.length > 0
            width: parent.width

            ButtonFlow {
                id: tools
                width: parent.width - 16
                x: 8
                y: 8

                ActionButtons {
                    actions: page.logic.actions
                }
            }
        }
        ChoiceSection {
            choices: [0, 1, 2, 3].map(type => "book_types_type_" + type)
            current: page.logic.type
            title: Trans.tr("search_chooseType")
            visible: page.logic.onShelf || page.logic.hasExtra
            width: parent.width

            onChosen: type => page.logic.type = type
        }
    }
    Loader {
        active: page.isWide
        anchors.bottom: bar.top
        anchors.left: info.right
        anchors.right: parent.right
        anchors.top: parent.top

        sourceComponent: TocWidget {
            logic: page.logic.toc

            Component.onCompleted: logic.goToCurrent()
        }
    }
    Rectangle {
        id: bar
        anchors.bottom: parent.bottom
        color: Theme.surfaceContainer
        height: 60
        width: parent.width

        RowLayout {
            id: buttons

            readonly property int count: page.logic.hasSpeech ? 3 : 2

            anchors.centerIn: parent
            spacing: 8
            width: Math.min(bar.width - 32, 200 * count + spacing * (count - 1))

            BarButton {
                symbol: page.logic.onShelf ? "playlist_remove" : "playlist_add"
                text: Trans.tr(page.logic.onShelf ? "shelf_shiftOut" : "book_addToShelf")

                onClicked: page.logic.toggleShelf()
                // Its second click would undo the first.
                onDoubleClicked: {
                }
            }
            BarButton {
                symbol: "headphones"
                text: Trans.tr("book_speech")
                visible: page.logic.hasSpeech

                onClicked: page.logic.speak()
            }
            BarButton {
                kind: "filled"
                symbol: "auto_stories"
                text: Trans.tr("book_readNow")

                onClicked: page.logic.read()
            }
        }
    }

    // As wide as the others, unless its text needs more.
    component BarButton: AppButton {
        Layout.fillWidth: true
        Layout.minimumWidth: Math.ceil(implicitWidth)
        Layout.preferredWidth: 200
        font.pixelSize: buttons.width < 180 * buttons.count ? 12 : 14
        horizontalPadding: 8
        implicitHeight: 40
        kind: "tonal"
        radius: 20
    }
}
