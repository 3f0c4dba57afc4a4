// The sources that stand for one website: the ticked ones stay.
import QtQuick
import QtQuick.Templates as T
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property MergeSourceLogic logic

    focus: true
    title: Trans.tr("source_merge_title")

    ListView {
        id: list
        anchors.bottom: panel.top
        anchors.left: parent.left
        anchors.leftMargin: 16
        anchors.right: parent.right
        anchors.rightMargin: 16
        anchors.top: parent.top
        boundsBehavior: Flickable.StopAtBounds
        clip: true
        model: page.logic.lines

        T.ScrollBar.vertical: ScrollLine {
        }
        delegate: Column {
            id: line

            readonly property bool isFirst: modelData.host !== undefined
            required property var modelData

            width: ListView.view?.width ?? 0

            AppText {
                Accessible.role: Accessible.Heading
                bottomPadding: 4
                color: Theme.onSurfaceVariant
                elide: Text.ElideRight
                font.pixelSize: 12
                text: line.modelData.host || "—"
                topPadding: 12
                visible: line.isFirst
                width: parent.width
            }
            Row {
                id: tiles
                spacing: 16
                topPadding: line.isFirst ? 0 : 4
                width: parent.width

                Repeater {
                    model: ModelPart {
                        count: line.modelData.count
                        first: line.modelData.first
                        sourceModel: page.logic.editor.list
                    }

                    SourceTile {
                        editor: page.logic.editor
                        height: 48
                        row: line.modelData.first + index
                        showsWeight: false
                        width: (tiles.width + tiles.spacing) / page.logic.columns - tiles.spacing

                        onSwitched: value => page.logic.toggle(url, value)
                    }
                }
            }
        }

        FollowFocus {
            area: list
        }
    }
    Binding {
        property: "columns"
        target: page.logic
        value: Math.max(1, Math.floor(page.Window.width / 360))
    }
    EmptyWidget {
        anchors.fill: list
        icon: "inbox"
        load: page.logic.reload
        title: Trans.tr("source_merge_empty")
        visible: list.count === 0
    }
    Item {
        id: panel
        anchors.bottom: parent.bottom
        height: column.height + 24
        width: parent.width

        SheetGround {
            anchors.fill: parent
        }
        Column {
            id: column
            spacing: 8
            width: parent.width - 32
            x: 16
            y: 12

            AppText {
                color: Theme.secondary
                font.pixelSize: 12
                horizontalAlignment: Text.AlignHCenter
                text: page.logic.statistic + "\n" + Trans.tr("source_merge_tips")
                width: parent.width
                wrapMode: Text.Wrap
            }
            Grid {
                readonly property bool fits: rules.width + commit.width + 24 <= column.width

                anchors.horizontalCenter: parent.horizontalCenter
                columns: fits ? 3 : 1
                horizontalItemAlignment: Grid.AlignHCenter
                spacing: 4

                Row {
                    id: rules
                    spacing: 4

                    Repeater {
                        model: page.logic.rules

                        AppButton {
                            required property var modelData

                            height: 32
                            horizontalPadding: 8
                            text: Trans.tr(modelData.label)

                            onClicked: modelData.run()
                        }
                    }
                }
                AppText {
                    Accessible.ignored: true
                    color: Theme.outline
                    height: 32
                    text: "|"
                    verticalAlignment: Text.AlignVCenter
                    visible: parent.fits
                }
                AppButton {
                    id: commit
                    danger: true
                    enabled: list.count > 0
                    height: 32
                    text: Trans.tr("source_merge_commit")

                    onClicked: page.logic.confirm()
                }
            }
        }
    }
}
