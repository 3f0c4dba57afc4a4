// The voices of all speech engines.
//
// A voice that the user moved has an order above 100, every other one 0.
#pragma once

#include "model/tts_voice.h"
#include "store/database.h"

#include <QStringList>

namespace reader {

class TtsVoiceDbm {
public:
    explicit TtsVoiceDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    Task<std::optional<TtsVoice>> get(QString voiceId) const;
    // In no order.
    Task<QList<TtsVoice>> getAllOf(QStringList ids) const;
    Task<QList<TtsVoice>> getsByApi(TtsApi api, std::optional<QString> url = std::nullopt) const;
    // The voices that users have made or were given, of the engines that need an account.
    Task<QList<TtsVoice>> getsWithAccount() const;
    // How many HTTP voices the user has.
    Task<qint64> count() const;

    // A voice of the user's, in place of the one with the same id. Returns its row id.
    Task<qint64> upsert(TtsVoice voice) const;
    // `reset` takes them out of the user's order.
    Task<> upsertAll(QList<TtsVoice> voices, bool reset = true) const;
    // Adds voices from somebody's list: stored ones keep their place in the user's order.
    Task<> mergeAll(QList<TtsVoice> voices) const;
    // Gives voices of older versions the ids of today.
    Task<> resetIds() const;

    // These return how many voices changed.
    Task<qint64> updateCustomOrder(TtsVoice voice) const;
    Task<qint64> deleteAll(QStringList ids) const;
    Task<qint64> deleteApi(TtsApi api) const;
    // Deletes the voices of one offline model.
    Task<qint64> deleteOnnx(QString url) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}
