// One attribute of a theme, with what changes it.
import QtQuick
import Reader.Reading
import Reader.Ui

ListCell {
    id: cell

    // A row of ThemeEditor.rows().
    required property var attribute
    required property ThemeEditor editor
    required property string section
    readonly property string type: attribute.type
    // Undefined where the theme says nothing.
    required property var value

    function change(value) {
        editor.set(section, attribute.key, value);
    }

    // Nothing for values of other programs.
    function labelOf(value) {
        return attribute.options.find(option => option.value === value)?.label ?? "";
    }

    color: "transparent"
    height: 32
    horizontalPadding: 16
    implicitHeight: 32
    title: attribute.label

    trailing: Loader {
        id: control
        anchors.verticalCenter: parent.verticalCenter
        sourceComponent: cell.type === "number" ? stepper : cell.type === "bool" ? toggle : link
    }

    onTap: {
        if (type === "bool")
            change(value !== true);
        else if (type === "picker")
            Navigator.openPopover(options, control);
        else if (type !== "number")
            editor.edit(section, attribute.key);
    }

    Component {
        id: stepper
        NumberStepper {
            Accessible.name: cell.title
            max: cell.attribute.max ?? 1000
            min: cell.attribute.min ?? 0
            step: cell.attribute.step ?? 1
            // Files may say anything.
            value: Math.max(min, Math.min(Number(cell.value ?? min) || 0, max))

            // The page follows while a button is held.
            onCurrentChanged: {
                if (current !== value)
                    cell.change(current);
            }
        }
    }
    Component {
        id: toggle
        // Shows the value; the row takes the presses.
        AppSwitch {
            Accessible.ignored: true
            chosen: cell.value === true
            enabled: false
            opacity: 1
            size: 18
        }
    }
    Component {
        id: link
        Row {
            readonly property string picture: cell.type === "image" ? Pictures.localFile(cell.value ?? "") : ""
            readonly property color shade: cell.type === "color" ? cell.editor.colorOf(cell.value ?? "") : "transparent"

            spacing: 4

            Rectangle {
                anchors.verticalCenter: parent.verticalCenter
                border.color: Theme.outline
                color: parent.shade
                height: 24
                radius: 5
                visible: parent.shade.a > 0 || parent.picture !== ""
                width: 44

                FileImage {
                    anchors.fill: parent
                    file: parent.parent.picture
                    radius: 5
                    visible: file !== ""
                }
            }
            FontSample {
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.secondary
                font: cell.type === "font" ? cell.value ?? "" : ""
                text: cell.type === "picker" ? cell.labelOf(cell.value ?? cell.attribute.fallback) : cell.type === "font" ? FontSamples.nameOf(cell.value ?? "inherit") : Trans.tr("theme_attr_none")
                visible: parent.shade.a === 0 && parent.picture === ""
                width: Math.min(implicitWidth, cell.width / 2)
            }
            Icon {
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.secondary
                name: cell.type === "picker" ? "arrow_drop_down" : "chevron_right"
                size: 14
            }
        }
    }
    Component {
        id: options
        PopoverMenu {
            itemBuilder: value => cell.labelOf(value)
            items: cell.attribute.options.map(option => option.value)
            label: cell.title
            value: cell.value ?? cell.attribute.fallback

            onSelected: value => cell.change(value)
        }
    }
}
