// A symbol over a short text, for panels at the window's foot:
//   PanelButton { symbol: "delete"; label: Trans.tr("common_delete"); enabled: logic.count > 0; onClicked: … }
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

T.AbstractButton {
    // Closes the sheet before it acts.
    property bool closeFirst: false
    property bool filled: false
    // Takes the place of the symbol.
    property Component iconView
    property string label
    property string symbol

    implicitHeight: 48
    implicitWidth: 64
}
