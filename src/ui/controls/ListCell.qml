// A row of a list or a menu: texts, perhaps a view before them, a value or a view after them.
//   ListCell { title: Trans.tr("…"); trailingText: logic.size; onTap: logic.chooseSize() }
// Without `onTap` nothing happens when it is pressed, and it has no arrow.
import QtQuick
import QtQuick.Layouts
import Reader.Ui

PressArea {
    id: cell

    property color color: Theme.surfaceContainerLow
    property bool danger: false
    readonly property color foreground: danger ? Theme.error : Theme.onSurface
    // A view before the texts.
    property alias leading: leadingRow.data
    property bool pressable: false
    property real radius: Theme.radius
    property string subtitle
    property int subtitleLines: 2
    // Takes the place of the second line.
    property alias subtitleView: subtitleRow.data
    property string title
    property int titleLines: 1
    // Takes the place of the title.
    property alias titleView: titleRow.data
    // Takes the place of value and arrow.
    property alias trailing: trailingRow.data
    property string trailingText

    signal tap

    Accessible.description: subtitle === "" ? trailingText : trailingText === "" ? subtitle : subtitle + ", " + trailingText
    Accessible.name: title
    focusPolicy: pressable ? Qt.TabFocus : Qt.NoFocus
    horizontalPadding: 12
    hoverEnabled: pressable
    implicitHeight: Math.max(44, implicitContentHeight + topPadding + bottomPadding)
    implicitWidth: 280
    role: pressable ? Accessible.Button : Accessible.StaticText
    verticalPadding: 2

    // Under the mouse it gets darker, and may then have the colour of a panel's ground.
    background: Rectangle {
        border.color: Theme.outline
        border.width: cell.hovered && cell.color.a > 0 ? 1 : 0
        color: cell.color
        radius: cell.radius

        StateLayer {
            control: cell
            visible: cell.pressable
        }
    }
    // Pages have dozens of rows: what few of them show is made when they show it.
    contentItem: RowLayout {
        spacing: 8

        Row {
            id: leadingRow
            Layout.alignment: Qt.AlignVCenter
            visible: children.length > 0
        }
        ColumnLayout {
            Layout.alignment: Qt.AlignVCenter
            Layout.fillWidth: true
            spacing: cell.spacing

            Row {
                id: titleRow
                Layout.fillWidth: true
                visible: children.length > 0
            }
            AppText {
                Layout.fillWidth: true
                color: cell.foreground
                elide: Text.ElideRight
                font.pixelSize: 12
                maximumLineCount: cell.titleLines
                text: cell.title
                visible: titleRow.children.length === 0
                wrapMode: cell.titleLines > 1 ? Text.Wrap : Text.NoWrap
            }
            Row {
                id: subtitleRow
                Layout.fillWidth: true
                visible: children.length > 0
            }
            Loader {
                Layout.fillWidth: true
                active: cell.subtitle !== "" && subtitleRow.children.length === 0
                visible: active

                sourceComponent: AppText {
                    color: cell.danger ? Theme.error : Theme.onSurfaceVariant
                    elide: Text.ElideRight
                    font.pixelSize: 11
                    maximumLineCount: cell.subtitleLines
                    text: cell.subtitle
                    wrapMode: Text.Wrap
                }
            }
        }
        Loader {
            Layout.maximumWidth: cell.availableWidth / 2
            active: cell.trailingText !== "" && trailingRow.children.length === 0
            visible: active

            sourceComponent: AppText {
                color: Theme.onSurfaceVariant
                elide: Text.ElideRight
                font.pixelSize: 11
                maximumLineCount: 1
                text: cell.trailingText
            }
        }
        Icon {
            Layout.leftMargin: -4
            Layout.rightMargin: -4
            color: Theme.onSurfaceVariant
            name: "chevron_right"
            size: Theme.menuIconSize
            visible: cell.pressable && trailingRow.children.length === 0
        }
        Row {
            id: trailingRow
            Layout.alignment: Qt.AlignVCenter
            visible: children.length > 0
        }
    }

    Component.onCompleted: pressable = Signals.hasListener(cell, "tap")
    onClicked: tap()
}
