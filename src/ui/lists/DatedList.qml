// Records that are listed under dates; a date can be cleared. The model tells the period's key as `period`:
//   DatedList { model: logic.jobs; periods: logic.periods; delegate: …; onClearPeriod: key => logic.clearDay(key) }
import QtQuick
import Reader.Ui

FocusScope {
    id: dated

    property alias count: list.count
    property alias delegate: list.delegate
    property alias model: list.model
    // Made by periodsOf().
    property var periods: []
    // A row of tabs leads to the periods.
    property bool tabbed: false
    // With one period, too.
    property bool titled: periods.length > 1
    // For what only few lists need.
    property alias view: list

    signal clearPeriod(string key)

    TabRow {
        id: tabs
        currentIndex: Math.max(0, dated.periods.findIndex(period => period.key === list.currentSection))
        height: titles.length > 0 ? 40 : 0
        titles: dated.tabbed && dated.periods.length > 1 ? dated.periods.map(period => period.title) : []
        width: list.width + 16
        x: list.x - 8

        onTap: index => list.positionViewAtIndex(dated.periods[index].row, ListView.Beginning)
    }
    RowList {
        id: list

        // How much of its height has its rows already: a screenful takes longer than a frame.
        property real grown: 0

        anchors.top: tabs.bottom
        bottomMargin: 16
        focus: true
        height: Math.min(parent.height - tabs.height, grown)
        // Its cells stay when they leave for a moment, so that a row that is pulled aside isn't put back.
        reuseItems: true
        section.labelPositioning: ViewSection.InlineLabels | ViewSection.CurrentLabelAtStart
        section.property: dated.titled ? "period" : ""
        spacing: 8
        // In a wide window a row's name stays near its buttons.
        width: Math.min(parent.width - 32, 800)
        x: (parent.width - width) / 2

        section.delegate: Rectangle {
            id: header

            readonly property string name: dated.periods.find(period => period.key === section)?.title ?? ""
            required property string section

            color: Theme.surface
            height: 36
            width: ListView.view.width

            AppText {
                Accessible.role: Accessible.Heading
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.onSurfaceVariant
                font.pixelSize: 12
                text: header.name
            }
            IconButton {
                anchors.right: parent.right
                anchors.verticalCenter: parent.verticalCenter
                iconSize: 16
                label: Trans.tr("semantic_delete") + " " + header.name
                symbol: "delete"

                onClicked: dated.clearPeriod(header.section)
            }
        }

        onCountChanged: {
            if (count === 0)
                grown = 0;
        }

        Timer {
            interval: 1
            repeat: true
            running: list.count > 0 && list.grown < dated.height

            onTriggered: list.grown += 120
        }
    }
}
