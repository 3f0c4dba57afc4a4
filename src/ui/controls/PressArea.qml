// What can be pressed with mouse, finger, Space and Enter: the ground of buttons, tiles and rows.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

T.AbstractButton {
    property bool choosable: role === Accessible.CheckBox || role === Accessible.RadioButton
    // Of what can be chosen or switched on: whether it is.
    property bool chosen: false
    // As what can't be pressed looks. A page that is still on its way in can't be, and shows its buttons all the same.
    property bool faded: !enabled
    // A key that is held presses again and again. Otherwise once: it would go on with what the first press has brought.
    property bool repeats: false
    // What it is, for those who can't see it.
    property int role: Accessible.Button

    Accessible.checked: chosen
    Accessible.role: role
    focusPolicy: Qt.TabFocus
    hoverEnabled: true

    // When a screen reader comes, the template puts its own state there, which knows nothing of the choice.
    Accessible.onCheckedChanged: {
        if (Accessible.checked !== chosen)
            Accessible.checked = Qt.binding(() => chosen);
    }
    Keys.onPressed: event => {
        const isEnter = event.key === Qt.Key_Return || event.key === Qt.Key_Enter;
        if (!isEnter && event.key !== Qt.Key_Space)
            return;
        const again = event.isAutoRepeat && !repeats;
        if (isEnter && !again)
            clicked();
        event.accepted = isEnter || again;
    }
    Keys.onReleased: event => event.accepted = event.key === Qt.Key_Space && event.isAutoRepeat && !repeats
}
