// What a press has changed, for those who can't see it: a screen reader says the text whenever it becomes another one while the
// item around it has the focus.
//   IconButton { …; Spoken { text: stepper.current } }
import QtQuick

Item {
    id: spoken

    property string text

    Accessible.name: text
    Accessible.role: Accessible.Notification
    visible: false

    // It is said when it appears.
    onTextChanged: {
        visible = parent?.activeFocus ?? false;
        visible = false;
    }
}
