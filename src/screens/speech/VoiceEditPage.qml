// One voice: where its sound comes from.
import QtQuick
import Reader.Screens
import Reader.Ui

FormPage {
    id: page

    readonly property var voice: logic.voice
    required property VoiceEditLogic logic

    editor: logic
    title: Trans.tr(logic.isNew ? "tts_provider_addVoice" : "tts_provider_editVoice")

    actions: IconButton {
        color: Theme.primary
        enabled: page.logic.isHttp ? page.voice.url.trim() !== "" : page.voice.body.trim() !== ""
        label: Trans.tr(page.logic.isTrying ? "tts_pause" : "tts_play")
        objectName: "try"
        symbol: page.logic.isTrying ? "stop_circle" : "play_circle"

        onClicked: page.logic.tryVoice()
    }

    AppText {
        color: Theme.onSurfaceVariant
        font.pixelSize: 12
        text: page.logic.tips
        wrapMode: Text.Wrap
    }
    FormField {
        check: text => text.trim() === "" ? "form_nameIsRequired" : ""
        label: Trans.tr("tts_provider_voiceForm_name")
        value: page.voice.name

        onEdited: text => page.logic.voice.name = text
    }
    FormField {
        check: text => text.trim() === "" ? "form_urlIsRequired" : ""
        hint: "https://…?text={{speakText}}"
        label: Trans.tr("tts_provider_voiceForm_url")
        multiline: true
        value: page.voice.url
        visible: page.logic.isHttp

        onEdited: text => page.logic.voice.url = text
    }
    FormField {
        hint: "{\"Authorization\": \"…\"}"
        label: Trans.tr("tts_provider_voiceForm_header")
        multiline: true
        value: page.voice.header
        visible: page.logic.isHttp

        onEdited: text => page.logic.voice.header = text
    }
    FormField {
        check: text => text.includes("{{text}}") ? "" : "form_inputError"
        hint: "{\"model\": \"…\", \"voice\": \"…\", \"input\": \"{{text}}\"}"
        label: Trans.tr("tts_provider_voiceForm_body")
        multiline: true
        value: page.voice.body
        visible: !page.logic.isHttp

        onEdited: text => page.logic.voice.body = text
    }
    FormField {
        hint: "$.data.audio"
        label: Trans.tr("tts_provider_voiceForm_jsonpath")
        value: page.voice.path
        visible: !page.logic.isHttp

        onEdited: text => page.logic.voice.path = text
    }
    ListCell {
        title: Trans.tr("tts_provider_voiceForm_type")
        visible: !page.logic.isHttp

        trailing: Segments {
            texts: values
            value: page.voice.reply.toLowerCase()
            values: ["base64", "hex", "url"]

            onChosen: value => page.logic.voice.reply = value
        }
    }
    FormField {
        hint: "zh-CN"
        label: Trans.tr("tts_provider_voiceForm_locale")
        value: page.voice.locale

        onEdited: text => page.logic.voice.locale = text
    }
}
