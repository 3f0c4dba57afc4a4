// How bright the screen is, and how blue.
import QtQuick
import Reader.Reading
import Reader.Ui

Item {
    required property Reader3rdLogic logic

    implicitHeight: rows.height + 24

    PanelGround {
        anchors.fill: parent
        shadowAbove: true
    }
    Column {
        id: rows
        anchors.horizontalCenter: parent.horizontalCenter
        spacing: 8
        width: Math.min(parent.width - 32, 640)
        y: 16

        AppSlider {
            Accessible.name: Trans.tr("pref_system_brightness")
            enabled: !Prefs.useSystemBrightness
            from: 0.1
            to: 1
            value: Prefs.brightness
            width: parent.width

            onMoved: Prefs.brightness = value
        }
        Item {
            height: 32
            width: parent.width

            LabelledSwitch {
                chosen: Prefs.useSystemBrightness
                text: Trans.tr("pref_system_systemBrightness")

                onClicked: Prefs.useSystemBrightness = !chosen
            }
            LabelledSwitch {
                anchors.right: parent.right
                chosen: Prefs.eyeProtectionMode
                text: Trans.tr("pref_system_eyeProtection")

                onClicked: Prefs.eyeProtectionMode = !chosen
            }
        }
    }

    component LabelledSwitch: Row {
        property alias chosen: toggle.chosen
        property alias text: label.text

        signal clicked

        spacing: 8

        AppText {
            id: label
            anchors.verticalCenter: parent.verticalCenter
            color: Theme.primary
            font.pixelSize: 12
        }
        AppSwitch {
            id: toggle
            Accessible.name: label.text
            anchors.verticalCenter: parent.verticalCenter
            size: 18

            onClicked: parent.clicked()
        }
    }
}
