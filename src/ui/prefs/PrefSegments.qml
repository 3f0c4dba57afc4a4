// A preference with few values, which stand side by side. Their texts are given by their keys:
//   PrefSegments { pref: "slidePage"; label: "…"; values: [true, false]; texts: ["…", "…"] }
import QtQuick
import Reader.Ui

ListCell {
    id: cell

    property string label
    required property string pref
    property var texts: []
    // All of an enumeration.
    property var values: Prefs.names(pref)

    title: Trans.tr(label)
    titleLines: 2

    trailing: Segments {
        texts: cell.texts.map(key => Trans.tr(key))
        value: Prefs[cell.pref]
        values: cell.values

        onChosen: value => Prefs[cell.pref] = value
    }
}
