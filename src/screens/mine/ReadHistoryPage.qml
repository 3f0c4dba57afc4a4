// The books that were read last.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    readonly property bool editing: logic.editor.active
    required property ReadHistoryLogic logic

    focus: true
    title: Trans.tr("shelf_readHistory")

    actions: IconButton {
        label: Trans.tr(page.editing ? "common_exitManage" : "common_manage")
        symbol: page.editing ? "edit_off" : "edit"

        onClicked: page.logic.editor.active = !page.editing
    }

    Keys.onPressed: event => {
        if (event.key === Qt.Key_Escape && editing)
            logic.editor.active = false;
        else if (event.key === Qt.Key_A && event.modifiers === Qt.ControlModifier && editing && !event.isAutoRepeat)
            logic.editor.toggleAll();
        else
            return;
        event.accepted = true;
    }

    Binding {
        property: "inSight"
        target: page.logic.reload
        value: page.visible
    }
    AdaptiveGrid {
        id: grid
        anchors.bottom: panel.top
        anchors.top: parent.top
        focus: true
        gradual: true
        itemHeight: 92
        model: page.logic.books
        padding: 16
        reuseItems: true
        width: parent.width

        delegate: BookWidget {
            id: tile

            required property int index
            required property bool onShelf
            required property bool selected

            function press(book) {
                if (page.editing)
                    page.logic.books.toggle(index);
                else
                    page.logic.read(book);
            }

            coverTap: press
            isEdit: page.editing
            isSelected: selected
            longPress: () => page.logic.editor.active = !page.editing
            tap: press

            trailing: IconButton {
                fill: Qt.alpha(Theme.secondaryContainer, 0.5)
                iconSize: 18
                label: Trans.tr(tile.onShelf ? "home_shelf" : "shelf_shiftIn")
                padding: 8
                radius: 17
                symbol: tile.onShelf ? "check" : "add"
                visible: !page.editing

                onClicked: page.logic.shift(tile.book)
            }
        }
    }
    EmptyWidget {
        anchors.fill: grid
        icon: "history"
        load: page.logic.reload
        visible: grid.count === 0
    }
    BottomNavigationPanel {
        id: panel
        anchors.bottom: parent.bottom
        hasClose: true
        shown: page.editing

        onClose: page.logic.editor.active = false

        ActionButtons {
            actions: page.logic.editor.actions
        }
    }
}
