// What is advertised, as books on a shelf.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property SponsorLogic logic

    title: Trans.tr("sponsor_title")

    AdaptiveGrid {
        anchors.fill: parent
        coverLabelHeight: 46
        focus: true
        model: page.logic.books
        padding: 16
        phoneColumns: 3

        delegate: GoodsBookGridTile {
            required property var modelData

            book: modelData
        }
    }
}
