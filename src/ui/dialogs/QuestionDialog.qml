// A question with several answers: closes with the place of the chosen one, or with nothing.
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    // Each answer has `label` and `tone`: 0 plain, 1 quiet, 2 dangerous.
    required property var answers
    property bool dismissible: true
    readonly property bool isDangerous: answers.some(answer => answer.tone === 2)
    property bool large: false
    required property string message
    property bool warning: false

    question: message

    buttons: Repeater {
        model: dialog.large ? [] : dialog.answers

        AppButton {
            required property int index
            required property var modelData

            danger: modelData.tone === 2
            // Enter doesn't do what can't be undone.
            focus: !danger && (dialog.isDangerous || dialog.answers.length === 1)
            foreground: modelData.tone === 1 ? Theme.onSurfaceVariant : danger ? Theme.error : Theme.primary
            text: modelData.label

            onClicked: Route.close(index)
        }
    }

    AppText {
        color: dialog.warning ? Theme.error : Theme.onSurface
        lineHeight: 1.3
        text: dialog.message
        visible: text !== ""
        width: parent.width
        wrapMode: Text.Wrap
    }
    Column {
        anchors.horizontalCenter: parent.horizontalCenter
        spacing: 16
        topPadding: 16
        visible: dialog.large
        // As wide as the longest English answer needs.
        width: 248

        Repeater {
            model: dialog.large ? dialog.answers : []

            EmptyButton {
                required property int index
                required property var modelData

                danger: modelData.tone === 2
                text: modelData.label
                tonal: modelData.tone === 1
                width: parent?.width ?? 0

                onClicked: Route.close(index)
            }
        }
    }
}
