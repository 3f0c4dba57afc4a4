// One of the five places for pages. It never ends and is never made anew: a turn only moves and clips it.
import QtQuick
import Reader.Reading

Item {
    id: tile

    // The item in which the pages turn.
    required property Item area
    // The pages next to the one in view are painted before they are seen, those beyond aren't yet.
    readonly property bool isNear: slot.hasPage && Math.abs(slot.relative) < 2
    required property Reader3rdLogic logic
    readonly property alias sheet: page
    required property var slot

    // Text that rests between two points of the screen is blurred.
    function sharp(y) {
        return Math.round((area.y + y) * Screen.devicePixelRatio) / Screen.devicePixelRatio - area.y;
    }

    clip: width < area.width || height < area.height
    enabled: slot.relative === 0 || logic.flip.scrolls
    height: area.height * (1 - slot.eraseTop - slot.eraseBottom)
    opacity: slot.opacity
    visible: isNear
    width: area.width * (1 - slot.eraseLeft - slot.eraseRight)
    x: area.width * (slot.dx + slot.eraseLeft)
    y: logic.flip.scrolls && !logic.flip.scrolling ? sharp(area.height * slot.dy) : area.height * (slot.dy + slot.eraseTop)
    // Sheets that were turned lie below all others, out of sight.
    z: logic.flip.curls && slot.order > 0 ? -3 : slot.order

    Component.onCompleted: slot.view = tile

    ReaderPage {
        id: page
        atEnd: tile.slot.atEnd
        height: tile.area.height
        inView: tile.slot.relative === 0
        isNear: tile.isNear
        logic: tile.logic
        page: tile.slot.page
        width: tile.area.width
        x: -width * tile.slot.eraseLeft
        y: -height * tile.slot.eraseTop
    }
}
