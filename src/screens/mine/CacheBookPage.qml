// The books that are being made readable without a network.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property CacheBookLogic logic

    title: Trans.tr("mine_main_cacheBook")

    actions: AppButton {
        enabled: list.count > 0
        text: Trans.tr("common_clean")

        onClicked: Navigator.openSheet("Ui/ClearSheet.qml", {
                "title": Trans.tr("mine_cacheBook_clean")
            }, range => {
                if (range !== undefined)
                    page.logic.clear(range);
            })
    }

    AppText {
        id: tips
        color: Theme.error
        font.pixelSize: 11
        horizontalAlignment: Text.AlignHCenter
        text: Trans.tr("book_cacheTips")
        width: parent.width - 32
        wrapMode: Text.Wrap
        x: 16
    }
    DatedList {
        id: list
        anchors.bottom: parent.bottom
        anchors.top: tips.bottom
        anchors.topMargin: 8
        focus: true
        model: page.logic.jobs
        periods: page.logic.periods
        tabbed: true
        width: parent.width

        delegate: SwipeRow {
            id: row

            required property bool caching
            required property string name
            required property real progress
            required property string progressText
            required property string source
            required property string url

            actions: [{
                    "label": "common_delete",
                    "symbol": "delete",
                    "danger": true,
                    "run": () => page.logic.remove(row.url)
                }]
            height: 50
            width: ListView.view.width

            onDismissed: page.logic.remove(url)

            ListCell {
                title: row.name

                subtitleView: Item {
                    height: 14
                    width: parent?.width ?? 0

                    AppText {
                        anchors.left: parent.left
                        anchors.right: count.left
                        anchors.rightMargin: 8
                        color: Theme.onSurfaceVariant
                        elide: Text.ElideRight
                        font.pixelSize: 11
                        text: row.url
                    }
                    AppText {
                        id: count
                        anchors.right: parent.right
                        color: Theme.onSurfaceVariant
                        font.pixelSize: 11
                        text: row.progressText
                    }
                }
                titleView: Item {
                    height: 18
                    width: parent?.width ?? 0

                    AppText {
                        anchors.left: parent.left
                        anchors.right: tag.left
                        anchors.rightMargin: 8
                        anchors.verticalCenter: parent.verticalCenter
                        elide: Text.ElideRight
                        font.pixelSize: 12
                        text: row.name
                    }
                    TagWidget {
                        id: tag
                        anchors.right: parent.right
                        anchors.verticalCenter: parent.verticalCenter
                        text: row.source
                        visible: text !== ""
                    }
                }
                trailing: [
                    IconButton {
                        iconSize: 20
                        label: Trans.tr("semantic_export")
                        symbol: "outbound"

                        onClicked: page.logic.exportBook(row.url)
                    },
                    IconButton {
                        iconSize: 20
                        label: Trans.tr("common_reset")
                        symbol: "restart_alt"

                        onClicked: page.logic.reset(row.url)
                    },
                    IconButton {
                        color: row.caching ? Theme.primary : Theme.onSurfaceVariant
                        iconSize: row.caching ? 16 : 20
                        implicitHeight: 40
                        implicitWidth: 40
                        label: Trans.tr(row.caching ? "semantic_pause" : "book_cache")
                        padding: row.caching ? 12 : 10
                        symbol: row.caching ? "pause" : "cloud_download"

                        onClicked: page.logic.toggleCache(row.url)
                        // Its second click would undo the first.
                        onDoubleClicked: {
                        }

                        Loader {
                            active: row.caching
                            anchors.centerIn: parent

                            sourceComponent: Item {
                                height: 28
                                width: 28

                                ProgressRing {
                                    anchors.fill: parent
                                    color: Theme.primaryContainer
                                    stroke: 2
                                }
                                ProgressRing {
                                    anchors.fill: parent
                                    progress: row.progress
                                    stroke: 2
                                }
                            }
                        }
                    },
                    Icon {
                        anchors.verticalCenter: parent?.verticalCenter
                        color: Theme.onSurfaceVariant
                        name: "chevron_right"
                        size: Theme.menuIconSize
                    }
                ]

                onTap: page.logic.toBook(row.url)
            }
        }

        onClearPeriod: key => page.logic.clearDay(key)
    }
    EmptyWidget {
        anchors.fill: list
        icon: "download_for_offline"
        loading: page.logic.loading
        visible: list.count === 0
    }
}
