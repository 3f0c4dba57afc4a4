// A site in a list; pulled aside, the row shows what can be done with it.
//   SiteRow { actions: […]; onDismissed: logic.remove(siteId); onTap: logic.open(siteId) }
import QtQuick
import Reader.Ui

SwipeRow {
    id: row

    required property string address
    required property string name
    required property string siteId
    // Takes the place of the arrow.
    property alias trailing: cell.trailing

    signal tap

    implicitHeight: 54

    ListCell {
        id: cell
        Accessible.description: row.address
        title: row.name

        leading: TextIcon {
            text: row.name
        }
        subtitleView: AppText {
            Accessible.ignored: true
            color: Theme.onSurfaceVariant
            elide: Text.ElideMiddle
            font.pixelSize: 11
            maximumLineCount: 1
            text: row.address
            // From nothing the row wouldn't grow with the cell.
            width: Math.max(1, parent?.width ?? 0)
        }

        onTap: row.tap()
    }
}
