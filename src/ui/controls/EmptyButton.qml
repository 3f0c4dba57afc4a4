// A button below an empty list: EmptyButton { text: …; onClicked: … }, or a ready-made one, which knows what to do:
// EmptyButton { preset: "search" }.
import QtQuick
import Reader.Ui

AppButton {

    // The kind of file that the preset imports; none for any kind.
    readonly property var kinds: ({
            "toc": "txtTocRule",
            "rss": "rssSource",
            "resource": ""
        })
    property string preset
    readonly property var texts: ({
            "image": "common_importImage",
            "search": "empty_button_search",
            "book": "empty_button_book"
        })
    property bool tonal: preset === "book"

    kind: tonal ? "pale" : "filled"
    text: preset === "" ? "" : Trans.tr(texts[preset] ?? "empty_button_resource")
    width: Math.min(200, parent?.width ?? 200)

    onClicked: {
        if (preset === "search")
            Navigator.open("/search");
        else if (preset !== "")
            Imports.open(kinds[preset] ?? preset);
    }
}
