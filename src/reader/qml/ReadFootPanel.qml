// The lower half of the reader's menu: the chapter's title, what can be done with the text, and the slider through it.
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Reader.Ui
import Reader.Reading

Column {
    id: panel

    readonly property var action: logic.action
    required property var logic
    // Low windows have room for the slider only.
    readonly property bool roomy: Window.height >= 300
    readonly property var slider: logic.slider
    readonly property bool withText: textButton.value ?? true

    spacing: 8

    PrefValue {
        id: textButton
        key: "readerTextButton"
    }
    PrefValue {
        id: leftHandMode
        key: "leftHandMode"
    }
    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        height: title.height
        visible: title.text !== "" && panel.roomy
        width: title.width

        SoftShadow {
            radius: title.radius
        }
        TagWidget {
            id: title
            color: Theme.secondaryContainer
            fontSize: 12
            implicitHeight: 26
            maxWidth: 0.8 * panel.width - 2 * padding
            padding: 12
            radius: 13
            text: panel.slider.title
        }
    }
    RowLayout {
        layoutDirection: leftHandMode.value ? Qt.RightToLeft : Qt.LeftToRight
        spacing: 8
        visible: panel.roomy
        width: parent.width - 24
        x: 12

        FloatButton {
            text: Trans.tr("read_login")
            visible: panel.action.hasLogin
            withText: false

            onClicked: panel.action.toLoginSource()
        }
        Item {
            Layout.fillWidth: true
        }
        FloatButton {
            symbol: "sync"
            text: Trans.tr("web_refresh")
            withText: panel.withText

            onClicked: panel.action.refreshCurrentPage()
        }
        FloatButton {
            symbol: "swap_horiz"
            text: Trans.tr("book_changeSource")
            visible: panel.action.canChangeSource
            withText: panel.withText

            onClicked: panel.action.changeSource()
        }
        FloatButton {
            progress: panel.action.caching ? panel.action.cacheProgress : -1
            symbol: panel.action.caching ? "pause" : "cloud_download"
            text: Trans.tr("book_cache")
            visible: panel.action.canCache
            withText: panel.withText

            onClicked: panel.action.cache()
        }
    }
    Item {
        height: 48
        width: parent.width

        PanelGround {
            anchors.fill: parent
            shadowAbove: true
        }
        AppButton {
            id: prevButton
            anchors.verticalCenter: parent.verticalCenter
            enabled: panel.slider.hasPrevChapter
            font.pixelSize: 12
            text: Trans.tr("read_prevChapter")
            x: 4

            onClicked: panel.action.toPrevChapter()
        }
        T.Slider {
            id: slider
            Accessible.name: panel.slider.spokenValue(value)
            anchors.left: prevButton.right
            anchors.right: nextButton.left
            focusPolicy: Qt.TabFocus
            from: 1
            height: parent.height
            // One more stop than there are pages: they lie between the numbers, and each belongs to the one below.
            stepSize: (to - from) / to
            to: panel.slider.count
            visible: width > 4 * Theme.thumbRadius

            background: FullRoundedRectSliderTrackShape {
                activeColor: Qt.alpha(Theme.primary, 0.5)
                control: slider
                inactiveColor: Theme.inversePrimary
                trackHeight: Theme.trackHeight
            }
            handle: Rectangle {
                color: Theme.primary
                height: width
                radius: Theme.thumbRadius
                width: 2 * Theme.thumbRadius
                x: slider.leftPadding + slider.visualPosition * (slider.availableWidth - width)
                y: (slider.height - height) / 2

                SliderBubble {
                    control: slider
                    text: panel.slider.label(slider.value)
                }
            }

            Keys.onLeftPressed: panel.slider.drop(panel.slider.value - 1)
            Keys.onRightPressed: panel.slider.drop(panel.slider.value + 1)
            onMoved: panel.slider.drag(value)
            onPressedChanged: {
                if (!pressed && panel.slider.dragged)
                    panel.slider.drop(value);
            }

            Binding {
                property: "value"
                target: slider
                // On a stop: else a press would move it to the one beside.
                value: slider.from + (slider.to > 1 ? Math.ceil((panel.slider.value - 1) * slider.to / (slider.to - 1)) * slider.stepSize : 0)
                when: !slider.pressed
            }
        }
        AppButton {
            id: nextButton
            anchors.right: parent.right
            anchors.rightMargin: 4
            anchors.verticalCenter: parent.verticalCenter
            enabled: panel.slider.hasNextChapter
            font.pixelSize: 12
            text: Trans.tr("read_nextChapter")

            onClicked: panel.action.toNextChapter()
        }
    }
}
