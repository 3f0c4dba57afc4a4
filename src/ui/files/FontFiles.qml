// The fonts to choose from: those of the program, and below them the user's own, to add and delete.
//   FontFiles { chosen: Prefs.fontName; onPicked: font => Prefs.fontName = font }
import QtQuick
import Reader.Ui

CollectionView {
    id: list

    // As themes and preferences name it.
    property string chosen
    readonly property OwnFiles files: OwnFiles {
        kind: "font"
    }

    signal picked(string font)

    itemHeight: 36

    CollectionSection {
        model: ["system", "fangSong", "hei", "kai", "puHui"]
        title: Trans.tr("pref_personalise_font_preset")

        delegate: FontCell {
        }
    }
    CollectionSection {
        gradual: true
        // Without any, one row offers to add some.
        model: list.files.names.length > 0 || list.files.reload.pending ? list.files.names : [""]
        title: Trans.tr("pref_personalise_font_customize")

        actions: AppButton {
            font.pixelSize: 12
            implicitHeight: 32
            text: Trans.tr("common_import")

            onClicked: list.files.add()
        }
        delegate: FontCell {
            isOwn: true
        }
    }

    component FontCell: ListCell {
        id: cell

        property bool isOwn: false
        required property string modelData

        chosen: check.visible
        role: modelData === "" ? Accessible.Button : Accessible.RadioButton
        title: modelData === "" ? Trans.tr("pref_personalise_font_import") : FontSamples.nameOf(modelData)

        titleView: FontSample {
            color: cell.foreground
            font: cell.modelData
            text: cell.title
            width: Math.min(implicitWidth, cell.availableWidth - (cell.isOwn ? 64 : 24))
        }
        trailing: [
            Icon {
                id: check
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.primary
                name: "check"
                size: 16
                visible: cell.modelData !== "" && cell.modelData === list.chosen
            },
            IconButton {
                anchors.verticalCenter: parent.verticalCenter
                iconSize: 16
                label: Trans.tr("common_delete")
                padding: 8
                symbol: "delete"
                visible: cell.isOwn && cell.modelData !== ""

                onClicked: list.files.remove(cell.modelData)
            }
        ]

        onTap: {
            if (modelData === "")
                list.files.add();
            else
                list.picked(modelData);
        }
    }
}
