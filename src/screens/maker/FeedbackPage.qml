// How users reach the maker.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property FeedbackLogic logic

    title: Trans.tr("mine_feedback")

    AppText {
        id: tips
        color: Theme.onSurfaceVariant
        font.pixelSize: 12
        padding: 16
        text: Trans.tr("mine_feedbackTips")
        width: parent.width
        wrapMode: Text.Wrap
    }
    AdaptiveGrid {
        id: grid
        anchors.bottom: parent.bottom
        anchors.top: tips.bottom
        focus: true
        itemHeight: 54
        model: page.logic.channels
        padding: 16
        width: parent.width

        delegate: ListCell {
            id: cell

            required property int index
            required property string name
            required property string detail
            required property string picture

            subtitle: detail
            title: name

            leading: NetImage {
                height: 36
                radius: 5
                url: cell.picture
                width: 36

                placeholder: Item {
                    Image {
                        anchors.fill: parent
                        source: "image://appIcon/AppIcon"
                        sourceSize: Qt.size(72, 72)
                    }
                }
            }

            onTap: page.logic.use(index)
        }
    }
    EmptyWidget {
        id: empty
        anchors.fill: grid
        icon: "forum"
        load: page.logic.reload
        visible: grid.count === 0
    }
    RefreshView {
        anchors.fill: grid
        area: empty.visible ? empty : grid.view
        running: page.logic.reload.running && !page.logic.reload.pending

        onRefresh: page.logic.reload.now()
    }
}
