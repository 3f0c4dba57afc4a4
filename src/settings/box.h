// A named map from keys to values, kept in memory and mirrored in a JSON file with a backup beside it.
#pragma once

#include "base/listeners.h"
#include "settings/stored.h"

#include <QHash>
#include <QSet>

#include <functional>
#include <memory>

namespace reader {

// Belongs to the interface thread; the files are written on a thread of their own.
class Box {
public:
    struct Change {
        // Empty when the whole box was cleared.
        QString key;
        // Null after a removal.
        Json value;
    };
    using Listener = std::function<void(const Change&)>;

    // The one box of that name. The first opening loads it from NAME.gs in the folder, or from NAME.bak when that
    // can't be read.
    static Box& open(const QString& name, const QString& folder);

    // None when the key is absent or its value is of another kind.
    template <typename T> std::optional<T> read(const QString& key) const
    {
        const Json* value = find(key);
        return value ? Stored<T>::read(*value) : std::nullopt;
    }
    // The value as it is stored, until the next change; null when the key is absent.
    const Json* find(const QString& key) const;
    // In no order.
    QStringList keys() const { return m_entries.keys(); }

    // Changes notify before they return, also when the value stays the same. What they return comes when both files
    // hold the change, and fails when they couldn't be written; nobody has to wait for it. Null removes the key.
    Deferred<> write(const QString& key, Json value);
    Deferred<> remove(const QString& key);
    Deferred<> clear();
    // Asks for the files to be written although nothing changed. All requests of one turn of the loop cost one write.
    Deferred<> flush();

    // Runs work that replaces or reads the files: meanwhile they aren't written, and then they are read anew. What was changed in
    // between stays. One at a time.
    Task<> whileHeld(std::function<Task<>()> work);

    // After each change of the box, or of one key.
    [[nodiscard]] Subscription onChange(Listener listener);
    [[nodiscard]] Subscription onChange(const QString& key, Listener listener);

private:
    struct Entry {
        Json value;
        qsizetype line;
    };

    explicit Box(const QString& path);
    void put(const QString& key, const Json& value);
    Task<> writeFiles();
    static void writeUnsaved();
    Task<> readAnew();

    const QString m_path;
    QHash<QString, Entry> m_entries;
    // The entries as the file holds them, in the order in which they came; empty where one was removed. The writer
    // shares the list, so that a write costs this thread one entry, however many there are.
    QByteArrayList m_lines;
    // Each listener hears the change, and the keys that it touched.
    Listeners<const Change&, const QStringList&> m_listeners;
    std::optional<Deferred<>> m_request;
    bool m_isWriting = false;
    bool m_isUnsaved = false;
    // The user knows that the files can't be written.
    bool m_isTold = false;
    // The last write under way or asked for.
    Deferred<> m_written;
    // While the files are held: the keys changed since.
    std::optional<QSet<QString>> m_held;
};

}
