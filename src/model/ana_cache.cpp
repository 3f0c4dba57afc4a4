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
// The most that is stored of one record's variables. Longer ones live as long as the record does.
constexpr qsizetype kLongestVariables = 64 << 10;
// The most that is stored of all records' variables: each start reads them.
constexpr qsizetype kMaxVariableSize = 4 << 20;

// A script may put megabytes, and making them a text would take longer than it takes to see that.
bool isLong(const TextMap& variables)
{
    qsizetype size = 0;
    for (const auto& [name, text] : variables)
        size += name.size() + text.size();
    return size > kLongestVariables;
}

// In bytes; 0 for what isn't there.
qsizetype sizeOf(const Json* value)
{
    const auto* text = value ? value->get_ptr<const std::string*>() : nullptr;
    return text ? qsizetype(text->size()) : 0;
}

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
    QWriteLocker lock(&m_lock);
    m_box = &box;
    for (const QString& key : box.keys()) {
        if (key.startsWith(kVariables)) {
            ++m_variableCount;
            m_variableSize += sizeOf(box.find(key));
        }
    }
    if (m_variableCount > kMaxVariables || m_variableSize > kMaxVariableSize)
        dropVariables();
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
    m_variableSize = 0;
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
    std::vector<std::pair<QString, Json>> texts;
    qsizetype size = 0;
    for (const auto& [key, ofRecord] : variables.asKeyValueRange()) {
        texts.emplace_back(key, isLong(ofRecord) ? Json() : Json(toText(toJson(ofRecord))));
        size += sizeOf(&texts.back().second);
        if (size > kMaxVariableSize || qsizetype(texts.size()) == kMaxVariables)
            break;
    }
    if (m_variableCount + qsizetype(texts.size()) > kMaxVariables || m_variableSize + size > kMaxVariableSize)
        dropVariables();
    for (auto& [key, text] : texts) {
        const Json* before = m_box->find(key);
        m_variableCount += int(!text.is_null()) - int(before != nullptr);
        m_variableSize += sizeOf(&text) - sizeOf(before);
        if (before || !text.is_null())
            m_box->write(key, std::move(text));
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
