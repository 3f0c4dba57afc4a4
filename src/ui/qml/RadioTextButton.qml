// One of several choices:
//   RadioTextButton { label: …; value: 1; groupValue: logic.sort; onChanged: value => logic.sort = value }
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

T.AbstractButton {
    property var groupValue
    property string label
    property var value

    signal changed(var value)
}
