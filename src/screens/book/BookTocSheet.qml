// A book's chapters over its details.
import QtQuick
import Reader.Ui

FocusScope {
    id: sheet

    required property TocLogic toc

    Accessible.name: Trans.tr("book_toc")
    Accessible.role: Accessible.Dialog
    implicitHeight: 0.85 * (Window.height ?? 0)
    implicitWidth: 640

    Component.onCompleted: {
        toc.filter = "";
        toc.goToCurrent();
    }

    SheetGround {
        anchors.fill: parent
    }
    TocWidget {
        anchors.fill: parent
        anchors.topMargin: 8
        color: "transparent"
        focus: true
        logic: sheet.toc
    }
}
