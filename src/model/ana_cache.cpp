#include "model/ana_cache.h"

#include "base/task.h"
#include "settings/box.h"
#include "settings/folder.h"

#include <QCoreApplication>
#include <QThread>

namespace reader {

namespace {

// Every record with variables leaves some here, each search hit included, and the file is always written as a whole.
constexpr qsizetype kMaxVariables = 1000;
// Of one record. Larger ones live as long as it does.
constexpr qsizetype kLongestVariables = 64 << 10;

// The box belongs to the interface thread; other threads only read it, under the lock.
void onInterfaceThread(std::function<void()> function)
{
    if (!qApp || QThread::currentThread() == qApp->thread())
        function();
    else
        post(std::move(function));
}

}

AnaCache& AnaCache::instance()
{
    static AnaCache cache;
    return cache;
}

AnaCache::AnaCache()
{
    onInterfaceThread([this] { guarded("open .ana_cache", [this] { open(); }); });
}

void AnaCache::open()
{
    Box& box = Box::open(QStringLiteral(".ana_cache"), FsEntities::documentsPath());
    const QStringList keys = box.keys();
    QWriteLocker lock(&m_lock);
    m_variableCount = std::count_if(keys.begin(), keys.end(), [](const QString& key) { return key.startsWith(kVariables); });
    m_box = &box;
}

void AnaCache::dropVariables()
{
    std::vector<std::pair<QString, Json>> kept;
    for (const QString& key : m_box->keys()) {
        if (!key.startsWith(kVariables))
            kept.emplace_back(key, *m_box->find(key));
    }
    m_box->clear();
    for (auto& [key, value] : kept)
        m_box->write(key, std::move(value));
    m_variableCount = 0;
}

std::optional<QString> AnaCache::get(const QString& key) const
{
    QReadLocker lock(&m_lock);
    return m_box ? m_box->read<QString>(key) : std::nullopt;
}

void AnaCache::set(const QString& key, const std::optional<QString>& value)
{
    if (value && value->size() > kLongestVariables)
        return;
    onInterfaceThread([this, key, value] {
        QWriteLocker lock(&m_lock);
        if (!m_box)
            return;
        if (value && key.startsWith(kVariables) && !m_box->find(key)) {
            if (m_variableCount >= kMaxVariables)
                dropVariables();
            ++m_variableCount;
        }
        m_box->write(key, value ? Json(*value) : Json());
    });
}

}
