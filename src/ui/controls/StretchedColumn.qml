// A column whose items are as wide as it is.
import QtQuick

Column {
    function stretch() {
        for (let i = 0; i < children.length; ++i)
            children[i].width = width;
    }

    spacing: 8

    onChildrenChanged: stretch()
    onWidthChanged: stretch()
}
