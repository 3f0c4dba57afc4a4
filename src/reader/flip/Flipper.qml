// The pages of the open book, and how they turn: five items that stay, each with one of the pages around the one in view.
import QtQuick
import Reader.Ui
import Reader.Reading

FlipArea {
    id: flipper

    readonly property var flip: logic.flip

    function offsetAt(point) {
        const view = sheetAt(point)?.textView;
        return view ? view.offsetAt(view.mapFromItem(flipper, point)) : -1;
    }
    function openMenu(point) {
        const view = sheetAt(point)?.textView;
        if (!view || !logic.selection.exists || flip.scrolling)
            return;
        const rect = view.mapToItem(flipper, view.selectionRect());
        menuAnchor.x = rect.x;
        menuAnchor.y = rect.y;
        menuAnchor.width = rect.width;
        menuAnchor.height = rect.height;
        Navigator.openPopover(menu, menuAnchor);
    }
    function selectWord(point) {
        const sheet = sheetAt(point);
        if (sheet)
            logic.selection.begin(sheet.page.chUrl, offsetAt(point), sheet.page.view === "html" ? sheet.textView.shownText() : "");
    }

    // The item of the page under a point.
    function sheetAt(point) {
        for (const slot of flip.places) {
            const inside = slot.view.mapFromItem(flipper, point);
            if (slot.hasPage && slot.view.contains(inside) && (slot.relative === 0 || flip.scrolls))
                return slot.view.sheet;
        }
        return null;
    }

    clip: true

    onHeld: point => selectWord(point)
    onHeldEnded: openMenu(Qt.point(width / 2, height / 2))
    onHeldMoved: point => logic.selection.extendTo(offsetAt(point))
    onMenuWanted: point => {
        if (!logic.selection.exists)
            selectWord(point);
        openMenu(point);
    }

    Repeater {
        model: flipper.flip.places

        FlipTile {
            required property var modelData

            area: flipper
            logic: flipper.logic
            slot: modelData
        }
    }
    PageCurl {
        anchors.fill: parent
        backColor: flipper.logic.theme.backColor
        logic: flipper.logic
        z: 3
    }
    Item {
        id: menuAnchor
    }
    Component {
        id: menu
        SelectionMenu {
            selection: flipper.logic.selection
        }
    }
}
