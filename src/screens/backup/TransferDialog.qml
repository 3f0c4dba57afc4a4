// How far a transfer to or from a net disk is, and the way to end it. Closes with the transfer.
import QtQuick
import Reader.Ui

QuestionDialog {
    id: dialog

    readonly property bool running: transfer.running
    // A NetSynchro.
    required property var transfer
    required property bool uploading

    answers: [{
            "label": Trans.tr("common_close"),
            "tone": 1
        }, {
            "label": Trans.tr(uploading ? "backup_netdisk_cancelUpload" : "backup_netdisk_cancelDownload"),
            "tone": 2
        }]
    message: Trans.tr(uploading ? "backup_netdisk_uploading" : "backup_netdisk_downloading") + "\n" + transfer.step

    onRunningChanged: {
        if (!running)
            Route.close();
    }
}
