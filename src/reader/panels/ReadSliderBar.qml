// The slider of the reader's menu, between the ways to the chapters before and after.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui
import Reader.Reading

Item {
    id: bar

    required property Reader3rdLogic logic

    implicitHeight: 48

    PanelGround {
        anchors.fill: parent
        shadowAbove: true
    }
    AppButton {
        id: prevButton
        anchors.verticalCenter: parent.verticalCenter
        enabled: bar.logic.slider.hasPrevChapter
        font.pixelSize: 12
        text: Trans.tr("read_prevChapter")
        x: 4

        onClicked: bar.logic.action.toPrevChapter()
    }
    T.Slider {
        id: slider
        Accessible.name: bar.logic.slider.spokenValue(value)
        anchors.left: prevButton.right
        anchors.right: nextButton.left
        focusPolicy: Qt.TabFocus
        from: 1
        height: parent.height
        // One more stop than there are pages: they lie between the numbers, and each belongs to the one below.
        stepSize: (to - from) / to
        to: bar.logic.slider.count
        visible: width > 4 * Theme.thumbRadius

        background: FullRoundedRectSliderTrackShape {
            activeColor: Qt.alpha(Theme.primary, 0.5)
            control: slider
            inactiveColor: Theme.inversePrimary
            trackHeight: Theme.trackHeight
        }
        handle: Rectangle {
            border.color: Theme.inversePrimary
            border.width: slider.visualFocus ? 3 : 0
            color: Theme.primary
            height: width
            radius: Theme.thumbRadius
            width: 2 * Theme.thumbRadius
            x: slider.leftPadding + slider.visualPosition * (slider.availableWidth - width)
            y: (slider.height - height) / 2

            SliderBubble {
                control: slider
                text: bar.logic.slider.label(slider.value)
            }
        }

        Keys.onLeftPressed: bar.logic.slider.drop(bar.logic.slider.value - 1)
        Keys.onRightPressed: bar.logic.slider.drop(bar.logic.slider.value + 1)
        onMoved: bar.logic.slider.drag(value)
        onPressedChanged: {
            if (!pressed && bar.logic.slider.dragged)
                bar.logic.slider.drop(value);
        }

        Binding {
            property: "value"
            target: slider
            // On a stop: else a press would move it to the one beside.
            value: slider.from + (slider.to > 1 ? Math.ceil((bar.logic.slider.value - 1) * slider.to / (slider.to - 1)) * slider.stepSize : 0)
            when: !slider.pressed
        }
    }
    AppButton {
        id: nextButton
        anchors.right: parent.right
        anchors.rightMargin: 4
        anchors.verticalCenter: parent.verticalCenter
        enabled: bar.logic.slider.hasNextChapter
        font.pixelSize: 12
        text: Trans.tr("read_nextChapter")

        onClicked: bar.logic.action.toNextChapter()
    }
}
