// The texts of the ready-made buttons below empty lists. Each keeps the language in which it was first shown.
pragma Singleton
import QtQuick
import Reader.Ui

QtObject {
    readonly property var keys: ({
            "image": "common_importImage",
            "search": "empty_button_search",
            "source": "empty_button_resource",
            "rule": "empty_button_resource",
            "toc": "empty_button_resource",
            "rss": "empty_button_resource",
            "book": "empty_button_book",
            "resource": "empty_button_resource",
            "tts": "empty_button_resource"
        })
    readonly property var labels: ({})

    function label(preset) {
        if (!labels[preset])
            labels[preset] = Trans.tr(keys[preset]);
        return labels[preset];
    }
}
