/*
 * Decides which of the offered dialogs are due and supplies the text about updates.
 * filterDialogOptionsByRecords pairs each entry with the record of its earlier showings; an entry
 * that has one goes through isDue, which checks versions for the kinds that depend on them and
 * then asks isShow about times and counts. generateUpdateType turns the version comparison into a
 * level from 0 to 3, and updateText words that level.
 */
#include "model/dialog_options.h"

#include "base/string_ext.h"
#include "model/json_fields.h"
#include "settings/trans.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QHash>

namespace reader {

namespace {

// However often a dialog may appear, this long passes between two showings.
constexpr qint64 kShortestGap = 12 * 3600 * 1000;

// Writes the version and the update level into the entry it is given. Type 3 passes only while the
// running version equals latestVersion; type 2 needs an update level of at least 1.
bool isDue(DialogOptions& entry, const DialogRecord& record)
{
    if (entry.type >= 2) {
        entry.currentVersion = QCoreApplication::applicationVersion();
        // Compares with currentVersion, so that has to be set first.
        entry.generateUpdateType();
        if (entry.type == 3 ? entry.currentVersion != entry.latestVersion : entry.updateType < 1)
            return false;
    }
    return entry.isShow(record);
}

}

// currentVersion, updateType and record are not read from the map: they belong to the running
// program and are filled in while filtering.
DialogOptions DialogOptions::fromJson(const Json& map)
{
    jsonFields::object(map);
    DialogOptions options;
    const auto text = [&](const char* key, QString& field) { field = jsonFields::text(map, key, field); };
    const auto number = [&](const char* key, qint64& field) { field = jsonFields::number(map, key, field); };
    const auto flag = [&](const char* key, bool& field) { field = jsonFields::flag(map, key, field); };
    text("id", options.id);
    text("platform", options.platform);
    number("type", options.type);
    flag("fullscreen", options.fullscreen);
    number("condition", options.condition);
    number("quantity", options.quantity);
    text("title", options.title);
    text("message", options.message);
    text("messageUrl", options.messageUrl);
    number("messageType", options.messageType);
    flag("showConfirmButton", options.showConfirmButton);
    flag("showCancelButton", options.showCancelButton);
    text("confirmButtonText", options.confirmButtonText);
    text("cancelButtonText", options.cancelButtonText);
    number("confirmButtonSkip", options.confirmButtonSkip);
    number("cancelButtonSkip", options.cancelButtonSkip);
    number("skip", options.skip);
    text("jumpBtn", options.jumpBtn);
    text("jumpUrl", options.jumpUrl);
    flag("shakeJump", options.shakeJump);
    text("latestVersion", options.latestVersion);
    text("recommendedVersion", options.recommendedVersion);
    text("forceUpdateVersion", options.forceUpdateVersion);
    return options;
}

Json DialogOptions::toJson() const
{
    return {{"id", id}, {"platform", platform}, {"type", type}, {"fullscreen", fullscreen}, {"condition", condition},
        {"quantity", quantity}, {"title", title}, {"message", message}, {"messageUrl", messageUrl}, {"messageType", messageType},
        {"showConfirmButton", showConfirmButton}, {"showCancelButton", showCancelButton}, {"confirmButtonText", confirmButtonText},
        {"cancelButtonText", cancelButtonText}, {"confirmButtonSkip", confirmButtonSkip}, {"cancelButtonSkip", cancelButtonSkip},
        {"skip", skip}, {"jumpBtn", jumpBtn}, {"jumpUrl", jumpUrl}, {"shakeJump", shakeJump}, {"latestVersion", latestVersion},
        {"recommendedVersion", recommendedVersion}, {"forceUpdateVersion", forceUpdateVersion}};
}

void DialogOptions::generateUpdateType()
{
    const auto isOlderThan = [&](const QString& version) { return StringExt::compareVersion(currentVersion, version) < 0; };
    updateType = 0;
    if (type != 2)
        return;
    // The most urgent level is tested first, since a version may be older than all three. Version
    // 1.2.0 with 1.1.0 forced, 1.3.0 recommended and 1.4.0 latest gives 2; with 1.2.1 forced it
    // gives 3.
    if (isOlderThan(forceUpdateVersion))
        updateType = 3;
    else if (isOlderThan(recommendedVersion))
        updateType = 2;
    else if (isOlderThan(latestVersion))
        updateType = 1;
}

bool DialogOptions::isShow(const DialogRecord& record) const
{
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    const qint64 gap = now - record.lastDisplayTime;
    // Comes before every condition, so none of them can shorten the gap. A last showing that lies
    // in the future, as after the clock was set back, gives a negative gap and also keeps the
    // dialog away.
    if (gap < kShortestGap)
        return false;
    // The condition decides what `quantity` measures: a number of showings, a moment, or a length
    // of time.
    switch (condition) {
    case 0:
        return record.displayTimes < quantity;
    case 1:
        // Here `quantity` is a moment in milliseconds since 1970, after which the dialog no longer
        // appears.
        return now < quantity;
    case 2:
        return record.totalDisplayTime < quantity;
    case 3:
        // The longer of the two gaps counts: 3600000, one hour, still means twelve hours, while
        // 86400000 means a full day.
        return gap > quantity;
    case 4:
        return record.maxDisplayDuration < quantity;
    default:
        // An unknown condition leaves the twelve hours as the only limit.
        return true;
    }
}

// Relies on currentVersion and updateType as generateUpdateType left them. In the texts, m stands
// for the running version and n for the one that set the level.
QString DialogOptions::updateText() const
{
    const QString m = QStringLiteral("m");
    const QString n = QStringLiteral("n");
    switch (updateType) {
    case 1:
        return Trans::tr(QStringLiteral("update_latest"), {{m, currentVersion}, {n, latestVersion}});
    case 2:
        return Trans::tr(QStringLiteral("update_recommended"), {{m, currentVersion}, {n, recommendedVersion}});
    case 3:
        return Trans::tr(QStringLiteral("update_force"), {{m, currentVersion}, {n, forceUpdateVersion}});
    default:
        return Trans::tr(QStringLiteral("update_noNeed"), {{m, currentVersion}});
    }
}

// An entry's platform counts on phones only.
QList<DialogOptions> filterDialogOptionsByRecords(const QList<DialogOptions>& options, const QList<DialogRecord>& records)
{
    QHash<QString, DialogRecord> recordOf;
    // Where several records share an id, the last one counts.
    for (const DialogRecord& record : records)
        recordOf.insert(record.id, record);

    QList<DialogOptions> due;
    // A copy, because the record and the results of isDue are written into it; the caller's list
    // stays as it was.
    for (DialogOptions entry : options) {
        // What was never shown is due, whatever its kind.
        const auto known = recordOf.constFind(entry.id);
        const bool isNew = known == recordOf.constEnd();
        // A new entry gets a record with its id and otherwise default values, so what is returned
        // carries a record in either case.
        entry.record = isNew ? DialogRecord {.id = entry.id} : *known;
        if (isNew || isDue(entry, *known))
            due.append(entry);
    }
    return due;
}

}
