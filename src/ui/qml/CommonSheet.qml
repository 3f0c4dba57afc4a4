// A sheet with a title and a column of views:
//   CommonSheet { title: …; closeType: "cancel"; AppButton { … } }
import QtQuick
import Reader.Ui

SheetFrame {
    id: sheet

    // "drag": a handle; "cancel": a button at the foot; "close": a cross in the corner.
    property string closeType: "drag"
    property string subtitle
    property string title
}
