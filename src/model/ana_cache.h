// A small store between runs for what analyses leave behind: variables and login headers.
#pragma once

#include <QString>

#include <optional>

namespace reader {

class AnaCache {
public:
    // The first call begins to open the store.
    static AnaCache& instance();

    // None when the key is absent, the store isn't open yet or can't be read.
    std::optional<QString> get(const QString& key) const;
    // None removes the key. Any thread may call it.
    void set(const QString& key, const std::optional<QString>& value);

private:
    AnaCache() = default;
};

}
