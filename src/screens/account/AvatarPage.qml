// The user's picture, as large as it gets.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property AvatarLogic logic

    Theme.data: logic.theme
    title: Trans.tr("mine_member_myAvatar")

    actions: IconButton {
        color: Theme.onSurface
        label: Trans.tr("read_more")
        symbol: "more_vert"

        onClicked: page.logic.showActions()
    }

    NetImage {
        anchors.centerIn: parent
        height: width
        placeholder: person
        progressView: person
        showProgress: true
        url: page.logic.avatar
        width: Math.min(parent.width, parent.height, 512)
    }
    Component {
        id: person
        Item {
            Icon {
                anchors.centerIn: parent
                color: Theme.onSurface
                name: "person"
                size: 120
            }
        }
    }
}
