// The pages of the open book, and how they turn: five items that stay, each with one of the pages around the one in view.
import QtQuick
import Reader.Ui
import Reader.Reading

FlipArea {
    id: flipper

    readonly property var flip: logic.flip

    function offsetAt(point) {
        const sheet = sheetAt(point);
        return sheet ? sheet.paper.offsetAt(sheet.mapFromItem(flipper, point)) : -1;
    }
    function openMenu(point) {
        const sheet = sheetAt(point);
        if (!sheet || !logic.selection.exists || flip.scrolling)
            return;
        const rect = sheet.mapToItem(flipper, sheet.paper.selectionRect());
        menuAnchor.x = rect.x;
        menuAnchor.y = rect.y;
        menuAnchor.width = rect.width;
        menuAnchor.height = rect.height;
        Navigator.openPopover(menu, menuAnchor);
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

    onHeld: point => logic.selection.begin(sheetAt(point)?.page.chUrl ?? "", offsetAt(point))
    onHeldEnded: openMenu(Qt.point(width / 2, height / 2))
    onHeldMoved: point => logic.selection.extendTo(offsetAt(point))
    onMenuWanted: point => {
        if (!logic.selection.exists)
            logic.selection.begin(sheetAt(point)?.page.chUrl ?? "", offsetAt(point));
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
        flip: flipper.flip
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
