// The name of the edited theme. A tap lets one change it, unless the theme is one of the program's own.
import QtQuick
import Reader.Reading
import Reader.Ui

Item {
    id: name

    property bool editing: false
    required property ThemeEditor editor
    // The item that gets the keyboard back.
    property Item userBefore: null

    function begin() {
        userBefore = Window.activeFocusItem;
        editing = true;
        field.text = editor.name;
        field.forceActiveFocus();
        field.selectAll();
    }
    function end() {
        if (!editing)
            return;
        editing = false;
        userBefore?.forceActiveFocus();
    }

    implicitHeight: 32

    PressArea {
        Accessible.name: name.editor.name
        anchors.centerIn: parent
        enabled: !name.editor.preset
        height: parent.height
        visible: !name.editing
        width: Math.min(label.implicitWidth + 16, parent.width)

        background: Item {
            StateLayer {
                control: parent.parent
                radius: 5
            }
        }
        contentItem: AppText {
            id: label
            color: Theme.primary
            elide: Text.ElideRight
            horizontalAlignment: Text.AlignHCenter
            text: name.editor.name
            verticalAlignment: Text.AlignVCenter
        }

        onClicked: name.begin()
    }
    RTextField {
        id: field
        anchors.fill: parent
        hint: ""
        radius: 2
        visible: name.editing

        Keys.onEscapePressed: name.end()
        // Whoever goes on elsewhere has typed the name.
        onEnded: {
            if (name.editing)
                submitted(text);
        }
        onSubmitted: text => {
            name.editor.name = text;
            name.end();
        }
    }
}
