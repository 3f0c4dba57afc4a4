// The thumb of a slider that says where it is.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

Rectangle {
    required property T.Slider control
    property string text
}
