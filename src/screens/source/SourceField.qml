// One field of a SourceFormLogic.
import QtQuick
import Reader.Screens
import Reader.Ui

Loader {
    id: field

    property var current: logic.value(tab, index)
    required property int index
    required property SourceFormLogic logic
    required property var modelData
    required property int tab

    function change(value) {
        current = value;
        logic.change(tab, index, value);
    }

    sourceComponent: modelData.kind === "flag" ? flag : modelData.kind === "choice" ? choice : text

    Component {
        id: text
        FormField {
            label: Trans.tr(field.modelData.label)
            multiline: field.modelData.kind === "text"
            value: field.current

            onEdited: text => field.change(text)
        }
    }
    Component {
        id: flag
        SwitchCell {
            title: Trans.tr(field.modelData.label)
            value: field.current

            onChanged: value => field.change(value)
        }
    }
    Component {
        id: choice
        PopoverMenuCell {
            itemBuilder: value => Trans.tr(field.modelData.choices[value] ?? "")
            items: field.modelData.choices.map((text, value) => value)
            title: Trans.tr(field.modelData.label)
            value: field.current

            onSelected: value => field.change(value)
        }
    }
}
