// The import dialogs, for everything and for one kind.
import QtQuick
import Reader.Ui

PageFrame {
    title: "Imports"

    ScrollArea {
        anchors.fill: parent
        padding: 16

        Flow {
            spacing: 16
            width: parent.width

            ImportDialog {
                logic: ({
                        "title": Trans.tr("import_title"),
                        "rows": [{
                                "kinds": "书源, 净化规则, 目录规则, 订阅源, 语音, 角色, 书单",
                                "extensions": ".json",
                                "bold": false
                            }, {
                                "kinds": "书籍",
                                "extensions": ".txt .epub",
                                "bold": true
                            }, {
                                "kinds": "音乐",
                                "extensions": ".aac .aif .aiff .flac .m4a .mp3 .mp4 .oga .ogg .opus .wav .wma",
                                "bold": false
                            }],
                        "tips": [{
                                "label": Trans.tr("import_tips_ext"),
                                "text": Trans.tr("import_tips_extTips"),
                                "warning": false
                            }, {
                                "label": Trans.tr("import_tips_resource"),
                                "text": Trans.tr("import_tips_resourceTips"),
                                "warning": true
                            }]
                    })
            }
            UrlImportDialog {
                checked: true
            }
            QuestionDialog {
                answers: [{
                        "label": Trans.tr("common_cancel"),
                        "tone": 1
                    }, {
                        "label": Trans.tr("backup_restore_confirm"),
                        "tone": 2
                    }]
                message: Trans.tr("backup_restore_tips")
                title: Trans.tr("backup_restore_detected")
                warning: true
            }
            EditDialog {
                text: "红楼梦（程乙本）\n曹雪芹"
                title: Trans.tr("book_rename")
            }
        }
    }
}
