// The field with round ends in which the user searches, filters or renames. It clears itself while it has the focus.
//   RTextField { hint: Trans.tr("source_hint"); onChanged: text => logic.search(text); onClear: logic.search("") }
import QtQuick
import Reader.Ui

FocusScope {
    id: control

    property real clearIconSize: 22
    property color color: Theme.surface
    property real contentPadding: 0
    property real fontSize: 12
    property string hint: Trans.tr("common_keywordHint")
    // Whether the text is a web address; asked at its first change.
    property bool isUrl: false
    // Views before the text.
    property alias prefix: prefixRow.data
    property real radius: 32
    property alias readOnly: field.readOnly
    property bool showDefaultPrefix: false
    // Views after the text, while there is no clear button.
    property alias suffix: suffixRow.data
    property alias text: field.text

    signal changed(string text)
    // The clear button has emptied the field.
    signal clear
    // The user goes on elsewhere in the window. While another one is in front, nothing has ended.
    signal ended
    signal submitted(string text)

    function selectAll() {
        field.selectAll();
    }

    implicitHeight: 36
    implicitWidth: 240

    onActiveFocusChanged: {
        if (!activeFocus && Window.active)
            ended();
    }

    Rectangle {
        anchors.fill: parent
        color: control.color
        radius: Math.min(control.radius, height / 2)
    }
    Row {
        id: prefixRow
        height: parent.height
        visible: children.length > 0
    }
    Icon {
        id: defaultPrefix
        anchors.verticalCenter: parent.verticalCenter
        color: Theme.onSurfaceVariant
        name: control.isUrl ? "public" : "point_scan"
        size: 20
        visible: control.showDefaultPrefix && !prefixRow.visible
        x: 8
    }
    FieldBase {
        id: field

        property bool ready: false

        anchors.left: parent.left
        anchors.leftMargin: prefixRow.visible ? prefixRow.width : defaultPrefix.visible ? 36 : 16
        anchors.right: clearButton.visible ? clearButton.left : suffixRow.left
        anchors.rightMargin: clearButton.visible || suffixRow.width > 0 ? 0 : Math.min(16, control.radius)
        focus: true
        font.pixelSize: control.fontSize
        height: parent.height
        padding: control.contentPadding
        placeholderText: control.hint

        Component.onCompleted: ready = true
        onAccepted: control.submitted(text)
        onTextChanged: {
            if (ready)
                control.isUrl = /^https?:\/\//i.test(text);
        }
        onTextEdited: control.changed(text)
    }
    Row {
        id: suffixRow
        anchors.right: parent.right
        height: parent.height
        visible: !clearButton.visible
    }
    IconButton {
        id: clearButton
        anchors.right: parent.right
        color: Theme.primary
        filled: true
        // It is there only while the field has the focus.
        focusPolicy: Qt.NoFocus
        height: control.height
        iconSize: control.clearIconSize
        label: Trans.tr("common_clean")
        opacity: 0.5
        padding: 0
        symbol: "cancel"
        visible: field.length > 0 && !field.readOnly && field.activeFocus
        width: height

        onClicked: {
            field.clear();
            control.clear();
        }
    }
}
