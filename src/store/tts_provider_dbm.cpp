/*
 * Stores speech accounts and keeps the voices that depend on them in step. The central question is
 * which row is meant: kinds for which isCompatible() holds may have many accounts, told apart by
 * address, while for the others the kind alone decides. Methods copy their input into the closure
 * given to the database, and changes that touch both accounts and voices run in one transaction.
 * Writes announce a change of tts_provider, except keepGroup().
 */
#include "store/tts_provider_dbm.h"

#include "base/enum_names.h"
#include "store/merge.h"
#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

DataChangeEvent changed() { return {{QStringLiteral("tts_provider")}}; }

// Copies the plain fields out of the shared objects, so the database work does not depend on them
// afterwards. The pointers must not be null.
QList<TtsProviderFields> rowsOf(const QList<TtsProviderPtr>& providers)
{
    QList<TtsProviderFields> rows;
    for (const auto& provider : providers)
        rows += *provider;
    return rows;
}

// An import may have brought a second account of a kind that needs no address.
Sql accountOf(TtsApi api, const std::optional<QString>& apiUrl)
{
    // Without an address the newest row comes first, for selectOne() to take. In SQLite a replaced
    // row gets a new rowid and so counts as added last, while an updated row keeps its place.
    return apiUrl ? where("api = ? AND api_url = ?", enumName(api), *apiUrl)
                  : where("api = ? ORDER BY rowid DESC", enumName(api));
}

}

Task<QList<TtsProviderPtr>> TtsProviderDbm::gets() const
{
    return m_database->run([](Connection& c) { return c.select<TtsProvider>(tables::ttsProvider); });
}

Task<TtsProviderPtr> TtsProviderDbm::get(TtsApi api, std::optional<QString> apiUrl) const
{
    return m_database->run([=](Connection& c) { return c.selectOne<TtsProvider>(tables::ttsProvider, accountOf(api, apiUrl)); });
}

Task<bool> TtsProviderDbm::upsert(TtsProviderPtr provider, std::optional<QString> oldApiUrl) const
{
    // Voices move only if both addresses are known and not empty. Otherwise the UPDATE could catch
    // voices of the kind that never belonged to this account.
    const auto movesVoices = provider->isCompatible() && oldApiUrl && !oldApiUrl->isEmpty() && !provider->apiUrl.isEmpty();
    return m_database->run(
        [=, row = TtsProviderFields(*provider)](Connection& c) {
            return c.transaction([&] {
                const auto api = enumName(row.api);
                // Shared voices may have been there before their account.
                if (movesVoices)
                    c.execute("UPDATE voice SET url = ? WHERE api = ? AND url = ?", row.apiUrl, api, *oldApiUrl);
                const auto old = c.selectOne(tables::ttsProvider, accountOf(row.api, oldApiUrl));
                // The row is addressed by the address just read, since oldApiUrl may be absent and
                // the stored address may differ from the new one in row.
                if (old)
                    c.update(tables::ttsProvider, row, where("api = ? AND api_url = ?", api, old->apiUrl));
                else
                    c.insert(tables::ttsProvider, row);
                return !old;
            });
        },
        changed());
}

// Writes the one column reserved, so outdated values in the other fields of provider do no harm.
Task<qint64> TtsProviderDbm::keepGroup(TtsProviderFields provider) const
{
    return m_database->execute({"UPDATE tts_provider SET reserved = ? WHERE api = ? AND api_url = ?", provider.reserved,
        enumName(provider.api), provider.apiUrl});
}

Task<> TtsProviderDbm::remove(TtsProviderFields provider) const
{
    const Sql kind("api = ?", enumName(provider.api));
    // For a kind with a single account, the conditions below cover the whole kind. Leftover rows
    // with other addresses go too, or get() would bring up an older one.
    const bool isOneOfMany = TtsProvider(provider).isCompatible();
    const auto account = isOneOfMany ? allOf({kind, {"api_url = ?", provider.apiUrl}}) : kind;
    const auto voices = isOneOfMany ? allOf({kind, {"url = ?", provider.apiUrl}}) : kind;
    return m_database->run(
        [=](Connection& c) {
            c.transaction([&] {
                c.delete_(tables::ttsProvider, where(account));
                c.delete_(tables::voice, where(voices));
            });
        },
        changed());
}

Task<> TtsProviderDbm::upsertAll(QList<TtsProviderPtr> providers) const
{
    return m_database->run(
        [rows = rowsOf(providers)](Connection& c) { c.insertOrReplace(tables::ttsProvider, rows); }, changed());
}

Task<> TtsProviderDbm::mergeAll(QList<TtsProviderPtr> providers) const
{
    // A stored account with either a key or a secret wins as a whole: the incoming name of the
    // region, for example, is dropped too.
    const auto keep = [](TtsProviderFields& provider, const TtsProviderFields& stored) {
        if (!stored.appKey.isEmpty() || !stored.appSecret.isEmpty())
            provider = stored;
    };
    // Of most kinds the account that came last counts, whatever its address.
    const auto placeOf = [](const TtsProviderFields& provider) {
        const bool isOneOfMany = TtsProvider(provider).isCompatible();
        return accountOf(provider.api, isOneOfMany ? std::optional(provider.apiUrl) : std::nullopt);
    };
    return m_database->run(
        [=, rows = rowsOf(providers)](Connection& c) { merge(c, tables::ttsProvider, rows, placeOf, keep); }, changed());
}

}
