// A button below an empty list: EmptyButton { text: …; onClicked: … }, or one of those in EmptyPresets.qml, which know
// what to do: EmptyButton { preset: "search" }.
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
    property bool tonal: preset === "book"

    kind: tonal ? "pale" : "filled"
    text: preset === "" ? "" : EmptyPresets.label(preset)
    width: Math.min(200, parent?.width ?? 200)

    onClicked: {
        if (preset === "search")
            Navigator.open("/search");
        else if (preset !== "")
            Imports.open(kinds[preset] ?? preset);
    }
}
