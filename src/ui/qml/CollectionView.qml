// A list of sections whose cells stand in as many columns as the window has room for.
//   CollectionView { tabs: true; itemHeight: 64; CollectionSection { … } CollectionSection { … } }
import QtQuick
import Reader.Ui

Item {
    id: view

    readonly property int currentIndex: 0
    // Of cells whose section says nothing else.
    property real itemHeight: 50
    // How many cells stand side by side on 360 pixels.
    property int phoneColumns: 1
    default property list<CollectionSection> sections
    // A row of tabs above the list, one for each section.
    property bool tabs: false

    // Scrolls until the section's title stands at the top.
    function scrollTo(index) {
    }
}
