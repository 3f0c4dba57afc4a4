// A book's table of contents: TocWidget { logic: page.toc }, with a TocLogic.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

FocusScope {
    id: toc

    property color color: Theme.surface
    required property TocLogic logic
    property color textColor: Theme.onSurface

    Rectangle {
        anchors.fill: parent
        color: toc.color
    }
    SearchHead {
        id: head
        count: toc.logic.missing ? "" : Trans.tr("read_toc_chapter_total", {
                "total": toc.logic.count
            })
        positive: toc.logic.positive
        text: toc.logic.filter
        textColor: toc.textColor
        width: parent.width

        onChanged: text => toc.logic.filter = text
        onReversed: toc.logic.toggleOrder()
    }
    RowList {
        id: list

        readonly property int rowHeight: 44

        function showPlace(place) {
            forceLayout();
            contentY = originY + Math.max(0, Math.min(place, contentHeight - height));
        }
        function showRow(row) {
            showPlace(row * rowHeight - (Window.height - 240) / 2);
        }

        anchors.bottom: jumps.top
        anchors.left: parent.left
        anchors.right: parent.right
        anchors.top: head.bottom
        anchors.topMargin: 8
        model: toc.logic
        reuseItems: true

        T.ScrollBar.vertical: ScrollLine {
            // Wide enough to be grasped, for lists of thousands.
            implicitWidth: 20
            padding: 7
            policy: T.ScrollBar.AlwaysOn
        }
        delegate: PressArea {
            id: row

            required property bool cached
            required property bool current
            required property bool folded
            required property int index
            readonly property color inkColor: current ? Theme.error : read ? Qt.alpha(Theme.secondary, 0.5) : toc.textColor
            required property bool isParent
            required property int level
            required property bool read
            required property string title

            Accessible.name: title
            Accessible.selected: current
            height: list.rowHeight
            width: list.width

            background: StateLayer {
                control: row
                radius: 0
            }
            contentItem: Item {
                AppText {
                    color: row.inkColor
                    elide: Text.ElideRight
                    font.pixelSize: 12
                    font.weight: row.current ? Font.Bold : Font.Normal
                    height: 39.5
                    maximumLineCount: 2
                    text: row.title
                    verticalAlignment: Text.AlignVCenter
                    width: parent.width - x - 16 - (cloud.visible ? cloud.width + 8 : 0) - (fold.visible ? fold.width - 8 : 0)
                    wrapMode: Text.Wrap
                    x: 16 + row.level * font.pixelSize
                }
                Icon {
                    id: cloud
                    anchors.right: fold.visible ? fold.left : parent.right
                    anchors.rightMargin: fold.visible ? 0 : 16
                    anchors.verticalCenter: parent.verticalCenter
                    color: row.inkColor
                    name: "cloud"
                    size: 16
                    visible: !row.cached
                }
                IconButton {
                    id: fold
                    anchors.right: parent.right
                    anchors.rightMargin: 4
                    color: row.inkColor
                    height: parent.height
                    label: Trans.tr(row.folded ? "semantic_unfold" : "semantic_fold")
                    symbol: row.folded ? "expand_more" : "expand_less"
                    visible: row.isParent

                    onClicked: toc.logic.toggleFold(row.index)
                }
                Rectangle {
                    anchors.bottom: parent.bottom
                    anchors.left: parent.left
                    anchors.leftMargin: 16
                    anchors.right: parent.right
                    color: Qt.alpha(toc.textColor, 0.15)
                    height: 1
                }
            }

            onClicked: toc.logic.toChapter(index)
        }
    }
    RefreshView {
        anchors.fill: list
        area: list
        running: toc.logic.refreshing

        onRefresh: toc.logic.onRefresh()
    }
    EmptyWidget {
        anchors.fill: list
        icon: "cloud_off"
        loading: !toc.logic.failed
        minHeight: 0
        title: Trans.tr("empty_message_error")
        visible: toc.logic.missing

        EmptyButton {
            text: Trans.tr("common_clickRetry")

            onClicked: toc.logic.onRefresh()
        }
    }
    Connections {
        // Other rows or marks leave the list where it is.
        function onModelAboutToBeReset() {
            Qt.callLater(list.showPlace, list.contentY - list.originY);
        }
        // After the rows of a new list have their places.
        function onScrollTo(row) {
            Qt.callLater(list.showRow, row);
        }

        target: toc.logic
    }
    Row {
        id: jumps
        anchors.bottom: parent.bottom
        height: 44
        width: parent.width

        Repeater {
            model: [{
                    "symbol": "vertical_align_top",
                    "label": "semantic_top",
                    "go": "goToFirst"
                }, {
                    "symbol": "my_location",
                    "label": "semantic_location",
                    "go": "goToCurrent"
                }, {
                    "symbol": "vertical_align_bottom",
                    "label": "semantic_bottom",
                    "go": "goToLast"
                }]

            IconButton {
                required property var modelData

                color: toc.textColor
                height: 44
                label: Trans.tr(modelData.label)
                symbol: modelData.symbol
                width: jumps.width / 3

                onClicked: toc.logic[modelData.go]()
            }
        }
    }
}
