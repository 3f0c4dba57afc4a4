// Rows of any height below each other; the arrow keys lead from one to the next.
import QtQuick
import Reader.Ui

ListView {
    id: list
    Accessible.role: Accessible.List
    boundsBehavior: Flickable.StopAtBounds
    clip: true
    currentIndex: -1

    onCurrentItemChanged: {
        if (activeFocus)
            follower.leadTo(currentItem);
    }

    FollowFocus {
        id: follower
        area: list
    }
}
