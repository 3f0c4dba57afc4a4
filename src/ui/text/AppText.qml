// Text in the colour and font of its theme. Markup in it stays as it is, marks are fitted to their neighbours.
import QtQuick
import Reader.Ui

Text {
    id: label
    Accessible.ignored: text === ""
    Accessible.name: text
    color: Theme.onSurface
    font.family: Theme.fontFamily
    font.pixelSize: 14
    textFormat: Text.PlainText

    onTextChanged: text => {
        if (Marks.areIn(text))
            Marks.fit(label);
    }
}
