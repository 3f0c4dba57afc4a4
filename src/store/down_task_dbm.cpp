/*
 * Keeps the rows of the downloads. Each call copies what it needs out of the task on the caller's
 * thread and hands a job to the worker; after a write that succeeds, even one that changed no row,
 * a DownTaskEvent is fired.
 */
#include "store/down_task_dbm.h"

#include "base/regex.h"
#include "base/string_ext.h"
#include "store/tables.h"

namespace reader {

using namespace store;

// Readable, unless the address would then ask for something else: "a%2Fb" is one name, "a/b" are two.
QString DownTaskDbm::storedUrl(const QString& url)
{
    // One such escape keeps the whole address as it is: "a%2Fb%20c" is stored untouched, while
    // "a%20c" goes through persistURL. Case doesn't matter, so "%2f" counts too.
    static const Regex separators(QStringLiteral("%(?:[01]|2[13-9A-CF]|3[ABDF]|40|5[BD])"), Regex::IgnoreCase);
    return separators.hasMatch(url) ? url : StringExt::persistURL(url);
}

Task<QList<DownTaskPtr>> DownTaskDbm::gets() const
{
    return m_database->run([](Connection& c) { return c.select<DownTask>(tables::downTask); });
}

Task<qint64> DownTaskDbm::count() const
{
    return m_database->run([](Connection& c) { return c.countX(tables::downTask); });
}

Task<qint64> DownTaskDbm::add(DownTaskPtr task) const
{
    // A copy of the fields: the changes below go into the row, and the caller's task keeps its
    // own.
    DownTaskFields row = *task;
    row.url = storedUrl(row.url);
    row.resumeData.reset();
    return m_database->run([=](Connection& c) { return c.insert(tables::downTask, row); }, DownTaskEvent {});
}

Task<qint64> DownTaskDbm::update(DownTaskPtr task) const
{
    auto row = partOf<&DownTaskFields::status, &DownTaskFields::completedUnitCount, &DownTaskFields::totalUnitCount,
        &DownTaskFields::resumeData, &DownTaskFields::createAt>(*task);
    row.add(set<&DownTaskFields::updateAt>(QDateTime::currentMSecsSinceEpoch()));
    return m_database->run(
        [=, id = task->id](Connection& c) { return c.update(tables::downTask, row, where("id = ?", id)); }, DownTaskEvent {});
}

Task<qint64> DownTaskDbm::rename(QString id, QString fileName) const
{
    return m_database->execute({"UPDATE down_task SET file_name = ? WHERE id = ?", fileName, id}, DownTaskEvent {});
}

Task<qint64> DownTaskDbm::removeIds(QStringList ids) const
{
    return m_database->run(
        [=](Connection& c) {
            // The rows are read first, since they are needed to find the files. If a deletion
            // throws, the DELETE isn't reached and the rows stay.
            for (const auto& task : c.select<DownTask>(tables::downTask, where("id IN ?", ids)))
                task->delete_();
            return c.execute("DELETE FROM down_task WHERE id IN ?", ids);
        },
        DownTaskEvent {});
}

}
