// A book's cover with its name, its author and where it comes from.
import QtQuick
import Reader.Screens
import Reader.Ui

Item {
    id: header

    required property BookFace face
    required property BookInfoLogic logic

    implicitHeight: Math.max(cover.height, texts.height)

    CoverWidget {
        id: cover
        book: header.face.book
        height: 150
        width: 99
    }
    Column {
        id: texts
        anchors.left: cover.right
        anchors.leftMargin: 16
        anchors.right: parent.right
        spacing: 6

        AppText {
            Accessible.role: Accessible.Heading
            elide: Text.ElideRight
            font.pixelSize: text.length > 30 ? 16 : 20
            font.weight: Font.Bold
            maximumLineCount: 4
            text: header.face.name
            width: parent.width
            wrapMode: Text.Wrap
        }
        AppButton {
            Accessible.description: Trans.tr("book_searchAuthor")
            alignment: Qt.AlignLeft
            height: 28
            horizontalPadding: 0
            symbol: "person_search"
            text: header.face.author
            width: Math.min(implicitWidth, parent.width)

            onClicked: header.logic.searchAuthor()
        }
        Line {
            text: [Trans.tr("book_types_type_" + header.logic.type), header.face.wordCount].filter(part => part !== "").join(" · ")
        }
        Line {
            text: header.logic.onShelf ? header.face.unread : ""
        }
        Flow {
            spacing: 6
            width: parent.width

            Repeater {
                model: header.face.tags

                TagWidget {
                    required property string modelData

                    maxWidth: 120
                    text: modelData
                }
            }
        }
    }

    component Line: AppText {
        color: Theme.onSurfaceVariant
        elide: Text.ElideRight
        font.pixelSize: 12
        maximumLineCount: 2
        visible: text !== ""
        width: texts.width
        wrapMode: Text.Wrap
    }
}
