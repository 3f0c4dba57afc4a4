// The licences of what the program consists of besides its own code.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property LicencesLogic logic

    title: Trans.tr("mine_about_openSource")

    AdaptiveGrid {
        id: grid
        anchors.fill: parent
        focus: true
        model: page.logic.licences
        padding: 16

        delegate: ListCell {
            required property int index
            required property string kind
            required property string name

            subtitle: kind
            subtitleLines: 1
            title: name
            titleLines: 2

            onTap: Navigator.openSheet("Screens/LicenceSheet.qml", {
                    "paragraphs": page.logic.paragraphs(index),
                    "title": name
                })
        }
    }
    EmptyWidget {
        anchors.fill: parent
        load: page.logic.reload
        visible: grid.count === 0
    }
}
