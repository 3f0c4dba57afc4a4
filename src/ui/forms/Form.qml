// The fields of a form below each other, in a page or a dialog:
//   Form { id: form; FormField { … } SwitchCell { … } }   AppButton { onClicked: if (form.isValid()) logic.commit() }
import QtQuick
import Reader.Ui

StretchedColumn {
    id: form
    function fieldsIn(item) {
        const shown = Array.from(item.children).filter(child => child.visible);
        return [].concat(...shown.map(child => child instanceof FormField ? [child] : fieldsIn(child)));
    }

    // Says what is wrong with which field, and goes to the first of these.
    function isValid() {
        const fields = fieldsIn(form);
        for (const field of fields)
            field.checked = true;
        const wrong = fields.find(field => field.problem !== "");
        if (wrong) {
            wrong.children[1].forceActiveFocus(Qt.OtherFocusReason);
            Toast.show(Trans.tr("form_inputError"), Toast.Error);
        }
        return !wrong;
    }

    spacing: 16
}
