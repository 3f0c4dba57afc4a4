// The line over the books: the groups, or ways to arrange the shelf, or nothing.
import QtQuick
import Reader.Screens
import Reader.Ui

Item {
    id: bar

    required property ShelfLogic logic
    property bool shown: true

    clip: true
    height: shown && loader.sourceComponent ? 40 : 0

    Behavior on height  {
        enabled: !bar.logic.reload.pending

        NumberAnimation {
            duration: 150
            easing.type: Easing.OutCubic
        }
    }

    Loader {
        id: loader
        height: 40
        sourceComponent: Prefs.shelfBar === "manage" ? tools : Prefs.shelfBar === "group" && bar.logic.groups.length > 1 ? groups : null
        width: parent.width
    }
    Component {
        id: groups
        Item {
            TabRow {
                id: row
                anchors.left: parent.left
                anchors.leftMargin: 8
                anchors.right: all.left
                currentIndex: bar.logic.group
                height: parent.height
                titles: bar.logic.groups

                onTap: index => bar.logic.showGroup(index)
            }
            // More groups than there is room for fade out.
            Rectangle {
                anchors.right: row.right
                height: row.height
                visible: !row.atXEnd
                width: 24

                gradient: Gradient {
                    orientation: Gradient.Horizontal

                    GradientStop {
                        color: Qt.alpha(Theme.surface, 0)
                        position: 0
                    }
                    GradientStop {
                        color: Theme.surface
                        position: 1
                    }
                }
            }
            IconButton {
                id: all
                anchors.right: parent.right
                anchors.rightMargin: 4
                anchors.verticalCenter: parent.verticalCenter
                label: Trans.tr("group_manage")
                symbol: "folder_open"

                onClicked: bar.logic.chooseGroup()
            }
        }
    }
    Component {
        id: tools
        Item {
            AppText {
                anchors.left: parent.left
                anchors.leftMargin: 16
                anchors.right: buttons.left
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.onSurfaceVariant
                elide: Text.ElideRight
                font.pixelSize: 12
                text: Trans.tr("group_count", {
                        "m": bar.logic.books.count
                    })
            }
            Row {
                id: buttons
                anchors.right: parent.right
                anchors.rightMargin: 4
                anchors.verticalCenter: parent.verticalCenter

                IconButton {
                    color: bar.logic.filter.active ? Theme.primary : Theme.onSurfaceVariant
                    filled: bar.logic.filter.active
                    label: Trans.tr("shelf_filter_title")
                    symbol: "filter_alt"

                    onClicked: bar.logic.openFilter()
                }
                IconButton {
                    label: Trans.tr("shelf_layout_title")
                    symbol: "tune"

                    onClicked: bar.logic.openLayout()
                }
                IconButton {
                    label: Trans.tr("group_manage")
                    symbol: "folder_open"

                    onClicked: bar.logic.chooseGroup()
                }
                IconButton {
                    label: Trans.tr("shelf_manage")
                    symbol: "checklist"

                    onClicked: bar.logic.editor.active = true
                }
            }
        }
    }
}
