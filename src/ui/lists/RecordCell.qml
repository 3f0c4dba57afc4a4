// A row of a ListPage. In manage mode it has a check box, and a press selects it instead of opening it:
//   RecordCell { required property string name; editor: page.editor; title: name; onOpened: page.logic.open(index) }
import QtQuick
import Reader.Ui

ListCell {
    id: cell

    // A ListEditor.
    required property ListEditor editor
    required property int index
    required property bool selected

    signal opened

    chosen: editor.active && selected
    role: editor.active ? Accessible.CheckBox : Accessible.Button

    leading: RecordMark {
        editor: cell.editor
        selected: cell.selected
    }

    onTap: {
        if (editor.active)
            editor.list.toggle(index);
        else
            opened();
    }
}
