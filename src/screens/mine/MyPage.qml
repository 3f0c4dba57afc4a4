// The user's own tab: the account, the entries used most, and what is advertised.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property MyLogic logic

    Accessible.name: Trans.tr("home_mine")

    actions: [
        IconButton {
            label: Trans.tr("mine_setting_toggleUiColor")
            symbol: Theme.dark ? "light_mode" : "bedtime"

            onClicked: Prefs.themeMode = Theme.dark ? "light" : "dark"
        },
        IconButton {
            label: Trans.tr("mine_main_settings")
            symbol: "settings"

            onClicked: Navigator.open("/mine/entries", undefined, {
                    "index": 1
                })
        }
    ]
    leading: DrawerButton {
    }

    ScrollArea {
        anchors.fill: parent
        focus: true
        padding: 16
        spacing: 12

        PressArea {
            id: user
            Accessible.name: page.logic.nickname
            height: 64
            width: parent.width

            background: Rectangle {
                color: "transparent"
                radius: 8

                StateLayer {
                    control: user
                }
            }
            contentItem: Row {
                leftPadding: 8
                spacing: 16

                NetImage {
                    anchors.verticalCenter: parent.verticalCenter
                    height: 48
                    radius: 24
                    url: page.logic.avatar
                    width: 48

                    placeholder: Rectangle {
                        color: Theme.surfaceContainerHighest
                        radius: 24

                        Icon {
                            anchors.centerIn: parent
                            color: Theme.onSurfaceVariant
                            name: "person"
                            size: 28
                        }
                    }
                }
                AppText {
                    anchors.verticalCenter: parent.verticalCenter
                    elide: Text.ElideRight
                    font.pixelSize: 16
                    text: page.logic.nickname
                    width: user.width - 88
                }
            }

            onClicked: page.logic.clickUser()
        }
        Rectangle {
            color: Theme.surfaceContainerLow
            height: box.height + 16
            radius: 8
            width: parent.width

            Grid {
                id: box

                readonly property var counts: page.logic.counts.numbers
                readonly property real itemWidth: width / columns

                columns: Math.max(1, Math.min(visibleChildren.length, Math.floor((Window.width ?? 0) * 4 / 360)))
                width: parent.width - 16
                x: 8
                y: 8

                PopularButton {
                    label: "home_source"
                    route: "/source"
                    symbol: "library_books"
                }
                PopularButton {
                    label: "tts_title"
                    route: "/speech/voice"
                    symbol: "record_voice_over"
                }
                PopularButton {
                    label: "mine_main_cacheBook"
                    route: "/mine/cacheBook"
                    symbol: "download_for_offline"
                }
                PopularButton {
                    label: "shelf_readHistory"
                    route: "/mine/read_history"
                    symbol: "history"
                }
                PopularButton {
                    label: "backup_title"
                    route: "/mine/backup"
                    symbol: "cloud_sync"
                }
                PopularButton {
                    label: "mine_feedback"
                    route: "/mine/feedback"
                    symbol: "feedback"
                }
                PopularButton {
                    label: "mine_share"
                    symbol: "share"

                    onClicked: page.logic.shareApp()
                }
                PopularButton {
                    label: "read_more"
                    route: "/mine/entries"
                    symbol: "apps"
                }
            }
        }
        Row {
            spacing: 8
            width: parent.width

            EntryButton {
                ratio: aboutButton.visible ? 1.25 : 2
                symbol: "schedule"
                text: Trans.tr("duration_entry")
                value: page.logic.duration
                visible: Navigator.exists("/mine/readDuration")

                onClicked: Navigator.open("/mine/readDuration")
            }
            EntryButton {
                id: aboutButton
                ratio: 0.75
                symbol: "info"
                text: Trans.tr("mine_main_about")
                value: page.logic.version
                visible: Navigator.exists("/mine/about")

                onClicked: Navigator.open("/mine/about")
            }
        }
        AdvertRow {
            adverts: page.logic.adverts
            width: parent.width / Math.max(1, Math.floor((Window.width ?? 0) / 360))

            onTap: index => page.logic.openAdvert(index)
        }
    }
}
