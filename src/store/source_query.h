// What the lists of book sources and of feed sources show: the same filters, groups and keyword over columns that differ
// only in their prefix.
#pragma once

#include "store/sql.h"

#include <QStringList>

namespace reader::store {

// The text with anything before and after it.
inline QString containing(const QString& text) { return u'%' + text + u'%'; }

// The keyword in the name, address or group; empty for no keyword.
Sql sourceKeyword(const QByteArray& prefix, const QString& keyword);

// The order holds when no filter is one.
Sql sourceQuery(const QByteArray& prefix, const QStringList& filters, const QStringList& groups, const QString& keyword,
    const Sql& order = {});

}
