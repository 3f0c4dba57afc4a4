// One account at a speech service.
import QtQuick
import Reader.Screens
import Reader.Ui

FormPage {
    id: page

    readonly property var provider: logic.provider
    required property ProviderEditLogic logic

    editor: logic
    title: Trans.tr(logic.isNew ? "tts_provider_add" : "tts_provider_config")

    ChoiceSection {
        choices: ["tts_provider_api_openaiCompatible", "tts_provider_api_anthropicCompatible"]
        current: page.provider.isAnthropic ? 1 : 0
        title: Trans.tr("tts_provider_form_api")
        visible: page.logic.isNew

        onChosen: index => page.logic.provider.isAnthropic = index === 1
    }
    AppText {
        color: Theme.onSurfaceVariant
        font.pixelSize: 12
        text: page.logic.tips
        wrapMode: Text.Wrap
    }
    FormField {
        hint: Trans.tr("tts_provider_form_nameHint")
        label: Trans.tr("tts_provider_form_name")
        value: page.provider.name

        onEdited: text => page.logic.provider.name = text
    }
    FormField {
        check: text => /^https?:\/\/[^\s/]+/i.test(text.trim()) ? "" : text.trim() === "" ? "form_urlIsRequired" : "form_invalidUrl"
        hint: "https://…/v1/audio/speech"
        inputMethodHints: Qt.ImhUrlCharactersOnly
        label: Trans.tr("tts_provider_form_url")
        value: page.provider.url

        onEdited: text => page.logic.provider.url = text
    }
    Column {
        spacing: 4

        AppText {
            color: Theme.onSurfaceVariant
            font.pixelSize: 12
            text: Trans.tr("tts_provider_form_secretKey")
        }
        // Nobody reads it over the user's shoulder.
        BoxField {
            Accessible.name: Trans.tr("tts_provider_form_secretKey")
            echoMode: TextInput.Password
            inputMethodHints: Qt.ImhHiddenText
            objectName: "key"
            passwordCharacter: "•"
            text: page.provider.key
            width: parent.width

            onTextEdited: page.logic.provider.key = text
        }
    }
}
