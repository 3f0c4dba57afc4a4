// A chapter that is one long page. Going on scrolls it by what was in view, and turns to the next chapter at its end.
// The view counts places as it likes: `placeAt(y)` and `heightOf(place)`. What is in view stays there when pictures arrive
// above it, when the window changes, and when the book is opened again.
import QtQuick
import Reader.Reading
import Reader.Ui

Item {
    id: scroller

    // The reader comes back to it.
    required property bool atEnd
    property string chapter: ""
    // What was at the edge that the view moves away from, and is to arrive at the other one.
    property int edge: 0
    // When the page last went on.
    property real goneAt: 0
    // The page is being read.
    required property bool inView
    // The page was on its way when heights changed, and goes on once they are known.
    property bool isHeld: false
    required property Reader3rdLogic logic
    required property var page
    // Where the view begins; -1 while it is at its end.
    property int place: 0
    required property Flickable view

    // So near to its end the view would take the wheel, and neither move nor let the chapter turn. One that hardly scrolls may
    // stay at its beginning: else a swipe would never lead back.
    function atLast(y) {
        const end = inside(view.contentHeight);
        return y > 0 && end - y < 2 ? end : y;
    }
    function enter() {
        chapter = page.chUrl;
        place = atEnd ? -1 : logic.place.in(page.chUrl);
    }
    // On its way it notes places, which heights that are changing don't tell.
    function hold() {
        isHeld = isHeld || way.running;
        way.stop();
    }
    function inside(y) {
        return Math.max(0, Math.min(y, view.contentHeight - view.height));
    }
    function note() {
        if (inView)
            logic.place.note(page.chUrl, place < 0 ? view.placeAt(view.contentY) : place);
    }
    function run(backwards) {
        way.backwards = backwards;
        way.from = view.contentY;
        const y = view.heightOf(edge);
        // What was held at its goal has arrived.
        const next = y > view.contentY ? y : view.contentY + (isHeld ? 0 : view.height);
        way.to = inside(backwards ? view.wholeFrom(y - view.height) : next);
        way.restart();
    }
    function scroll(backwards) {
        // Whoever goes on while pictures are coming would pass them unseen. After three seconds that may be what is wanted.
        if (backwards === way.backwards && Date.now() - goneAt < 3000 && view.isComing())
            return;
        goneAt = Date.now();
        if (backwards ? view.contentY <= 0 : view.contentY >= inside(view.contentHeight)) {
            logic.action.turnChapter(backwards);
            return;
        }
        edge = view.placeAt(backwards ? view.contentY : view.contentY + view.height);
        run(backwards);
    }
    function settle() {
        hold();
        view.contentY = atLast(inside(place < 0 ? view.contentHeight : view.heightOf(place)));
        if (place < 0)
            note();
        if (isHeld)
            run(way.backwards);
        isHeld = false;
    }
    function settleSoon() {
        hold();
        Qt.callLater(settle);
    }

    Component.onCompleted: enter()
    onAtEndChanged: {
        if (inView)
            return;
        enter();
        settleSoon();
    }
    onInViewChanged: {
        goneAt = Date.now();
        note();
    }
    onPageChanged: {
        // A page beside the one in view that is laid out anew stays where it was left.
        if (inView || page.chUrl !== chapter)
            enter();
        settleSoon();
    }

    NumberAnimation {
        id: way

        property bool backwards: false

        duration: 300
        easing.type: Easing.OutQuad
        property: "contentY"
        target: scroller.view
    }
    Connections {
        function onScrollRequested(backwards) {
            if (scroller.inView)
                scroller.scroll(backwards);
        }

        target: scroller.logic.action
    }
    Connections {
        function onPlaceWanted(chapter, place) {
            if (chapter !== scroller.page.chUrl)
                return;
            way.stop();
            scroller.isHeld = false;
            scroller.place = place;
            scroller.note();
            scroller.settleSoon();
        }

        target: scroller.logic.flip
    }
    Connections {
        function onContentHeightChanged() {
            scroller.settleSoon();
        }
        function onContentYChanged() {
            // Else the view was only laid out anew.
            if (!scroller.view.moving && !way.running)
                return;
            scroller.place = scroller.view.placeAt(scroller.view.contentY);
            scroller.note();
        }
        function onMovementEnded() {
            scroller.view.contentY = scroller.atLast(scroller.view.contentY);
        }
        function onWidthChanged() {
            scroller.settleSoon();
        }

        target: scroller.view
    }
}
