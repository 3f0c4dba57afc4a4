// Rows of any height below each other; the arrow keys lead from one to the next.
import QtQuick
import Reader.Ui

ListView {
    id: list
    boundsBehavior: Flickable.StopAtBounds
    clip: true
    currentIndex: -1

    onCurrentItemChanged: {
        if (!currentItem || !activeFocus)
            return;
        currentItem.forceActiveFocus(Qt.TabFocusReason);
        // The view may have given it the focus already, without showing it.
        const focused = Window.activeFocusItem;
        if (focused?.focusReason !== undefined)
            focused.focusReason = Qt.TabFocusReason;
    }

    FollowFocus {
        area: list
    }
}
