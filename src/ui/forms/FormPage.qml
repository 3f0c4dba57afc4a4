// A page on which one thing is edited, over a FormLogic, its `editor`:
//   FormPage { title: Trans.tr("…"); FormField { … } SwitchCell { … } }
import QtQuick
import Reader.Ui

PageFrame {
    id: page

    default property alias fields: form.data
    required property FormLogic editor

    focus: true

    Component.onCompleted: editor.check = () => form.isValid()

    ScrollArea {
        id: area
        height: parent.height - buttons.height
        padding: 16
        width: parent.width

        Form {
            id: form
            width: Math.min(parent.width, 640)
            x: (parent.width - width) / 2

            Component.onCompleted: fieldsIn(form)[0].children[1].focus = true
        }
    }
    // Below the last field, and in sight while there are more.
    Row {
        id: buttons
        bottomPadding: 16
        spacing: 8
        topPadding: 8
        x: form.x + area.padding + form.width - width
        y: Math.min(area.height, area.contentHeight - topPadding)

        Component.onCompleted: Toast.keepClearOf(buttons)

        AppButton {
            kind: "tonal"
            text: Trans.tr("common_cancel")

            onClicked: Route.back()
        }
        AppButton {
            enabled: !page.editor.saving
            kind: "filled"
            text: Trans.tr("common_commit")

            onClicked: page.editor.commit()
        }
    }
}
