#include "model/ana_cache.h"

#include "base/task.h"
#include "settings/box.h"
#include "settings/folder.h"

#include <QCoreApplication>
#include <QThread>

namespace reader {

namespace {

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
    onInterfaceThread([this] {
        guarded("open .ana_cache", [this] {
            Box& box = Box::open(QStringLiteral(".ana_cache"), FsEntities::documentsPath());
            QWriteLocker lock(&m_lock);
            m_box = &box;
        });
    });
}

std::optional<QString> AnaCache::get(const QString& key) const
{
    QReadLocker lock(&m_lock);
    return m_box ? m_box->read<QString>(key) : std::nullopt;
}

void AnaCache::set(const QString& key, const std::optional<QString>& value)
{
    onInterfaceThread([this, key, value] {
        QWriteLocker lock(&m_lock);
        if (m_box)
            m_box->write(key, value ? Json(*value) : Json());
    });
}

}
