// A row of texts that switch between views, which aren't moved by swiping.
import QtQuick
import Reader.Ui

Item {
    id: tabs

    property int currentIndex: 0
    // The texts.
    property var titles: []

    signal tap(int index)
}
