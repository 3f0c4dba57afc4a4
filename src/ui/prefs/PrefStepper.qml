// A preference that is a number, within its own limits: PrefStepper { pref: "fontSize"; label: "…" }
import QtQuick
import Reader.Ui

NumberStepperCell {
    property string label
    required property string pref
    property string tips

    max: Prefs.high(pref)
    min: Prefs.low(pref)
    subtitle: Trans.tr(tips)
    title: Trans.tr(label)
    value: Prefs[pref]

    onChanged: value => Prefs[pref] = value
}
