// Tries out a book source, and shows the log of each step while it is written.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property SourceDebugLogic logic

    Accessible.name: Trans.tr("source_debug")
    focus: true

    actions: IconButton {
        enabled: !page.logic.debugging
        label: Trans.tr("source_debug")
        symbol: "bug_report"

        onClicked: page.logic.debugSource(field.text)
    }
    titleView: [
        RTextField {
            id: field
            anchors.verticalCenter: parent?.verticalCenter
            color: Theme.surfaceContainerHigh
            focus: true
            hint: Trans.tr("search_hint")
            width: parent?.width ?? 0

            onSubmitted: text => page.logic.debugSource(text)
        }
    ]

    Column {
        id: column
        spacing: 8
        width: parent.width - 32
        x: 16
        y: 8

        ListCell {
            subtitle: page.logic.url
            title: page.logic.name
            width: parent.width

            leading: TextIcon {
                text: page.logic.name
            }
            trailing: ProgressRing {
                height: 20
                running: page.logic.debugging
                visible: running
                width: 20
            }
        }
        DebugRow {
            title: Trans.tr("source_debugging_source")

            Repeater {
                model: ["都市", "系统"]

                AppButton {
                    required property string modelData

                    enabled: !page.logic.debugging
                    text: modelData

                    onClicked: page.logic.debugSource(text)
                }
            }
        }
        DebugRow {
            title: Trans.tr("source_debugging_discovery")
            visible: page.logic.discovers

            AppButton {
                enabled: !page.logic.debugging
                text: Trans.tr("source_debugging_discovery")

                onClicked: page.logic.debugDiscovery()
            }
        }
    }
    Rectangle {
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 16
        anchors.top: column.bottom
        anchors.topMargin: 8
        border.color: Theme.outlineVariant
        color: "transparent"
        radius: 5
        width: column.width
        x: 16

        LogBox {
            id: log
            anchors.fill: parent
            anchors.margins: 8
        }
    }
    Connections {
        function onCleared() {
            log.clear();
        }
        function onLogged(lines) {
            log.append(lines);
        }

        target: page.logic
    }

    component DebugRow: Row {
        id: row

        property string title

        AppText {
            anchors.verticalCenter: parent.verticalCenter
            rightPadding: 4
            text: row.title + ": "
        }
    }
}
