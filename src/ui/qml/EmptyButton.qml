// A button below an empty list. Presets bring their text and what they do: "image", "search", "source", "rule", "toc",
// "rss", "book", "resource", "tts".
import QtQuick
import Reader.Ui

AppButton {
    property string preset
    property bool tonal: false
}
