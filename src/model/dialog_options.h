// A dialog or notice that the maker's server describes, and the decision whether it is due.
#pragma once

#include "base/json.h"
#include "model/dialog_record.h"

#include <QList>

#include <optional>

namespace reader {

struct DialogOptions {
    QString id;
    QString platform;
    // 0 plain, 1 with a jump button, 2 update notice, 3 notice after an update.
    qint64 type = 0;
    bool fullscreen = false;
    // How `quantity` limits the showings, see isShow.
    qint64 condition = -1;
    qint64 quantity = 0;
    QString title;
    QString message;
    // When set, the body comes from here.
    QString messageUrl;
    // 0 text, 1 Markdown, 2 HTML, 3 image.
    qint64 messageType = 0;
    bool showConfirmButton = true;
    bool showCancelButton = true;
    QString confirmButtonText;
    QString cancelButtonText;
    // Seconds for which the buttons stay disabled, and of the full-screen countdown.
    qint64 confirmButtonSkip = 0;
    qint64 cancelButtonSkip = 0;
    qint64 skip = 0;
    QString jumpBtn;
    QString jumpUrl;
    bool shakeJump = false;
    QString latestVersion;
    QString recommendedVersion;
    QString forceUpdateVersion;

    // In memory only. An update is 0 not needed, 1 available, 2 recommended, 3 required.
    QString currentVersion;
    qint64 updateType = 0;
    std::optional<DialogRecord> record;

    // Throws at a value of a wrong kind: the caller then drops the whole list.
    static DialogOptions fromJson(const Json& map);
    Json toJson() const;
    QString toString() const { return toText(toJson()); }

    // Sets `updateType` from `currentVersion`. Throws when a version holds more than numbers.
    void generateUpdateType();
    bool isShow(const DialogRecord& record) const;
    QString updateText() const;
};

// The entries that are due now, each with its record.
QList<DialogOptions> filterDialogOptionsByRecords(const QList<DialogOptions>& options, const QList<DialogRecord>& records);

}
