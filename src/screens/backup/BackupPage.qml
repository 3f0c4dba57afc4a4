// Backups of the library, and its net disks.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property BackupLogic logic

    title: Trans.tr("backup_title")

    CollectionView {
        anchors.fill: parent
        focus: true
        itemHeight: 64

        CollectionSection {
            title: Trans.tr("backup_title")

            ListCell {
                subtitle: Trans.tr("backup_back_last") + ": " + page.logic.lastBackup
                title: Trans.tr("backup_back_title")

                onTap: page.logic.backup()
            }
            ListCell {
                subtitle: Trans.tr("backup_restore_tips")
                title: Trans.tr("backup_restore_title")

                onTap: page.logic.restore()
            }
            ListCell {
                subtitle: Trans.tr("backup_reinstall_tips")
                title: Trans.tr("backup_reinstall_title")

                onTap: page.logic.backupForReinstall()
            }
        }
        CollectionSection {
            delegate: page.logic.accounts.count > 0 ? account : null
            model: page.logic.accounts
            title: Trans.tr("backup_netdisk_title")

            actions: AppButton {
                font.pixelSize: 12
                implicitHeight: 28
                text: Trans.tr("common_new")

                onClicked: page.logic.edit()
            }

            AppButton {
                fill: Theme.surfaceContainerLow
                text: Trans.tr("backup_webdav_add")

                onClicked: page.logic.edit()
            }
        }
    }
    Component {
        id: account
        SwipeRow {
            id: row

            required property var accountId
            required property string name
            required property real progress
            required property bool running
            required property string step
            required property string url

            actions: [{
                    "label": "common_edit",
                    "symbol": "edit",
                    "run": () => page.logic.edit(accountId)
                }, {
                    "label": "common_delete",
                    "symbol": "delete",
                    "danger": true,
                    "run": () => page.logic.remove(accountId)
                }]

            onDismissed: page.logic.remove(accountId)

            ListCell {
                focus: true
                subtitle: row.url
                title: row.name

                trailing: [
                    AppText {
                        anchors.verticalCenter: parent.verticalCenter
                        color: Theme.onSurfaceVariant
                        font.pixelSize: 11
                        rightPadding: 8
                        text: row.step
                        visible: row.running
                    },
                    Item {
                        anchors.verticalCenter: parent.verticalCenter
                        height: 12
                        visible: row.running
                        width: 20

                        ProgressRing {
                            color: Qt.alpha(Theme.primary, 0.5)
                            implicitWidth: 12
                        }
                        ProgressRing {
                            Accessible.name: Math.round(100 * row.progress) + " %"
                            implicitWidth: 12
                            progress: row.progress
                        }
                    },
                    Icon {
                        anchors.verticalCenter: parent.verticalCenter
                        color: Theme.onSurfaceVariant
                        name: "chevron_right"
                        size: Theme.menuIconSize
                    }
                ]

                onTap: page.logic.showActions(row.accountId)
            }
        }
    }
}
