// What can be pressed with mouse, finger, Space and Enter: the ground of buttons, tiles and rows.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

T.AbstractButton {
    id: area

    // As what can't be pressed looks. A page that is still on its way in can't be, and shows its buttons all the same.
    property bool faded: !enabled
    // A key that is held presses again and again. Otherwise once: it would go on with what the first press has brought.
    property bool repeats: false

    Accessible.role: Accessible.Button
    focusPolicy: Qt.TabFocus
    hoverEnabled: true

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
