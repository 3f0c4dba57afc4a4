// Lists without anything to show.
import QtQuick
import Reader.Ui

Rectangle {
    color: Theme.surface

    Flow {
        anchors.fill: parent

        EmptyWidget {
            height: 412
            icon: "inbox"
            width: parent.width > 700 ? parent.width / 2 : parent.width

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
            height: 412
            subtitle: Trans.tr("empty_message_error")
            title: Trans.tr("empty_title_rss")
            width: parent.width > 700 ? parent.width / 2 : parent.width

            EmptyButton {
                text: "Enabled"
            }
            EmptyButton {
                text: "Tonal 较轻"
                tonal: true
            }
        }
        EmptyWidget {
            height: 412
            loading: true
            width: parent.width > 700 ? parent.width / 2 : parent.width
        }
        EmptyWidget {
            minHeight: 0
            subtitle: "As high as its content"
            width: parent.width > 700 ? parent.width / 2 : parent.width
        }
    }
}
