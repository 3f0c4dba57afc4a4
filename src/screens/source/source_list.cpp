/*
 * Defines how a source becomes a row: each role name is paired with a member of SourceFace, or
 * with a function of it, that gives the value. Switching goes the other way, first to the store
 * and then to the row.
 */
#include "screens/source/source_list.h"

#include "base/user_action.h"
#include "model/source_ext.h"
#include "settings/trans.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"

#include <QColor>

namespace reader {

namespace {

QColor colorOf(const Color& color) { return QColor::fromRgba(color.toArgb()); }

QString weightLabel(const SourceFace& source)
{
    const auto label = sourceWeightShortDescriptions().constFind(source.weight);
    // A weight that isn't in the table is shown as good, and weightColor() has a fixed colour for
    // the same case.
    return Trans::tr(label == sourceWeightShortDescriptions().cend() ? QStringLiteral("source_weight_short_good") : *label);
}

QColor weightColor(const SourceFace& source)
{
    const auto color = sourceWeightColors().constFind(source.weight);
    return color == sourceWeightColors().cend() ? QColor(0x4C, 0xAF, 0x50) : colorOf(*color);
}

Task<> storeSwitch(QPointer<SourceList> list, QString url, bool enabled)
{
    const qint64 changed = co_await Dbm::bookSource().toggle(url, enabled);
    // The row changes only if the store reports a changed record and the list still exists after
    // the wait.
    if (changed > 0 && list)
        list->change(url, [enabled](SourceFace& source) { source.enabled = enabled; });
}

}

SourceList::SourceList(const QList<Role>& more)
    : RecordList(
          QList<Role> {{"url", &SourceFace::url}, {"name", &SourceFace::name}, {"group", &SourceFace::group},
              {"sourceEnabled", &SourceFace::enabled}, {"discovers", &SourceFace::discovers}, {"weightLabel", &weightLabel},
              {"weightColor", &weightColor},
              {"signalColor", [](const SourceFace& source) { return colorOf(SourceExt::getSignalColor(source.respondTime)); }}}
              + more,
          Hidden::staysSelected)
{
}

void SourceList::toggle(const QString& url, bool enabled)
{
    startForUser(storeSwitch(this, url, enabled), QStringLiteral("source_operation"));
}

}
