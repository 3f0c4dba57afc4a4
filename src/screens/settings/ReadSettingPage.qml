// How books look and how the reader behaves. The basic reader takes its look from here, the other one from its themes.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    readonly property bool basic: !Prefs.reader3rd
    required property ReadSettingLogic logic

    title: Trans.tr("mine_main_read")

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
                    label: "pref_read_2nd_reader"
                    pref: "reader3rd"
                    texts: ["pref_read_2nd_base", "pref_read_2nd_web"]
                    values: [false, true]
                }
                ListCell {
                    danger: true
                    subtitle: Trans.tr("pref_read_2nd_resetTips")
                    title: Trans.tr("pref_read_2nd_reset")
                    trailingText: Trans.tr("common_reset")
                    visible: !page.basic

                    onTap: page.logic.resetReader3nd()
                }
            }
            CollectionSection {
                title: Trans.tr("pref_personalise_title")
                visible: page.basic && (fontCell.exists || backdropCell.exists)

                LinkCell {
                    id: fontCell
                    label: "pref_personalise_font_title"
                    route: "/mine/read_setting/font"
                    trailingText: Prefs.fontLabel(Prefs.fontName)
                }
                LinkCell {
                    id: backdropCell
                    argument: page.logic.backdrops
                    label: "pref_personalise_backdrop_read"
                    route: "/mine/image"
                }
            }
            CollectionSection {
                title: Trans.tr("pref_read_theme_readTheme")
                visible: page.basic

                ListCell {
                    title: Trans.tr("mine_read_presets")

                    trailing: Row {
                        spacing: 8

                        Repeater {
                            model: page.logic.presets

                            RoundSwatch {
                                required property int index
                                required property var modelData

                                chosen: index === page.logic.preset
                                color: modelData.background
                                foreground: modelData.foreground
                                label: Trans.tr("mine_read_presets") + ": " + Trans.tr("read_colors_" + index)
                                role: Accessible.RadioButton
                                text: Trans.tr("mine_read_word")

                                onClicked: page.logic.preset = index
                            }
                        }
                    }
                }
                PrefColors {
                    dark: "darkForegroundColor"
                    label: "mine_read_textColor"
                    light: "lightForegroundColor"
                    tips: "mine_read_customize"
                }
                PrefColors {
                    dark: "darkBackgroundColor"
                    label: "mine_read_backgroundColor"
                    light: "lightBackgroundColor"
                    tips: "mine_read_customize"
                }
            }
            CollectionSection {
                title: Trans.tr("mine_read_control")

                PrefChoice {
                    items: ["none", "s2t", "t2s", "s2tw", "tw2s", "s2hk", "hk2s", "s2twp", "tw2sp", "t2tw", "hk2t", "t2hk", "t2jp", "jp2t", "tw2t"]
                    label: "pref_opencc_label"
                    pref: "openCC"
                    texts: "pref_opencc_"
                }
                PrefSlider {
                    label: "pref_read_other_chapterMaxLen"
                    pref: "chapterMaxLen"
                    showLimits: true
                    step: 5000
                }
                PrefSwitch {
                    label: "pref_read_other_narration"
                    pref: "narrationButton"
                    tips: "pref_read_other_narrationTips"
                }
                PrefSwitch {
                    label: "pref_read_other_cover"
                    pref: "cover"
                }
                PrefSwitch {
                    label: "pref_read_other_highlightTalk"
                    pref: "highlightTalk"
                }
                PrefSwitch {
                    label: "pref_read_other_tryWeb"
                    pref: "tryWeb"
                    tips: "pref_read_other_tryWebTips"
                }
                PrefSwitch {
                    danger: true
                    label: "pref_read_other_overlap"
                    pref: "overlap"
                    tips: "pref_read_other_overlapTips"
                }
                PrefSwitch {
                    label: "mine_read_edgePanBack"
                    pref: "edgePanBack"
                }
                PrefSwitch {
                    label: "pref_read_other_disableMenu"
                    pref: "disableMenu"
                }
                PrefSwitch {
                    label: "mine_read_volumeTurn"
                    pref: "volumeTurn"
                }
                PrefSwitch {
                    label: "pref_ctrl_volumeTurnReversed"
                    pref: "volumeTurnReversed"
                    visible: Prefs.volumeTurn
                }
                PrefSegments {
                    label: "pref_read_other_slide"
                    pref: "slidePage"
                    texts: ["pref_read_other_slidePage", "pref_read_other_slideChapter"]
                    values: [true, false]
                }
                LinkCell {
                    label: "pref_tapArea_label"
                    route: "/mine/read_setting/tap_area"
                }
            }
            CollectionSection {
                title: Trans.tr("pref_read_layout_title")
                visible: !page.basic

                PrefChoice {
                    label: "pref_read_flip_label"
                    pref: "flip"
                    texts: "pref_read_flip_"
                }
                PrefSwitch {
                    label: "pref_read_layout_leftHandMode"
                    pref: "leftHandMode"
                    tips: "pref_read_layout_leftHandTips"
                }
                PrefSwitch {
                    label: "pref_read_other_textButton"
                    pref: "readerTextButton"
                    tips: "pref_read_other_textButtonTips"
                }
                PrefSwitch {
                    label: "pref_read_layout_splitChTitle"
                    pref: "splitChTitle"
                    tips: "pref_read_layout_splitChTitleTips"
                }
            }
            CollectionSection {
                title: Trans.tr("pref_read_status_title")

                PrefChoice {
                    label: "pref_read_status_statusHeadLeft"
                    pref: "statusHeadLeft"
                    texts: "pref_read_status_"
                }
                PrefChoice {
                    label: "pref_read_status_statusHeadRight"
                    pref: "statusHeadRight"
                    texts: "pref_read_status_"
                }
                PrefChoice {
                    label: "pref_read_status_statusFootLeft"
                    pref: "statusFootLeft"
                    texts: "pref_read_status_"
                }
                PrefChoice {
                    label: "pref_read_status_statusFootRight"
                    pref: "statusFootRight"
                    texts: "pref_read_status_"
                }
                PrefSwitch {
                    label: "pref_read_status_batteryValue"
                    pref: "showBatteryValue"
                }
                PrefSwitch {
                    label: "pref_read_layout_pureMode"
                    pref: "cleanMode"
                    tips: "pref_read_layout_pureModeTips"
                }
                PrefSwitch {
                    label: "pref_read_layout_pureFullscreen"
                    pref: "cleanUseFullscreen"
                }
                PrefSwitch {
                    label: "pref_read_layout_systemStatusBar"
                    pref: "systemStatusBar"
                }
                PrefSwitch {
                    label: "pref_read_layout_lingdongIsland"
                    pref: "lingdongIsland"
                    tips: "common_experimentTips"
                }
                PrefStepper {
                    label: "pref_read_layout_statusTop"
                    pref: "statusTop"
                    visible: page.basic
                }
                PrefStepper {
                    label: "pref_read_layout_statusBottom"
                    pref: "statusBottom"
                    visible: page.basic
                }
            }
            CollectionSection {
                title: Trans.tr("pref_read_layout_text")
                visible: page.basic

                PrefStepper {
                    label: "pref_read_layout_fontSize"
                    pref: "fontSize"
                }
                PrefStepper {
                    label: "pref_read_layout_fontWeight"
                    pref: "fontWeight"
                }
                PrefStepper {
                    label: "pref_read_layout_textIndent"
                    pref: "textIndent"
                }
            }
            CollectionSection {
                title: Trans.tr("pref_read_layout_spacing")
                visible: page.basic

                PrefStepper {
                    label: "pref_read_layout_letterSpacing"
                    pref: "letterSpacing"
                }
                PrefStepper {
                    label: "pref_read_layout_lineSpacing"
                    pref: "lineSpacing"
                }
                PrefStepper {
                    label: "pref_read_layout_paragraphSpacing"
                    pref: "paragraphSpacing"
                }
            }
            CollectionSection {
                title: Trans.tr("pref_read_layout_column")
                visible: page.basic

                PrefStepper {
                    label: "pref_read_layout_columns"
                    pref: "column"
                }
                PrefStepper {
                    label: "pref_read_layout_columnSpacing"
                    pref: "columnSpacing"
                }
            }
            CollectionSection {
                title: Trans.tr("pref_read_layout_margin")
                visible: page.basic

                PrefStepper {
                    label: "pref_read_layout_marginTop"
                    pref: "marginTop"
                }
                PrefStepper {
                    label: "pref_read_layout_marginBottom"
                    pref: "marginBottom"
                }
                PrefStepper {
                    label: "pref_read_layout_marginLeft"
                    pref: "marginLeft"
                }
                PrefStepper {
                    label: "pref_read_layout_marginRight"
                    pref: "marginRight"
                }
            }
        }
    }
}
