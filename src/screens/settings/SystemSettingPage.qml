// How the program looks and behaves as a whole.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    required property SystemSettingLogic logic

    title: Trans.tr("mine_main_system")

    // So many rows take longer than a frame.
    Loader {
        anchors.fill: parent
        asynchronous: true
        focus: true

        sourceComponent: CollectionView {
            focus: true
            tabs: true

            CollectionSection {
                title: Trans.tr("pref_system_personalise_basis")

                PrefSegments {
                    label: "mine_setting_theme"
                    pref: "themeMode"
                    texts: values.map(mode => "mine_setting_" + mode)
                }
                PrefChoice {
                    items: ["chroma", "fidelity", "vibrant", "fruitSalad", "vivid"]
                    label: "mine_setting_algorithm"
                    pref: "algorithm"
                    texts: "pref_system_algo_"
                }
                PrefColors {
                    dark: "darkSeedColor"
                    label: "mine_setting_uiColor"
                    light: "lightSeedColor"
                }
                PrefSwitch {
                    label: "pref_system_followReaderTheme"
                    pref: "followReaderTheme"
                    tips: "pref_system_followReaderThemeTips"
                }
                PrefSwitch {
                    label: "mine_setting_autoRotate"
                    pref: "autoRotate"
                }
                PrefSlider {
                    label: "read_brightness"
                    pref: "brightness"
                    slider.enabled: !Prefs.useSystemBrightness
                    slider.from: 0

                    trailing: ChoiceChip {
                        chosen: Prefs.useSystemBrightness
                        role: Accessible.CheckBox
                        text: Trans.tr("read_systemBrightness")

                        onClicked: Prefs.useSystemBrightness = !Prefs.useSystemBrightness
                    }
                }
            }
            CollectionSection {
                title: Trans.tr("pref_system_navigation_title")

                PrefSegments {
                    label: "pref_system_navigation_mode"
                    pref: "drawer"
                    texts: ["pref_system_navigation_tabBar", "pref_system_navigation_drawer"]
                    values: [false, true]
                }
                PrefSwitch {
                    label: "pref_system_navigation_discovery"
                    pref: "discover"
                }
                PrefSwitch {
                    label: "pref_system_navigation_feed"
                    pref: "feed"
                }
            }
            CollectionSection {
                title: Trans.tr("pref_system_personalise_senior")
                visible: fontCell.exists

                LinkCell {
                    id: fontCell
                    argument: true
                    label: "pref_system_personalise_font"
                    route: "/mine/read_setting/font"
                    trailingText: Prefs.fontLabel(Prefs.globalFontName)
                }
            }
            CollectionSection {
                title: Trans.tr("pref_system_other_title")

                ListCell {
                    title: Trans.tr("pref_system_bossKey")

                    trailing: HotKeyPicker {
                        hotKey: Prefs.bossKey

                        onChanged: hotKey => Prefs.bossKey = hotKey
                    }
                }
                LinkCell {
                    label: "mine_read_defaultCover"
                    route: "/defaultCover"
                }
                PrefSwitch {
                    label: "pref_other_bookHideSource"
                    pref: "bookHideSource"
                }
                PrefSwitch {
                    label: "pref_system_other_defaultLastGroup"
                    pref: "defaultLastGroup"
                    tips: "pref_system_other_defaultLastGroupTips"
                }
                PrefSwitch {
                    label: "pref_system_other_addToGroup"
                    pref: "addToGroup"
                    tips: "pref_system_other_addToGroupTips"
                    // Unset counts as off.
                    value: Prefs.addToGroup ?? false
                }
                PrefSwitch {
                    label: "pref_system_other_readLast"
                    pref: "bootReadLast"
                }
                PrefSwitch {
                    label: "pref_system_other_listenLast"
                    pref: "bootListenLast"
                }
                PrefSwitch {
                    label: "pref_system_other_hasReadGroup"
                    pref: "hasReadGroup"
                }
                PrefSwitch {
                    label: "pref_system_other_hideReadInNormalGroup"
                    pref: "hideReadInNormalGroup"
                    visible: Prefs.hasReadGroup
                }
            }
        }
    }
}
