// Shows that something runs that the user has to wait for.
import QtQuick
import Reader.Ui

Loader {
    focus: BusyOverlay.shown
    // By its file: the window comes up without it.
    source: BusyOverlay.shown ? "BusyPanel.qml" : ""
}
