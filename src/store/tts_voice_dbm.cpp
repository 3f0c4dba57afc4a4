/*
 * Reads and writes voices, with ids filled in by fillId() before they are stored. Reads that
 * return voices go through one helper that evens out old order values. Writes that concern more
 * than system voices send a VoiceEvent, but upsert() does so for HTTP voices only, and the methods
 * that update an order or delete send none.
 */
#include "store/tts_voice_dbm.h"

#include "base/enum_names.h"
#include "store/merge.h"
#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

// Orders up to 100 come from older versions, and mean nothing.
QList<TtsVoice> voicesOf(Connection& c, const Sql& clauses)
{
    // Only the returned copies change, not the table: a stored order of 100 is read as 0, and 101
    // stays 101.
    auto voices = c.select(tables::voice, clauses);
    for (auto& voice : voices) {
        if (voice.customOrder <= 100)
            voice.customOrder = 0;
    }
    return voices;
}

// An empty list gives false, so writing nothing sends no event.
bool isAnyBesidesSystem(const QList<TtsVoice>& voices)
{
    return std::ranges::any_of(voices, [](const TtsVoice& voice) { return voice.api != TtsApi::system; });
}

}

Task<std::optional<TtsVoice>> TtsVoiceDbm::get(QString voiceId) const
{
    return m_database->run([=](Connection& c) {
        const auto voices = voicesOf(c, where("id = ?", voiceId));
        return voices.isEmpty() ? std::nullopt : std::optional(voices.first());
    });
}

Task<QList<TtsVoice>> TtsVoiceDbm::getAllOf(QStringList ids) const
{
    // Ids without a stored voice are left out, so the result can be shorter than the list.
    return m_database->run([=](Connection& c) { return voicesOf(c, where("id IN ?", ids)); });
}

Task<QList<TtsVoice>> TtsVoiceDbm::getsByApi(TtsApi api, std::optional<QString> url) const
{
    auto clauses = where("api = ?", enumName(api));
    // An address that is given but empty still filters; only a missing one returns all voices of
    // the kind.
    if (url)
        clauses += Sql("AND url = ?", *url);
    return m_database->run([=](Connection& c) { return voicesOf(c, clauses + orderBy("display_name, name")); });
}

Task<QList<TtsVoice>> TtsVoiceDbm::getsWithAccount() const
{
    return m_database->run([](Connection& c) {
        auto voices = voicesOf(c, where("api NOT IN ?", QStringList {enumName(TtsApi::system), enumName(TtsApi::http)}));
        // canEdit() is C++ code, so this part of the filter cannot be put into the SQL.
        voices.removeIf([](const TtsVoice& voice) { return !voice.canEdit(); });
        return voices;
    });
}

Task<qint64> TtsVoiceDbm::count() const
{
    return m_database->run([](Connection& c) { return c.countX(tables::voice, where("api = ?", enumName(TtsApi::http))); });
}

Task<qint64> TtsVoiceDbm::upsert(TtsVoice voice) const
{
    // The id is the key and must be set before the write. Only this copy gets it, not the caller's
    // voice.
    voice.fillId();
    voice.customOrder = 0;
    if (voice.voiceType.isEmpty())
        voice.voiceType = QStringLiteral("custom");
    const auto write = [=](Connection& c) { return c.insertOrReplace(tables::voice, voice); };
    return voice.api == TtsApi::http ? m_database->run(write, VoiceEvent {}) : m_database->run(write);
}

Task<> TtsVoiceDbm::upsertAll(QList<TtsVoice> voices, bool reset) const
{
    for (auto& voice : voices) {
        voice.fillId();
        if (reset)
            voice.customOrder = 0;
    }
    // The closure copies the list at this point, so it has to come after the loop that fills in
    // the ids.
    const auto write = [=](Connection& c) { c.insertOrReplace(tables::voice, voices); };
    return isAnyBesidesSystem(voices) ? m_database->run(write, VoiceEvent {}) : m_database->run(write);
}

Task<> TtsVoiceDbm::mergeAll(QList<TtsVoice> voices) const
{
    for (auto& voice : voices) {
        voice.fillId();
        // New voices start outside the user's order. If an incoming voice has order 300 and the
        // stored one 105, it becomes 0 here and 105 again in the last callback below.
        voice.customOrder = 0;
    }
    const auto write = [=](Connection& c) {
        merge(
            c, tables::voice, voices, [](const TtsVoice& voice) { return where("id = ?", voice.id); },
            [](TtsVoice& voice, const TtsVoice& stored) { voice.customOrder = stored.customOrder; });
    };
    return isAnyBesidesSystem(voices) ? m_database->run(write, VoiceEvent {}) : m_database->run(write);
}

Task<> TtsVoiceDbm::resetIds() const
{
    const auto voices = co_await m_database->run([](Connection& c) {
        // All rows are deleted and written again, so a failure halfway must not leave the table
        // empty.
        return c.transaction([&] {
            auto voices = c.select(tables::voice);
            for (auto& voice : voices) {
                voice.fillId();
                voice.customOrder = 0;
            }
            // Rows under their former ids would otherwise remain beside the new ones.
            c.delete_(tables::voice, {});
            // Two old voices may end up with the same id; the later one then replaces the earlier.
            c.insertOrReplace(tables::voice, voices);
            return voices;
        });
    });
    // Whether to send the event depends on the rows read above, so it is fired by hand once the
    // transaction is done.
    if (isAnyBesidesSystem(voices))
        Event::bus().fire(VoiceEvent {});
}

// An order of 100 or less is stored as given but read back as 0.
Task<qint64> TtsVoiceDbm::updateCustomOrder(TtsVoice voice) const
{
    return m_database->execute({"UPDATE voice SET custom_order = ? WHERE id = ?", voice.customOrder, voice.id});
}

Task<qint64> TtsVoiceDbm::deleteAll(QStringList ids) const
{
    return m_database->execute({"DELETE FROM voice WHERE id IN ?", ids});
}

// Removes the voices of the kind under every address, and leaves the accounts in place.
Task<qint64> TtsVoiceDbm::deleteApi(TtsApi api) const
{
    return m_database->execute({"DELETE FROM voice WHERE api = ?", enumName(api)});
}

Task<qint64> TtsVoiceDbm::deleteOnnx(QString url) const
{
    return m_database->execute({"DELETE FROM voice WHERE api = ? AND url = ?", enumName(TtsApi::onnx), url});
}

}
