// Makes its child when it is first seen, and keeps it when it goes out of sight: for the views behind tabs.
import QtQuick

Loader {
    id: loader

    default property alias child: loader.sourceComponent
    property bool keepAlive: true
}
