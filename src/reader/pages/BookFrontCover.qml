// The page before a book's first chapter: what it is about.
import QtQuick
import Reader.Ui
import Reader.Reading

CoverPage {
    id: cover

    CoverText {
        font.pixelSize: 11 * cover.scaling
        maximumLineCount: 2
        text: cover.face.wordCount
        visible: text !== ""
        wrapMode: Text.Wrap
    }
    Rectangle {
        color: Qt.alpha(Theme.onPrimaryContainer, 16 / 255)
        height: intro.height + 32
        radius: 5
        width: parent.width

        Column {
            id: intro
            spacing: 8
            width: parent.width - 32
            x: 16
            y: 16

            Item {
                height: Math.max(title.height, tags.height)
                width: parent.width

                AppText {
                    id: title
                    anchors.verticalCenter: parent.verticalCenter
                    color: Theme.primary
                    font.pixelSize: 12 * cover.scaling
                    font.weight: Font.Bold
                    text: Trans.tr("book_intro")
                }
                AutoScrollRow {
                    id: tags
                    anchors.left: title.right
                    anchors.leftMargin: 8
                    anchors.right: parent.right
                    anchors.verticalCenter: parent.verticalCenter
                    interactive: contentWidth > width
                    spacing: 8

                    Repeater {
                        model: cover.face.tags

                        Rectangle {
                            required property string modelData

                            color: Qt.alpha(Theme.secondaryContainer, 0.5)
                            height: tag.height + 6
                            radius: height / 2
                            width: tag.width + 12

                            AppText {
                                id: tag
                                color: Theme.secondary
                                font.pixelSize: 11 * cover.scaling
                                text: parent.modelData
                                x: 6
                                y: 3
                            }
                        }
                    }
                }
            }
            AppText {
                color: Theme.secondary
                elide: Text.ElideRight
                font.pixelSize: 11 * cover.scaling
                horizontalAlignment: Text.AlignJustify
                lineHeight: 1.4
                maximumLineCount: 100
                text: cover.face.intro
                width: parent.width
                wrapMode: Text.Wrap
            }
        }
    }
}
