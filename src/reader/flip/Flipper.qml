// The pages of the open book, and how they turn: five items that stay, each with one of the pages around the one in view.
import QtQuick
import Reader.Ui
import Reader.Reading

FlipArea {
    id: flipper

    readonly property FlipController flip: logic.flip

    function extendSelection(point) {
        const view = sheetAt(point)?.textView;
        if (view)
            logic.selection.extendTo(view.offsetAt(view.mapFromItem(flipper, point)));
    }
    function isInView(slot) {
        return slot.hasPage && (slot.relative === 0 || flip.scrolls);
    }
    function isSelected(point) {
        const sheet = sheetAt(point);
        const view = sheet?.textView;
        return view ? logic.selection.covers(sheet.page.chUrl, view.characterAt(view.mapFromItem(flipper, point))) : false;
    }

    // Beside what is selected, on whichever page in view that stands.
    function openMenu() {
        if (!logic.selection.exists || flip.scrolling)
            return;
        for (const slot of flip.places) {
            const view = isInView(slot) ? slot.view.sheet.textView : null;
            const rect = view ? view.mapToItem(flipper, view.selectionRect()) : Qt.rect(0, 0, 0, 0);
            const top = Math.max(rect.y, 0);
            const bottom = Math.min(rect.y + rect.height, height);
            if (rect.width <= 0 || top >= bottom)
                continue;
            // Where the words reach from the page's top to its foot, there is room only over them.
            const fits = Math.max(top, height - bottom) >= 0.4 * height;
            menuAnchor.x = rect.x;
            menuAnchor.y = fits ? top : (top + bottom) / 2;
            menuAnchor.width = rect.width;
            menuAnchor.height = fits ? bottom - top : 0;
            Navigator.openPopover(menu, menuAnchor);
            return;
        }
    }
    function selectWord(point) {
        const sheet = sheetAt(point);
        const view = sheet?.textView;
        if (view)
            logic.selection.begin(sheet.page.chUrl, view.characterAt(view.mapFromItem(flipper, point)), sheet.page.view === "html" ? view.shownText() : "");
    }

    // The item of the page under a point.
    function sheetAt(point) {
        for (const slot of flip.places) {
            const inside = slot.view.mapFromItem(flipper, point);
            if (isInView(slot) && slot.view.contains(inside))
                return slot.view.sheet;
        }
        return null;
    }

    Accessible.name: logic.bookName
    Accessible.role: Accessible.LayeredPane
    clip: true

    onHeld: point => selectWord(point)
    onHeldEnded: openMenu()
    onHeldMoved: point => extendSelection(point)
    onMenuWanted: point => {
        if (!isSelected(point))
            selectWord(point);
        openMenu();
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
    Spoken {
        text: flipper.logic.placeText
    }
    Component {
        id: menu
        SelectionMenu {
            selection: flipper.logic.selection
        }
    }
}
