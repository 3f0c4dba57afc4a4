// The signed-in user's account.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property UserLogic logic

    title: Trans.tr("account_title")

    CollectionView {
        anchors.fill: parent
        focus: true

        CollectionSection {
            title: Trans.tr("account_basicInfo")

            ListCell {
                title: Trans.tr("account_avatar")

                trailing: [
                    UserPicture {
                        anchors.verticalCenter: parent.verticalCenter
                        height: 28
                        url: page.logic.avatar
                        width: 28
                    },
                    Icon {
                        anchors.verticalCenter: parent.verticalCenter
                        color: Theme.onSurfaceVariant
                        name: "chevron_right"
                        size: Theme.menuIconSize
                    }
                ]

                onTap: Navigator.open("/mine/avatar")
            }
            ListCell {
                id: nickname
                Accessible.description: page.logic.nickname
                title: Trans.tr("account_nickname")

                trailing: [
                    AppText {
                        anchors.verticalCenter: parent.verticalCenter
                        color: Theme.onSurfaceVariant
                        elide: Text.ElideRight
                        font.pixelSize: 11
                        rightPadding: 4
                        text: page.logic.nickname
                        width: Math.min(implicitWidth, nickname.width / 2)
                    },
                    Icon {
                        anchors.verticalCenter: parent.verticalCenter
                        color: Theme.onSurfaceVariant
                        name: "edit"
                        size: Theme.menuIconSize
                    }
                ]

                onTap: page.logic.changeNickname()
            }
            ListCell {
                subtitle: page.logic.username
                title: Trans.tr("account_username")
            }
            ListCell {
                subtitle: page.logic.phone
                title: Trans.tr("account_phone")

                onTap: page.logic.changePhone()
            }
            ListCell {
                subtitle: page.logic.email
                title: Trans.tr("account_email")

                onTap: page.logic.changeEmail()
            }
        }
        CollectionSection {
            title: Trans.tr("account_accountAction")

            ListCell {
                danger: true
                title: Trans.tr("account_logout")

                onTap: page.logic.logout()
            }
            ListCell {
                danger: true
                title: Trans.tr("account_deactivate")

                onTap: Navigator.open("/mine/user/deactivate")
            }
        }
    }
}
