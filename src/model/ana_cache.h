// A small store between runs for what analyses leave behind: variables and login headers. Any thread may use it.
#pragma once

#include <QReadWriteLock>
#include <QString>

#include <optional>

namespace reader {

class Box;

class AnaCache {
public:
    // What the keys of variables begin with.
    static constexpr auto kVariables = QLatin1StringView("__variable_");

    // The first call begins to open the store.
    static AnaCache& instance();

    // None when the key is absent, its value is no text, or the store isn't open yet.
    std::optional<QString> get(const QString& key) const;
    // None removes the key. What comes before the store is open waits for it.
    void set(const QString& key, const std::optional<QString>& value);

private:
    AnaCache();
    void open();
    void dropVariables();

    mutable QReadWriteLock m_lock;
    Box* m_box = nullptr;
    qsizetype m_variableCount = 0;
};

}
