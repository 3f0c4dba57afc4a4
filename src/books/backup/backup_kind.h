// Which zips are backups, by the names of their files.
#pragma once

#include <QStringList>

namespace reader {

// A backup for a new installation holds exported tables in place of the databases.
enum class BackupKind { none, full, reinstall };

inline BackupKind backupKindOf(const QStringList& names)
{
    if (!names.filter(QStringLiteral(".reinstall")).isEmpty())
        return BackupKind::reinstall;
    const bool isFull = std::ranges::any_of(names, [](const QString& name) { return name.section(u'/', -1) == u"reader.sqlite"; });
    return isFull ? BackupKind::full : BackupKind::none;
}

}
