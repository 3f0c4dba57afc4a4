// Makes its child when it is first seen, and keeps it when it goes out of sight: for the views behind tabs.
//   StackLayout { KeepAliveWrapper { TocWidget { … } } KeepAliveWrapper { BookmarkList { … } } }
import QtQuick

Loader {
    id: loader

    default property alias child: loader.sourceComponent
    property bool keepAlive: true
    property bool seen: false

    active: visible || seen && keepAlive

    Component.onCompleted: seen = visible
    onVisibleChanged: seen = seen || visible
}
