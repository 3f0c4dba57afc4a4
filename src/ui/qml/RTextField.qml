// The field with round ends in which the user searches, filters or renames. It clears itself while it has the focus.
//   RTextField { hint: Trans.tr("source_hint"); onEdited: logic.search(text); onCleared: … }
import QtQuick
import Reader.Ui

FocusScope {
    property real clearIconSize: 22
    property color color: Theme.surface
    property real contentPadding: 0
    property real fontSize: 12
    property string hint: Trans.tr("common_keywordHint")
    // Views before the text.
    property list<Item> prefix
    property real radius: 32
    property bool readOnly: false
    property bool showDefaultPrefix: false
    // Views after the text, while there is no clear button.
    property list<Item> suffix
    property string text

    // After the clear button emptied it.
    signal clear
    signal edited(string text)
    signal submitted(string text)

    implicitHeight: 36
    implicitWidth: 240
}
