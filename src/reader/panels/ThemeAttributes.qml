// What can be changed in a theme, section by section: the layout, and the looks by day and by night.
import QtQuick
import Reader.Reading
import Reader.Ui

Item {
    id: view

    readonly property ThemeEditor editor: logic.themeEditor
    required property Reader3rdLogic logic
    readonly property var values: editor.values

    PlainTabs {
        id: tabs
        anchors.left: parent.left
        anchors.leftMargin: 10
        anchors.right: box.left
        centred: false
        height: 32
        titles: [Trans.tr("theme_edit_basic"), Trans.tr("theme_edit_light"), Trans.tr("theme_edit_dark")]

        Component.onCompleted: currentIndex = view.editor.tab
        onTap: index => view.editor.tab = index
    }
    ExclusiveBox {
        id: box
        anchors.right: parent.right
        anchors.rightMargin: 8
        logic: view.logic
    }
    Repeater {
        model: 3

        Loader {
            required property int index

            active: visible || item !== null
            anchors.bottom: parent.bottom
            anchors.top: tabs.bottom
            sourceComponent: index === 0 ? layout : looks
            visible: index === tabs.currentIndex
            width: parent.width

            onLoaded: item.dark = index === 2
        }
    }
    Component {
        id: layout
        ScrollArea {
            property bool dark: false

            SwitchCell {
                color: "transparent"
                height: 32
                horizontalPadding: 16
                title: Trans.tr("theme_common_pin")
                value: view.editor.pinned
                width: parent.width / Math.max(1, Math.floor(Window.width / 360))

                onChanged: value => view.editor.pinned = value
            }
            Repeater {
                model: ["global", "status", "title", "subTitle", "content", "talk"]

                Part {
                }
            }
            End {
            }
        }
    }
    Component {
        id: looks
        ScrollArea {
            id: area

            property bool dark: false

            Repeater {
                model: ["global", "title", "subTitle", "content", "talk", "firstContent"]

                Part {
                    dark: area.dark
                    look: true
                }
            }
            End {
            }
        }
    }

    component End: Item {
        height: 40
        width: 1
    }
    component Group: Column {
        id: group

        required property bool look
        required property string name
        required property string section

        SectionHeader {
            title: Trans.tr("theme_edit_" + group.name)
            topPadding: 16
            width: parent.width
        }
        Grid {
            columns: Math.max(1, Math.floor(Window.width / 360))
            width: parent.width

            Repeater {
                model: view.editor.rows(group.section, group.look)

                ThemeAttribute {
                    required property var modelData

                    attribute: modelData
                    editor: view.editor
                    section: group.section
                    value: view.values[group.section][modelData.key]
                    // Either the width or the number of the columns says how many there are.
                    visible: modelData.key === "autoColumnWidth" ? view.values.global.autoColumn === true : modelData.key !== "columns" || view.values.global.autoColumn !== true
                    width: parent.width / parent.columns
                }
            }
        }
    }
    // One section after another: all rows at once take longer than a frame.
    component Part: Loader {
        id: part

        property bool dark: false
        property bool look: false
        required property string modelData

        asynchronous: true
        visible: modelData !== "subTitle" || Prefs.splitChTitle
        width: parent?.width ?? 0

        sourceComponent: Component {
            Group {
                look: part.look
                name: part.modelData
                section: part.dark ? "dark" + name[0].toUpperCase() + name.slice(1) : name
            }
        }
    }
}
