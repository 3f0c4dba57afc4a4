#include "store/down_task_dbm.h"

#include "store/tables.h"

namespace reader {

using namespace store;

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
    DownTaskFields row = *task;
    row.resumeData.reset();
    return m_database->run([=](Connection& c) { return c.insert(tables::downTask, row); }, DownTaskEvent {});
}

Task<qint64> DownTaskDbm::update(DownTaskPtr task) const
{
    auto row = partOf<&DownTaskFields::status, &DownTaskFields::completedUnitCount, &DownTaskFields::totalUnitCount,
        &DownTaskFields::resumeData>(*task);
    row.add(set<&DownTaskFields::updateAt>(QDateTime::currentMSecsSinceEpoch()));
    return m_database->run(
        [=, id = task->id](Connection& c) { return c.update(tables::downTask, row, where("id = ?", id)); }, DownTaskEvent {});
}

Task<qint64> DownTaskDbm::removeIds(QStringList ids) const
{
    return m_database->run(
        [=](Connection& c) {
            for (const auto& task : c.select<DownTask>(tables::downTask, where("id IN ?", ids)))
                task->delete_();
            return c.execute("DELETE FROM down_task WHERE id IN ?", ids);
        },
        DownTaskEvent {});
}

}
