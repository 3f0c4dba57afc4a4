// The common dialogs.
import QtQuick
import Reader.Ui

PageFrame {
    title: "Dialogs"

    ScrollArea {
        anchors.fill: parent
        padding: 16

        Flow {
            spacing: 16
            width: parent.width

            ConfirmDialog {
                message: "要删除这本书吗？It will be gone for good, with all its bookmarks and notes."
            }
            ConfirmDialog {
                confirmText: "Delete all of them for good"
                message: "長い".repeat(2) + "這是一段很長的說明文字，會換行到第二行，甚至第三行，標點也應該在正確的位置。"
                title: "A title that is so long that it needs a second line 很长的标题"
            }
            InputDialog {
                hint: Trans.tr("common_keywordHint")
                title: Trans.tr("common_prompt")
            }
            InputDialog {
                text: "红楼梦 The Dream of the Red Chamber, a very long text in a short field"
            }
            VerificationCodeDialog {
                logic: ({
                        "title": Trans.tr("account_email"),
                        "hint": Trans.tr("account_pleaseInputEmail"),
                        "keyboardType": Qt.ImhEmailCharactersOnly,
                        "busy": false,
                        "sent": false,
                        "remaining": 0
                    })
            }
            VerificationCodeDialog {
                logic: ({
                        "title": Trans.tr("account_email"),
                        "hint": "",
                        "keyboardType": 0,
                        "busy": true,
                        "sent": true,
                        "remaining": 59
                    })
            }
            QuestionDialog {
                answers: [{
                        "label": "以后不再提醒 Never ask again",
                        "tone": 1
                    }, {
                        "label": "删除所有数据 Delete",
                        "tone": 2
                    }, {
                        "label": Trans.tr("common_cancel"),
                        "tone": 0
                    }]
                message: "Three answers that don't fit into one row"
            }
            AppColorDialog {
                color: "#3366aa"
            }
        }
    }
}
