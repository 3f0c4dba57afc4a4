// A list of sections whose cells stand in as many columns as the window has room for.
//   CollectionView { tabs: true; itemHeight: 64; CollectionSection { … } CollectionSection { … } }
import QtQuick
import Reader.Ui

Item {
    id: view

    // What scrolls.
    property alias area: list
    property int currentIndex: 0
    // Of cells whose section says nothing else.
    property real itemHeight: 50
    // How many cells stand side by side on 360 pixels.
    property int phoneColumns: 1
    default property list<CollectionSection> sections
    readonly property bool several: sections.length > 1
    // A row of tabs above the list, one for each section.
    property bool tabs: false

    // The section at the top of the list, at its end the last.
    function follow() {
        if (!tabs || !several || motion.running)
            return;
        let current = currentIndex;
        const atEnd = list.contentY >= list.contentHeight - list.height;
        for (let i = 0; i < blocks.count; ++i) {
            const block = blocks.itemAt(i);
            if (block.visible && (atEnd || block.y - list.contentY <= 10))
                current = i;
        }
        if (current === currentIndex)
            return;
        currentIndex = current;
        tabRow.scrollTo(current);
    }
    // Scrolls until the section's title stands at the top.
    function scrollTo(index) {
        const block = blocks.itemAt(index);
        if (block)
            motion.scrollTo(Math.max(0, Math.min(block.y, list.contentHeight - list.height)));
    }

    AutoScrollRow {
        id: tabRow
        height: 36
        spacing: 16
        visible: view.tabs && view.several
        width: parent.width - 32
        x: 16

        Repeater {
            model: tabRow.visible ? view.sections : []

            AppButton {
                readonly property bool current: index === view.currentIndex
                required property int index
                required property CollectionSection modelData

                Accessible.selected: current
                fill: current ? Theme.primaryContainer : Qt.alpha(Theme.primaryContainer, 0.5)
                font.pixelSize: 12
                foreground: Theme.onPrimaryContainer
                implicitWidth: Math.max(36, implicitContentWidth + leftPadding + rightPadding)
                role: Accessible.PageTab
                text: modelData.title
                visible: modelData.visible

                onClicked: view.scrollTo(index)
            }
        }
    }
    Flickable {
        id: list
        anchors.bottom: parent.bottom
        anchors.top: tabRow.visible ? tabRow.bottom : parent.top
        anchors.topMargin: tabRow.visible ? 8 : 0
        boundsBehavior: Flickable.StopAtBounds
        clip: true
        contentHeight: column.height + 200
        contentWidth: width
        width: parent.width

        onContentYChanged: view.follow()

        FollowFocus {
            area: list
        }
        ScrollMotion {
            id: motion
            area: list
            property: "contentY"

            onStopped: view.follow()
        }
        Column {
            id: column
            // Titles bring their own.
            topPadding: view.several ? 0 : 16
            width: parent.width - 32
            x: 16

            Repeater {
                id: blocks
                model: view.sections

                CollectionBlock {
                    required property CollectionSection modelData

                    itemHeight: section.itemHeight > 0 ? section.itemHeight : view.itemHeight
                    phoneColumns: view.phoneColumns
                    section: modelData
                    titled: view.several
                    viewport: list
                    visible: section.visible
                    width: column.width
                }
            }
        }
    }
}
