// Narrows the groups of a CommonGroupLogic.
import QtQuick
import Reader.Ui

RTextField {
    required property CommonGroupLogic logic

    hint: Trans.tr("source_groupFilterHint")

    onChanged: text => logic.filter(text)
    onClear: logic.filter("")
}
