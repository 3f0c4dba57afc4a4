// Shows a web page, or says why there is none: InAppWebView { page: logic.page }
import QtQuick
import Reader.Ui

FocusScope {
    id: frame

    required property InAppWebViewLogic page

    function show() {
        if (page.profile)
            view.setSource("EngineView.qml", {
                    "page": page
                });
    }

    Component.onCompleted: show()

    Connections {
        function onEngineChanged() {
            frame.show();
        }

        target: frame.page
    }
    Binding {
        property: "inSight"
        target: frame.page.questions
        value: frame.Route.top ?? true
    }
    Binding {
        property: "stands"
        target: frame.page
        value: (frame.Route.shown ?? 1) === 1
    }
    Loader {
        id: view
        anchors.fill: parent
        focus: true
        visible: !frame.page.gone

        // The engine hands back an Escape that the page has no use for. Others go their way.
        Keys.onEscapePressed: event => {
            event.accepted = frame.page.input.takeEscape();
            if (event.accepted)
                item.endEscape();
        }
    }
    ProgressRing {
        anchors.centerIn: parent
        running: visible
        visible: !frame.page.missing && (!frame.page.profile || (frame.page.progress > 0 && view.item?.begun === false))
    }
    EmptyWidget {
        anchors.fill: parent
        icon: "public_off"
        title: Trans.tr("web_missing")
        visible: frame.page.missing || view.status === Loader.Error

        AppButton {
            kind: "filled"
            text: Trans.tr("web_openOutside")
            width: parent.width

            onClicked: frame.page.openOutside()
        }
    }
    EmptyWidget {
        anchors.fill: parent
        icon: "sentiment_dissatisfied"
        title: Trans.tr("web_gone")
        visible: frame.page.gone

        AppButton {
            kind: "filled"
            text: Trans.tr("web_refresh")
            width: parent.width

            onClicked: frame.page.reload()
        }
    }
}
