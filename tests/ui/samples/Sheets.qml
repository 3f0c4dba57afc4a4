// The sheets, and the panel at the foot of a page.
import QtQuick
import Reader.Ui

PageFrame {
    id: page
    function actionsOf(actions) {
        return actions.map(action => ({
                        "label": action[0],
                        "symbol": action[1],
                        "filled": action[0] === "group_menu_unhide"
                    }));
    }

    color: Theme.surfaceContainerHigh
    title: "Sheets"

    ScrollArea {
        anchors.fill: parent
        padding: 8
        spacing: 16

        CommonSheet {
            closeType: "cancel"
            subtitle: Trans.tr("mine_download_cleanTips")
            title: Trans.tr("mine_download_clean")
            width: Math.min(500, parent.width)

            Repeater {
                model: ["time_today", "time_monthAgo", "time_all"]

                AppButton {
                    required property string modelData

                    danger: true
                    text: Trans.tr(modelData)
                }
            }
        }
        CommonSheet {
            title: "With a handle"
            width: Math.min(500, parent.width)

            AppText {
                text: "内容"
            }
        }
        CommonSheet {
            width: Math.min(500, parent.width)

            AppText {
                text: "Handle, no title"
            }
        }
        CommonSheet {
            closeType: "close"
            title: "With a cross 很长的标题很长的标题很长的标题很长的标题很长的标题很长的标题很长的标题"
            width: Math.min(500, parent.width)

            AppText {
                text: "内容"
            }
        }
        ActionPanel {
            actions: page.actionsOf([["book_details", "info"], ["common_pin", "vertical_align_top"], ["book_speech", "play_circle"], ["shelf_update", "update"], ["book_markFinished", "mark_chat_read"], ["book_rename", "drive_file_rename_outline"], ["book_cover", "photo_album"], ["shelf_moveTo", "drive_file_move"], ["shelf_shiftIn", "playlist_add"], ["book_cache", "cloud_download"], ["common_export", "outbound"], ["shelf_export", "share"], ["common_delete", "delete"]])
            width: Math.min(500, parent.width)
        }
        ActionPanel {
            actions: page.actionsOf([["group_menu_rename", "drive_file_rename_outline"], ["group_menu_default", "filter_center_focus"], ["group_menu_cover", "photo_album"], ["group_menu_hide", "eco"], ["group_menu_unhide", "eco"], ["group_menu_remove", "delete"]])
            width: Math.min(500, parent.width)
        }
    }
    BottomNavigationPanel {
        anchors.bottom: parent.bottom
        hasClose: true

        PanelButton {
            label: Trans.tr("common_delete")
            symbol: "delete"
        }
        PanelButton {
            enabled: false
            label: Trans.tr("common_export")
            symbol: "share"
        }
        PanelButton {
            label: "12"

            iconView: AppText {
                text: "全"
            }
        }
    }
}
