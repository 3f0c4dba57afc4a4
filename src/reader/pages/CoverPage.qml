// What both covers of a book begin with: its picture, its name and its author. More follows below them.
//   CoverPage { logic: page.logic; CoverText { … } }
import QtQuick
import Reader.Ui
import Reader.Reading

Flickable {
    id: page

    default property alias content: column.data
    readonly property alias face: face
    property real gap: 12
    required property Reader3rdLogic logic
    // Large pages have larger covers.
    readonly property real scaling: Math.max(1, Math.min(width / 420, height / 560, 1.5))

    boundsBehavior: Flickable.StopAtBounds
    clip: true
    contentHeight: column.height + 80 * scaling
    // Else it would take the drags that turn the page.
    interactive: contentHeight > height

    BookFace {
        id: face
        book: page.logic.book
    }
    Column {
        id: column
        spacing: page.gap * page.scaling
        width: Math.min(page.width - 48, 440 * page.scaling)
        x: (page.width - width) / 2
        // A little above the middle, as on a title page.
        y: Math.max(40 * page.scaling, 0.42 * (page.height - height))

        Item {
            anchors.horizontalCenter: parent.horizontalCenter
            height: width / 0.618
            width: 80 * page.scaling

            SoftShadow {
                depth: 5
                radius: 5
            }
            CoverWidget {
                anchors.fill: parent
                book: page.logic.book
            }
        }
        CoverText {
            color: Theme.primary
            font.pixelSize: 16 * page.scaling
            font.weight: Font.Bold
            maximumLineCount: 2
            text: page.logic.bookName
            wrapMode: Text.Wrap
        }
        CoverText {
            font.pixelSize: 12 * page.scaling
            text: face.author
        }
    }
}
