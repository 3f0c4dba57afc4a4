// A page on which one thing is edited, over a FormLogic:
//   FormPage { title: Trans.tr("…"); FormField { … } SwitchCell { … } }
import QtQuick
import Reader.Ui

PageFrame {
    id: page

    default property alias fields: form.data
    required property var logic

    focus: true

    ScrollArea {
        anchors.bottom: buttons.top
        anchors.top: parent.top
        padding: 16
        width: parent.width

        Form {
            id: form
            width: Math.min(parent.width, 640)
            x: (parent.width - width) / 2
        }
    }
    Row {
        id: buttons
        anchors.bottom: parent.bottom
        anchors.right: parent.right
        padding: 12
        spacing: 8

        Component.onCompleted: Toast.keepClearOf(buttons)

        AppButton {
            kind: "tonal"
            text: Trans.tr("common_cancel")

            onClicked: page.logic.close(false)
        }
        AppButton {
            enabled: !page.logic.saving
            kind: "filled"
            text: Trans.tr("common_commit")

            onClicked: {
                if (form.isValid())
                    page.logic.commit();
            }
        }
    }
}
