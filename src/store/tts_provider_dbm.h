// The user's accounts at speech engines, one for each kind and address. Rows hold keys: never log them.
#pragma once

#include "model/tts_provider.h"
#include "store/database.h"

namespace reader {

class TtsProviderDbm {
public:
    explicit TtsProviderDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    Task<QList<TtsProviderPtr>> gets() const;
    // Null when there is none. Without an address the one of the kind that was added last.
    Task<TtsProviderPtr> get(TtsApi api, std::optional<QString> apiUrl = std::nullopt) const;

    // Writes over the account that get() finds under the old address, and its voices move along to the new one. Without
    // such an account it is a new one: true. For a new one of a compatible kind, of which there may be many, give "".
    Task<bool> upsert(TtsProviderPtr provider, std::optional<QString> oldApiUrl = std::nullopt) const;
    // The group of voices that the user has chosen last.
    Task<qint64> keepGroup(TtsProviderFields provider) const;
    // Removes the provider with its voices.
    Task<> remove(TtsProviderFields provider) const;
    // In place of those with the same kinds and addresses.
    Task<> upsertAll(QList<TtsProviderPtr> providers) const;
    // Adds accounts from somebody's list: those with a key of the user's own stay as they are.
    Task<> mergeAll(QList<TtsProviderPtr> providers) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}
