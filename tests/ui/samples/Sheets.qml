// The sheets, and the panel at the foot of a page.
import QtQuick
import Reader.Ui

PageFrame {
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
        BottomSheetPanel {
            width: Math.min(500, parent.width)

            Repeater {
                model: ["common_pin", "book_markFinished", "common_export", "common_delete", "shelf_shiftIn", "book_rename", "book_cache"]

                PanelButton {
                    required property string modelData

                    label: Trans.tr(modelData)
                    symbol: "star"
                }
            }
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
