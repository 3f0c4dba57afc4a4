// The languages of the program.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property LanguageLogic logic

    title: Trans.tr("mine_main_language")

    CollectionView {
        anchors.fill: parent
        focus: true

        CollectionSection {
            model: page.logic.languages
            title: Trans.tr("pref_system_personalise_basis")

            delegate: CheckmarkCell {
                required property int index
                required property var modelData

                chosen: index === page.logic.current
                subtitle: modelData.englishName
                title: modelData.nativeName

                onTap: page.logic.current = index
            }
        }
    }
}
