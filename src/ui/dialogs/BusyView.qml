// Shows that something runs that the user has to wait for.
import QtQuick
import Reader.Ui

Loader {
    focus: BusyOverlay.shown
    // The panel is named by its file: the window comes up without it.
    source: BusyOverlay.shown ? "BusyPanel.qml" : ""
}
