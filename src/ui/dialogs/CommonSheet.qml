// A sheet with a title and a column of views, closed by a handle, a button or a cross:
//   CommonSheet { title: …; closeType: "cancel"; AppButton { danger: true; … } }
import QtQuick
import Reader.Ui

SheetFrame {
    id: sheet

    // "drag": a handle; "cancel": a button at the foot; "close": a cross in the corner.
    property string closeType: "drag"
    default property alias items: body.data
    property string subtitle
    property string title

    Accessible.name: title
    hasClose: closeType === "close"
    hasHandle: closeType === "drag"

    Gap {
        visible: sheet.hasHandle
    }
    AppText {
        Accessible.role: Accessible.Heading
        font.pixelSize: 16
        font.weight: Font.Bold
        horizontalAlignment: Text.AlignHCenter
        leftPadding: sheet.hasClose ? 16 : 0
        rightPadding: leftPadding
        text: sheet.title
        visible: text !== ""
        wrapMode: Text.Wrap
    }
    AppText {
        color: Theme.onSurfaceVariant
        font.pixelSize: 12
        horizontalAlignment: Text.AlignHCenter
        text: sheet.subtitle
        visible: text !== ""
        wrapMode: Text.Wrap
    }
    Gap {
        visible: sheet.title !== "" || sheet.subtitle !== ""
    }
    StretchedColumn {
        id: body
    }
    Gap {
        visible: sheet.closeType === "cancel"
    }
    AppButton {
        text: Trans.tr("common_cancel")
        visible: sheet.closeType === "cancel"

        onClicked: Route.close()
    }
    Gap {
    }

    // With the space around it this makes a double gap.
    component Gap: Item {
        height: 0.01
    }
}
