#include "settings/box.h"

#include "settings/folder.h"

#include <QDebug>
#include <QFileInfo>
#include <QSaveFile>

#include <map>

namespace reader {

namespace {

constexpr QFile::Permissions kOwnerOnly = QFile::ReadOwner | QFile::WriteOwner;

// Keeps what can't be read, for the user to mend it.
void setAside(const QString& path)
{
    QFile::remove(path + ".broken");
    QFile::rename(path, path + ".broken");
    qWarning().noquote() << "-->" << path << "can't be read and was renamed to" << path + ".broken";
}

// None when the file is absent, empty or broken.
std::optional<Json> readValues(const QString& path)
{
    QFile file(path);
    if (!file.exists())
        return std::nullopt;
    file.setPermissions(kOwnerOnly);
    if (file.open(QFile::ReadOnly)) {
        const QByteArray text = file.readAll().trimmed();
        if (text.isEmpty() && file.error() == QFile::NoError)
            return std::nullopt;
        auto values = parseJson(text);
        if (values && values->is_object())
            return values;
    }
    setAside(path);
    return std::nullopt;
}

// A crash or a full disk leaves the old content.
void replaceFile(const QString& path, const QByteArray& text)
{
    QSaveFile file(path);
    const bool written
        = file.open(QFile::WriteOnly) && file.setPermissions(kOwnerOnly) && file.write(text) == text.size() && file.commit();
    if (!written)
        throw Error("can't write " + path + ": " + file.errorString());
}

void writeBoth(const QString& path, const QByteArray& text)
{
    replaceFile(path + ".gs", text);
    replaceFile(path + ".bak", text);
}

std::map<QString, std::unique_ptr<Box>>& boxes()
{
    static std::map<QString, std::unique_ptr<Box>> boxes;
    return boxes;
}

// One thread, so that writes never overlap.
QThreadPool& writer()
{
    static QThreadPool pool;
    pool.setMaxThreadCount(1);
    return pool;
}

}

Box& Box::open(const QString& name, const QString& folder)
{
    if (const auto found = boxes().find(name); found != boxes().end())
        return *found->second;
    if (boxes().empty())
        qAddPostRoutine(writeUnsaved);
    std::unique_ptr<Box> box(new Box(Folder(QString(), folder).filePath(name)));
    return *boxes().emplace(name, std::move(box)).first->second;
}

Box::Box(const QString& path) : m_path(path), m_subscribers(std::make_shared<std::vector<std::shared_ptr<Subscriber>>>())
{
    auto values = readValues(m_path + ".gs");
    const bool isWhole = values.has_value();
    if (!isWhole)
        values = readValues(m_path + ".bak");
    if (values)
        m_values = std::move(*values);
    std::size_t position = 0;
    for (const auto& entry : m_values.items())
        m_positions[QString::fromStdString(entry.key())] = position++;
    if (!isWhole)
        guarded("writing a new preference file", [&] { writeBoth(m_path, toUtf8(m_values)); });
}

const Json* Box::find(const QString& key) const
{
    const auto position = m_positions.constFind(key);
    if (position == m_positions.cend())
        return nullptr;
    return &(m_values.get_ref<const Json::object_t&>().begin() + qptrdiff(*position))->second;
}

Deferred<> Box::write(const QString& key, Json value)
{
    if (value.is_null())
        return remove(key);
    auto& entries = m_values.get_ref<Json::object_t&>();
    if (const auto position = m_positions.constFind(key); position != m_positions.cend()) {
        (entries.begin() + qptrdiff(*position))->second = value;
    } else {
        m_positions[key] = entries.size();
        entries.emplace_back(key.toStdString(), value);
    }
    notify({key, std::move(value)}, {key});
    return flush();
}

Deferred<> Box::remove(const QString& key)
{
    if (const auto position = m_positions.constFind(key); position != m_positions.cend()) {
        const std::size_t removed = *position;
        auto& entries = m_values.get_ref<Json::object_t&>();
        entries.erase(entries.begin() + qptrdiff(removed));
        m_positions.erase(position);
        for (std::size_t& other : m_positions) {
            if (other > removed)
                --other;
        }
    }
    notify({key, Json()}, {key});
    return flush();
}

Deferred<> Box::clear()
{
    const QStringList keys = m_positions.keys();
    m_values = Json::object();
    m_positions.clear();
    // What was cleared, such as tokens, shall not live on in what was set aside.
    QFile::remove(m_path + ".gs.broken");
    QFile::remove(m_path + ".bak.broken");
    notify({QString(), Json()}, keys);
    return flush();
}

Deferred<> Box::flush()
{
    m_isUnsaved = true;
    if (!m_request) {
        m_request.emplace();
        if (!m_isWriting)
            post([this] { start(writeFiles(), "writing " + m_path); });
    }
    return *m_request;
}

Task<> Box::writeFiles()
{
    m_isWriting = true;
    while (m_request) {
        const auto request = *std::exchange(m_request, std::nullopt);
        try {
            co_await runOnPool([path = m_path, text = toUtf8(m_values)] { writeBoth(path, text); }, &writer());
            m_isUnsaved = m_request.has_value();
            request.resolve();
        } catch (...) {
            qWarning().noquote() << "-->" << currentErrorText();
            request.reject(std::current_exception());
        }
    }
    m_isWriting = false;
}

// The loop has ended and won't write any more.
void Box::writeUnsaved()
{
    writer().waitForDone();
    for (const auto& [name, box] : boxes()) {
        if (box->m_isUnsaved)
            guarded("writing the last preferences", [&] { writeBoth(box->m_path, toUtf8(box->m_values)); });
    }
}

Subscription Box::onChange(Listener listener) { return subscribe(std::nullopt, std::move(listener)); }

Subscription Box::onChange(const QString& key, Listener listener) { return subscribe(key, std::move(listener)); }

Subscription Box::subscribe(std::optional<QString> key, Listener listener)
{
    auto subscriber = std::make_shared<Subscriber>(Subscriber {std::move(key), std::move(listener)});
    m_subscribers->push_back(subscriber);
    return Subscription([subscriber, weak = std::weak_ptr(m_subscribers)] {
        subscriber->active = false;
        if (const auto subscribers = weak.lock())
            std::erase(*subscribers, subscriber);
    });
}

void Box::notify(const Change& change, const QStringList& keys)
{
    m_lastChange = change;
    // A listener may write, subscribe or end a subscription.
    const auto subscribers = *m_subscribers;
    for (const auto& subscriber : subscribers) {
        if (subscriber->active && (!subscriber->key || keys.contains(*subscriber->key)))
            guarded("preference listener", [&] { subscriber->listener(change); });
    }
}

}
