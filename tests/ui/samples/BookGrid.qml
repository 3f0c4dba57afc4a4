// Books and groups in a grid.
import QtQuick
import Reader.Samples
import Reader.Ui

PageFrame {
    title: "书架"

    SampleBooks {
        id: sample
    }
    AdaptiveGrid {
        id: grid
        anchors.fill: parent
        coverLabelHeight: 40
        model: 18
        padding: 16
        phoneColumns: 3

        delegate: Loader {
            required property int index

            sourceComponent: index < 12 ? book : index < 17 ? group : picture

            Component {
                id: book
                BookGridTile {
                    book: sample.books[index % 10]
                    isEdit: index === 7 || index === 8 || index === 5
                    isSelected: index === 7
                    online: index > 9
                }
            }
            Component {
                id: group
                BookGroupTile {
                    group: Samples.group("科幻 Science fiction", sample.books.slice(0, (index - 12) * 3), {
                            "cover": index === 15 ? Samples.picture("group.png") : "",
                            "editing": index === 16
                        })
                    isShelfGroup: index === 13
                }
            }
            Component {
                id: picture
                LocalImageTile {
                    fileName: Samples.picture("hill.png")
                    selected: true
                }
            }
        }
    }
}
