#include "model/ana_cache.h"

#include "base/task.h"
#include "settings/box.h"
#include "settings/folder.h"

#include <QCoreApplication>
#include <QThread>
#include <QTimer>

namespace reader {

namespace {

// What the keys of variables begin with.
constexpr auto kVariables = QLatin1StringView("__variable_");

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
    if (const auto variables = m_variables.constFind(key); variables != m_variables.cend())
        return toText(toJson(*variables));
    return m_box ? m_box->read<QString>(key) : std::nullopt;
}

void AnaCache::putVariable(const QString& record, TextMap& variables, const QString& name, const QString& value)
{
    const QString key = kVariables + record;
    QWriteLocker lock(&m_lock);
    // While no copy waits the map is changed in place.
    m_variables.remove(key);
    variables[name] = value;
    m_variables[key] = variables;
    if (!std::exchange(m_isStoring, true))
        post([this] { QTimer::singleShot(std::chrono::seconds(1), qApp, [this] { storeVariables(); }); });
}

void AnaCache::storeVariables()
{
    QHash<QString, TextMap> variables;
    {
        QWriteLocker lock(&m_lock);
        variables.swap(m_variables);
        m_isStoring = false;
    }
    if (!m_box)
        return;
    QWriteLocker lock(&m_lock);
    if (m_variableCount + variables.size() > kMaxVariables)
        dropVariables();
    for (const auto& [key, texts] : variables.asKeyValueRange()) {
        if (m_variableCount == kMaxVariables)
            return;
        m_variableCount += !m_box->find(key);
        m_box->write(key, Json(toText(toJson(texts))));
    }
}

void AnaCache::set(const QString& key, const std::optional<QString>& value)
{
    if (value && value->size() > kLongestVariables)
        return;
    onInterfaceThread([this, key, value] {
        QWriteLocker lock(&m_lock);
        if (m_box)
            m_box->write(key, value ? Json(*value) : Json());
    });
}

}
