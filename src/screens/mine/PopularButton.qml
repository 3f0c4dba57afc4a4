// An entry of the user's own tab: symbol, text, and how many records its page has. It stands in a grid with `itemWidth` and
// `counts`, and isn't shown while its page doesn't exist.
import QtQuick
import Reader.Ui

PressArea {
    id: button

    readonly property var count: parent?.counts[route]
    property string label
    property string route
    property string symbol

    Accessible.description: count ?? ""
    Accessible.name: text
    height: 64
    text: Trans.tr(label)
    visible: route === "" || Navigator.exists(route)
    width: parent?.itemWidth ?? 0

    background: Rectangle {
        color: "transparent"
        radius: 8

        StateLayer {
            control: button
        }
    }
    contentItem: Item {
        Icon {
            id: icon
            anchors.horizontalCenter: parent.horizontalCenter
            color: Theme.primary
            name: button.symbol
            size: 22
            y: 8
        }
        AppText {
            id: name
            anchors.horizontalCenter: parent.horizontalCenter
            anchors.top: icon.bottom
            anchors.topMargin: 2
            elide: Text.ElideRight
            font.pixelSize: 12
            fontSizeMode: Text.HorizontalFit
            horizontalAlignment: Text.AlignHCenter
            minimumPixelSize: 11
            text: button.text
            width: parent.width - 4
        }
        AppText {
            anchors.horizontalCenter: parent.horizontalCenter
            anchors.top: name.bottom
            color: Theme.tertiary
            font.pixelSize: 11
            text: button.count ?? ""
        }
    }

    onClicked: {
        if (route !== "")
            Navigator.open(route);
    }
}
