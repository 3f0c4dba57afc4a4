// A small store between runs for what analyses leave behind: variables and login headers. Any thread may use it.
#pragma once

#include "model/text_map.h"

#include <QReadWriteLock>
#include <QString>

#include <optional>

namespace reader {

class Box;

class AnaCache {
public:
    // The first call begins to open the store.
    static AnaCache& instance();

    // None when the key is absent, its value is no text, or the store isn't open yet.
    std::optional<QString> get(const QString& key) const;
    // None removes the key. What comes before the store is open waits for it.
    void set(const QString& key, const std::optional<QString>& value);

    // Sets one of a record's variables. All of them are stored as JSON text under "__variable_" and the record's key: a
    // little later, once for many that come one after another.
    void putVariable(const QString& record, TextMap& variables, const QString& name, const QString& value);

private:
    AnaCache();
    void open();
    void storeVariables();
    void dropVariables();

    mutable QReadWriteLock m_lock;
    Box* m_box = nullptr;
    // Not stored yet, by their keys.
    QHash<QString, TextMap> m_variables;
    bool m_isStoring = false;
    // Of those that are stored.
    qsizetype m_variableCount = 0;
    qsizetype m_variableSize = 0;
};

}
