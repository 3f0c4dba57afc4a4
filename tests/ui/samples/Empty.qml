// Lists without anything to show.
import QtQuick
import Reader.Ui

Rectangle {
    color: Theme.surface

    Flow {
        anchors.fill: parent

        EmptyWidget {
            height: parent.height / 2
            icon: "inbox"
            width: parent.width / 2

            EmptyButton {
                preset: "search"
            }
            EmptyButton {
                preset: "resource"
            }
            EmptyButton {
                preset: "book"
            }
        }
        EmptyWidget {
            height: parent.height / 2
            subtitle: Trans.tr("empty_message_error")
            title: Trans.tr("empty_title_rss")
            width: parent.width / 2

            EmptyButton {
                text: "Enabled"
            }
            EmptyButton {
                text: "Tonal 较轻"
                tonal: true
            }
        }
        EmptyWidget {
            height: parent.height / 2
            loading: true
            width: parent.width / 2
        }
        EmptyWidget {
            minHeight: 0
            subtitle: "As high as its content"
            width: parent.width / 2
        }
    }
}
