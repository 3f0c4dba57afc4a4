#include "ui/lists/dated_list.h"

#include "settings/date_time_ext.h"

namespace reader {

Period periodAt(const QDateTime& time)
{
    const QDateTime start = DateTimeExt::ymdGroup(time);
    return {start.toString(Qt::ISODate), DateTimeExt::ymdGroupString(start)};
}

QString periodTitle(const QString& key) { return DateTimeExt::ymdGroupString(QDateTime::fromString(key, Qt::ISODate)); }

}
