// Keeps what has the focus in sight while the user goes through a Flickable by keyboard.
import QtQuick

Connections {
    id: follower

    required property Flickable area

    function onActiveFocusItemChanged() {
        const item = target?.activeFocusItem;
        let around = item;
        while (around && around !== area.contentItem)
            around = around.parent;
        if (!around || area.moving)
            return;
        const top = item.mapToItem(around, 0, 0).y - 8;
        const bottom = top + item.height + 16;
        if (top < area.contentY)
            area.contentY = Math.max(area.originY - area.topMargin, top);
        else if (bottom > area.contentY + area.height)
            area.contentY = Math.min(bottom, area.originY + area.contentHeight + area.bottomMargin) - area.height;
    }

    target: area.Window.window
}
