// The feeds that are switched on, as a board of their pictures.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property RssMainLogic logic
    readonly property SourceScope scope: service.scope
    readonly property RssSourceService service: logic.service

    function showGroup(group) {
        scope.setGroups(scope.groups.includes(group) ? [] : [group]);
    }

    Accessible.name: Trans.tr("home_feed")
    focus: true

    actions: [
        PopoverButton {
            color: page.scope.groups.length > 0 ? Theme.primary : Theme.onSurfaceVariant
            filled: page.scope.groups.length > 0
            label: Trans.tr("group_label")
            symbol: "filter_alt"

            popover: PopoverMenu {
                itemBuilder: group => group || Trans.tr("group_ungrouped")
                items: page.service.groups
                value: page.scope.groups[0]

                onSelected: group => page.showGroup(group)
            }
        },
        IconButton {
            label: Trans.tr("common_manage")
            symbol: "add"

            onClicked: Navigator.open("/mine/rssSource")
        }
    ]
    leading: [
        DrawerButton {
        },
        IconButton {
            color: Theme.onSurface
            label: Trans.tr("common_search")
            symbol: "search"
            visible: !Prefs.drawer

            onClicked: Navigator.open("/search")
        }
    ]
    titleView: RTextField {
        id: field
        anchors.verticalCenter: parent?.verticalCenter
        color: Theme.surfaceContainerHigh
        hint: Trans.tr("source_hint")
        width: parent?.width ?? 0

        Component.onCompleted: text = page.scope.keyword
        onChanged: text => page.scope.search(text)
        onClear: page.scope.search("")
    }

    Connections {
        // The page of the feeds searches the same list.
        function onChanged() {
            if (field.text !== page.scope.keyword)
                field.text = page.scope.keyword;
        }

        target: page.scope
    }
    AdaptiveGrid {
        id: grid
        anchors.fill: parent
        columnSpacing: 4
        focus: true
        gradual: true
        itemHeight: 80
        model: page.service.enabled
        padding: 16
        phoneColumns: 4
        reuseItems: true
        rowSpacing: 4

        delegate: PressArea {
            id: tile

            required property string name
            required property string picture
            required property bool single
            required property string url

            Accessible.name: name
            role: Accessible.Button

            background: Rectangle {
                color: "transparent"
                radius: Theme.radius

                StateLayer {
                    control: tile
                }
            }
            contentItem: Item {
                NetImage {
                    anchors.horizontalCenter: parent.horizontalCenter
                    height: 48
                    placeholder: noPicture
                    progressView: noPicture
                    radius: 8
                    showProgress: true
                    url: tile.picture
                    width: 48
                    y: 4
                }
                Row {
                    anchors.bottom: parent.bottom
                    anchors.bottomMargin: 4
                    anchors.horizontalCenter: parent.horizontalCenter
                    spacing: 2

                    Icon {
                        anchors.verticalCenter: parent.verticalCenter
                        color: Theme.onSurfaceVariant
                        name: "link"
                        size: 12
                        visible: tile.single
                    }
                    AppText {
                        Accessible.ignored: true
                        elide: Text.ElideRight
                        font.pixelSize: 12
                        maximumLineCount: 1
                        text: tile.name
                        width: Math.min(implicitWidth, tile.width - (tile.single ? 18 : 4))
                    }
                }
            }

            onClicked: page.service.open(url)
        }
    }
    Component {
        id: noPicture
        Rectangle {
            color: Qt.alpha(Theme.primary, 64 / 255)
            radius: 8

            Icon {
                anchors.centerIn: parent
                color: "#ff9800"
                name: "rss_feed"
                size: 36
            }
        }
    }
    EmptyWidget {
        anchors.fill: grid
        icon: "rss_feed"
        load: page.service.reload
        title: Trans.tr("empty_title_rss")
        visible: grid.count === 0

        EmptyButton {
            preset: "rss"
        }
    }
}
