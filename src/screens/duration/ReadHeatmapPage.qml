// On which days the user read, by months and by years.
import QtQml.Models
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property ReadHeatmapLogic logic

    function showMonth(row) {
        months.show(row);
        view.currentIndex = 0;
    }

    title: Trans.tr("duration_readDays")

    actions: Row {
        rightPadding: 12

        Segments {
            texts: [Trans.tr("duration_group_month"), Trans.tr("duration_group_year")]
            value: view.currentIndex
            values: [0, 1]

            onChosen: index => view.currentIndex = index
        }
    }

    Connections {
        function onMonthWanted(row) {
            view.highlightMoveDuration = 0;
            page.showMonth(row);
            view.highlightMoveDuration = 200;
        }

        target: page.logic
    }
    ListView {
        id: view
        anchors.fill: parent
        boundsBehavior: Flickable.StopAtBounds
        cacheBuffer: width
        clip: true
        currentIndex: 1
        focus: true
        highlightMoveDuration: 0
        highlightRangeMode: ListView.StrictlyEnforceRange
        objectName: "tabs"
        orientation: ListView.Horizontal
        preferredHighlightBegin: 0
        preferredHighlightEnd: width
        snapMode: ListView.SnapOneItem

        model: ObjectModel {
            MonthHeatmapList {
                id: months
                height: view.height
                levels: page.logic.levels
                model: page.logic.months
                objectName: "months"
                width: view.width
            }
            YearHeatmapList {
                height: view.height
                levels: page.logic.levels
                model: page.logic.years
                monthNames: page.logic.monthNames
                objectName: "years"
                width: view.width

                onMonthTap: (year, month) => page.showMonth(page.logic.rowOf(year, month))
            }
        }

        Component.onCompleted: Qt.callLater(() => highlightMoveDuration = 200)
    }
    EmptyWidget {
        anchors.fill: parent
        load: page.logic.reload
        visible: months.count === 0
    }
}
