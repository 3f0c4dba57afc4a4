// A preference with several values, offered in a popover. Their texts are found under `texts` and the value:
//   PrefChoice { pref: "flip"; label: "pref_read_flip_label"; texts: "pref_read_flip_" }
import QtQuick
import Reader.Ui

PopoverMenuCell {
    property string label
    required property string pref
    property string texts
    property string tips

    itemBuilder: value => Trans.tr(texts + value)
    // All of an enumeration.
    items: Prefs.names(pref)
    subtitle: Trans.tr(tips)
    title: Trans.tr(label)
    value: Prefs[pref]

    onSelected: value => Prefs[pref] = value
}
