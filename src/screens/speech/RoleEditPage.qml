// One role: how it is found, and who speaks it.
import QtQuick
import Reader.Screens
import Reader.Ui

FormPage {
    id: page

    readonly property var role: logic.role
    required property RoleEditLogic logic

    editor: logic
    title: Trans.tr(logic.isNew ? "tts_role_add" : "tts_role_edit")

    FormField {
        check: text => text.trim() === "" ? "form_nameIsRequired" : ""
        hint: Trans.tr("tts_role_nameHint")
        label: Trans.tr("tts_role_name")
        value: page.role.name

        onEdited: text => page.logic.role.name = text
    }
    FormField {
        hint: Trans.tr("tts_role_groupHint")
        label: Trans.tr("tts_role_group")
        value: page.role.group

        onEdited: text => page.logic.role.group = text
    }
    FormField {
        check: text => page.logic.isPattern(text) ? "" : "form_inputError"
        hint: Trans.tr("tts_role_regexHint")
        label: Trans.tr("tts_role_regex")
        multiline: true
        note: Trans.tr("tts_role_regexHelper")
        value: page.role.regex

        onEdited: text => page.logic.role.regex = text
    }
    Column {
        spacing: 1

        SpeakerCell {
            isSystem: true
            name: page.role.systemSpeaker
            title: Trans.tr("tts_role_speaker") + " (" + Trans.tr("tts_voiceSystem") + ")"
        }
        SpeakerCell {
            name: page.role.otherSpeaker
            title: Trans.tr("tts_role_speaker") + " (" + Trans.tr("common_network") + ")"
        }
    }
    ChoiceSection {
        choices: ["tts_role_scopeAll", "tts_role_scopeCurrent"]
        current: ["", page.logic.book].indexOf(page.role.scope)
        title: Trans.tr("tts_role_scope")
        visible: page.logic.book !== ""

        onChosen: index => page.logic.role.scope = index === 1 ? page.logic.book : ""
    }
    FormField {
        hint: Trans.tr("tts_role_scopeHint")
        label: page.logic.book === "" ? Trans.tr("tts_role_scope") : ""
        value: page.role.scope

        onEdited: text => page.logic.role.scope = text
    }

    component SpeakerCell: ListCell {
        id: cell

        property bool isSystem: false
        property string name

        width: parent.width

        trailing: [
            AppText {
                anchors.verticalCenter: parent?.verticalCenter
                color: Theme.onSurfaceVariant
                elide: Text.ElideRight
                font.pixelSize: 12
                text: cell.name || Trans.tr("tts_role_speakerNone")
                width: Math.min(implicitWidth, cell.width / 2 - 40)
            },
            IconButton {
                iconSize: 16
                label: Trans.tr("common_delete")
                symbol: "close"
                visible: cell.name !== ""

                onClicked: page.logic.clearSpeaker(cell.isSystem)
            }
        ]

        onTap: page.logic.chooseSpeaker(isSystem)
    }
}
