// Opens what can be done with the thing that it belongs to.
import QtQuick
import Reader.Ui

IconButton {
    label: Trans.tr("common_moreMenu")
    symbol: "more_horiz"
}
