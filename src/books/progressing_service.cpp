/*
 * Gathers reports of background work and publishes them in batches, while ends are published
 * without waiting. A running report waits in m_reports until one of the two timers calls apply,
 * which merges the waiting ones into m_items and emits changed. getCurrent reads only m_items, so
 * waiting work stays out of its answer and its count.
 */
#include "books/progressing_service.h"

#include <algorithm>

namespace reader {

using namespace std::chrono_literals;

namespace {

void put(QList<ProgressingItem>& items, const ProgressingItem& item)
{
    const auto known = std::ranges::find(items, item.id, &ProgressingItem::id);
    if (known == items.end())
        items.append(item);
    else
        *known = item;
}

bool drop(QList<ProgressingItem>& items, const QString& id)
{
    return items.removeIf([&](const ProgressingItem& item) { return item.id == id; }) > 0;
}

}

ProgressingService& ProgressingService::instance()
{
    // Outlives the program's end, when timers can't be stopped any more.
    static auto& service = *new ProgressingService;
    return service;
}

ProgressingService::ProgressingService()
{
    for (QTimer* timer : {&m_quiet, &m_longest}) {
        timer->setSingleShot(true);
        connect(timer, &QTimer::timeout, this, &ProgressingService::apply);
    }
    m_quiet.setInterval(1s);
    m_longest.setInterval(3s);
}

void ProgressingService::updateItem(const ProgressingItem& item)
{
    // m_quiet starts over with each report, but m_longest keeps running: without it, reports that
    // come faster than one a second would put off apply for as long as they last.
    if (item.running) {
        put(m_reports, item);
        m_quiet.start();
        if (!m_longest.isActive())
            m_longest.start();
        return;
    }
    // The waiting report goes too, or the next apply would bring the ended item back.
    drop(m_reports, item.id);
    if (drop(m_items, item.id))
        emit changed();
}

void ProgressingService::apply()
{
    m_quiet.stop();
    m_longest.stop();
    for (const ProgressingItem& report : std::exchange(m_reports, {}))
        put(m_items, report);
    emit changed();
}

ProgressingService::Current ProgressingService::getCurrent(qint64 second) const
{
    QList<ProgressingItem> downloads;
    QList<ProgressingItem> caches;
    for (const ProgressingItem& item : m_items)
        (item.type == ProgressingType::download ? downloads : caches).append(item);
    const bool takesDownloads = caches.isEmpty() || (!downloads.isEmpty() && second % 2 == 0);
    const QList<ProgressingItem>& shown = takesDownloads ? downloads : caches;
    // With nothing running the count is 0, and the remainder isn't taken, as it would divide by
    // zero.
    return shown.isEmpty() ? Current() : Current {shown[second % shown.size()], shown.size()};
}

}
