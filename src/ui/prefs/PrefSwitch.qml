// A preference that is on or off: PrefSwitch { pref: "drawer"; label: "pref_system_navigation_drawer" }
import QtQuick
import Reader.Ui

SwitchCell {
    // The texts of all these rows are given by their keys.
    property string label
    required property string pref
    property string tips

    subtitle: Trans.tr(tips)
    title: Trans.tr(label)
    value: Prefs[pref]

    onChanged: value => Prefs[pref] = value
}
