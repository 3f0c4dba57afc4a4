// Who speaks with which voice.
import QtQuick
import Reader.Screens
import Reader.Ui

ListPage {
    id: page

    required property RolesLogic logic

    editor: logic.editor
    emptyIcon: "group"
    itemHeight: 56
    load: logic.reload
    menu: logic.menu
    searchHint: Trans.tr("tts_role_searchHint")

    delegate: RecordCell {
        id: cell

        required property bool active
        required property string group
        required property string name
        required property string roleId
        required property string scope
        required property string speaker

        editor: page.editor
        subtitle: [speaker || Trans.tr("tts_role_speakerNone"), scope || Trans.tr("tts_role_scopeAll")].join(" · ")
        title: group === "" ? name : name + " (" + group + ")"

        trailing: AppSwitch {
            Accessible.name: Trans.tr("common_enable") + ": " + cell.name
            chosen: cell.active
            leftPadding: 8
            size: 18

            onClicked: page.logic.toggle(cell.roleId, !cell.active)
        }

        onOpened: page.logic.edit(roleId)
    }
    emptyButtons: EmptyButton {
        text: Trans.tr("tts_role_add")

        onClicked: page.logic.add()
    }

    onSearch: text => logic.search(text)
}
