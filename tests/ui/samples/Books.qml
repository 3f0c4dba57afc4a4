// Books in a list, of the shelf and found by a search, also while some are chosen.
import QtQuick
import Reader.Ui

PageFrame {
    title: "书架"

    SampleBooks {
        id: sample
    }
    AdaptiveGrid {
        anchors.fill: parent
        itemHeight: 92
        model: 13
        padding: 16

        delegate: BookWidget {
            required property int index

            book: sample.books[index % 10]
            isEdit: index === 6 || index === 7 || index === 10
            isSelected: index === 6
            online: index > 8
            showSourceStatus: index > 9
            sourceTap: book => console.log("source")
        }
    }
}
