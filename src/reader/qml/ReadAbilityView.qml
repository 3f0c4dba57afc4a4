// Everything that lies over the pages: the menu's bars, one panel at a time, and what dims the page behind it.
//   ReadAbilityView { anchors.fill: parent; logic: page.logic; pages: flipper }
import QtQuick
import Reader.Ui
import Reader.Reading

Item {
    id: host

    required property var logic
    // Gets the keyboard back after each change of panels.
    required property Item pages
}
