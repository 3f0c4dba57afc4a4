// Lets the user choose a colour:
//   Navigator.openDialog("Ui/AppColorDialog.qml", {color: Theme.primary}, color => { if (color) … })
import QtQuick
import Reader.Ui

DialogFrame {
    property color color
}
