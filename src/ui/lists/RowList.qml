// Rows of any height below each other; the arrow keys lead from one to the next.
import QtQuick
import Reader.Ui

ListView {
    id: list
    Accessible.role: Accessible.List
    boundsBehavior: Flickable.StopAtBounds
    clip: true
    currentIndex: -1

    // They begin at the row that has the focus, however it came there. One that was scrolled out of view has no place.
    Keys.onPressed: event => {
        let row = event.key === Qt.Key_Up || event.key === Qt.Key_Down ? Window.activeFocusItem : null;
        while (row && row.parent !== contentItem)
            row = row.parent;
        const index = row ? indexAt(row.x + 1, row.y + 1) : -1;
        if (index >= 0)
            currentIndex = index;
    }
    onCurrentItemChanged: {
        if (activeFocus)
            follower.leadTo(currentItem);
    }

    FollowFocus {
        id: follower
        area: list
    }
}
