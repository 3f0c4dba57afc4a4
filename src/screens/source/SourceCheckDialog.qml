// Asks what becomes of sources that fail a mass test, and of slow ones: closes with the place of both answers.
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    required property string message

    question: message
    title: Trans.tr("common_prompt")

    buttons: [
        AppButton {
            text: Trans.tr("common_cancel")

            onClicked: Route.close()
        },
        AppButton {
            focus: true
            text: Trans.tr("common_confirm")

            onClicked: Route.close([invalid.current, slow.current])
        }
    ]

    AppText {
        bottomPadding: 12
        lineHeight: 1.3
        text: dialog.message
        width: parent.width
        wrapMode: Text.Wrap
    }
    Choice {
        id: invalid
        texts: ["common_disable", "common_delete"]
        title: "source_debugging_invalid"
    }
    Choice {
        id: slow
        texts: ["common_enable", "common_disable"]
        title: "source_debugging_slow"
    }

    component Choice: Row {
        id: choice

        property int current: 0
        property var texts: []
        property string title

        spacing: 8

        AppText {
            anchors.verticalCenter: parent.verticalCenter
            text: Trans.tr(choice.title) + ":"
        }
        Repeater {
            model: choice.texts

            RadioTextButton {
                required property int index
                required property string modelData

                groupValue: choice.current
                label: Trans.tr(modelData)
                value: index

                onChanged: choice.current = index
            }
        }
    }
}
