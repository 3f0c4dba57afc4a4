// What a tap does in each zone of the page.
import QtQuick
import Reader.Ui

TapAreaWidget {
    required property var logic

    onClosed: logic.panel.home()
}
