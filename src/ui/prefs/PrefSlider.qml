// A preference that is a number on a line, within its own limits: PrefSlider { pref: "chapterMaxLen"; label: "…"; step: 5000 }
import QtQuick
import Reader.Ui

ListCell {
    id: cell

    property string label
    required property string pref
    // The ends of the line say what they stand for.
    property bool showLimits: false
    property alias slider: slider
    property alias step: slider.stepSize

    Accessible.ignored: true
    title: Trans.tr(label)

    subtitleView: [
        AppText {
            anchors.verticalCenter: parent.verticalCenter
            color: Theme.onSurfaceVariant
            font.pixelSize: 11
            rightPadding: 8
            text: slider.from
            visible: cell.showLimits
        },
        AppSlider {
            id: slider
            Accessible.name: cell.title
            from: Prefs.low(cell.pref)
            height: 24
            snapMode: stepSize > 0 ? AppSlider.SnapAlways : AppSlider.NoSnap
            to: Prefs.high(cell.pref)
            value: Prefs[cell.pref]
            width: (parent?.width ?? 0) - (cell.showLimits ? 2 * limit.width : 0)

            onMoved: Prefs[cell.pref] = value
        },
        AppText {
            id: limit
            anchors.verticalCenter: parent.verticalCenter
            color: Theme.onSurfaceVariant
            font.pixelSize: 11
            leftPadding: 8
            text: slider.to
            visible: cell.showLimits
        }
    ]
}
