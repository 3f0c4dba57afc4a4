// What a tap does in each zone of the page.
import QtQuick
import Reader.Reading
import Reader.Ui

TapAreaWidget {
    required property Reader3rdLogic logic

    onClosed: logic.panel.home()
}
