// Where one of the reader's panels comes in and goes. Its row says how: read3rd_panel.cpp.
import QtQuick
import Reader.Reading
import Reader.Ui

SlidePanel {
    required property Reader3rdLogic logic
    required property var modelData

    atOnce: true
    direction: modelData.way === "menu" ? "bottom" : modelData.way
    keepChild: modelData.isKept
    show: logic.panel.shown === modelData.panel
    source: Qt.resolvedUrl(modelData.view + ".qml")
    values: ({
            "logic": logic
        })
}
