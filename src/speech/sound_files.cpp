/*
 * Gives each pair of voice and text a file name, and fetches the sound where the cache has none.
 * soundOf() hands out one shared result for each name; behind it fetch() looks into the folder,
 * and ask() waits for its turn and makes the request. The coroutines share the Queue and not the
 * SoundFetcher, so they can still end in order after it is gone, when its cancelled token stops
 * them.
 */
#include "speech/sound_files.h"

#include "base/enum_names.h"
#include "settings/cache_folder.h"
#include "settings/trans.h"
#include "speech/busy_services.h"

#include <QCryptographicHash>
#include <QFileInfo>

namespace reader {

namespace {

// Days of listening, but some voices speak in files of any size.
CacheFolder& folder()
{
    static CacheFolder folder(Folder::voice(), 1 << 30);
    return folder;
}

QString nameOf(const SpeechEngine& engine, const TtsVoice& voice, const QString& text)
{
    QCryptographicHash hash(QCryptographicHash::Sha256);
    // The size before each part keeps the borders apart: "ab", "c" and "a", "bc" would otherwise
    // both be hashed as "abc", but are "2ab1c" and "1a2bc".
    for (const QString& part : {enumName(voice.api), engine.soundKey(voice), text}) {
        hash.addData(QByteArray::number(part.size()));
        hash.addData(part.toUtf8());
    }
    return QString::fromLatin1(hash.result().toHex().first(40));
}

}

bool SoundFiles::isSound(const QByteArray& bytes)
{
    // All texts, whatever they say, are made of characters that can be printed.
    const QByteArrayView start = QByteArrayView(bytes).first(std::min<qsizetype>(bytes.size(), 512));
    // An MP3 that begins with "ID3" has control bytes right behind it, while JSON or a page has
    // none but those excepted here. Empty bytes give false as well.
    return std::any_of(start.begin(), start.end(), [](char byte) {
        const auto code = uchar(byte);
        return code < 0x20 && code != '\t' && code != '\n' && code != '\r' && code != '\f' && code != 0x1b;
    });
}

QString SoundFiles::pathOf(const QString& name) { return folder().filePath(name); }

Deferred<QString> SoundFetcher::soundOf(std::shared_ptr<SpeechEngine> engine, const TtsVoice& voice, const QString& text)
{
    const QString name = nameOf(*engine, voice, text);
    const auto known = m_sounds.constFind(name);
    if (known != m_sounds.cend()) {
        bool hasFailed = false;
        // Only a finished result is examined: await_resume() rethrows its failure. One that is
        // still under way is shared as it is.
        if (known->isDone()) {
            try {
                known->operator co_await().await_resume();
                // The user may have emptied the cache.
                hasFailed = !QFileInfo::exists(SoundFiles::pathOf(name));
            } catch (...) {
                hasFailed = true;
            }
        }
        if (!hasFailed)
            return *known;
    }
    const auto sound = share<QString>(fetch(m_queue, std::move(engine), voice, text, name));
    m_sounds.insert(name, sound);
    return sound;
}

void SoundFetcher::drop(const QString& name)
{
    m_sounds.remove(name);
    // If the file stayed, fetch() would find it and give the same damaged sound again.
    QFile::remove(SoundFiles::pathOf(name));
}

// The number of failures is the voice's count from before the wait. Say three texts queue at 0 and
// the first fails: the count is 1, so the other two rethrow its error without a request. A text
// that comes later brings 1 along and is asked for.
Task<QByteArray> SoundFetcher::ask(
    std::shared_ptr<Queue> queue, std::shared_ptr<SpeechEngine> engine, TtsVoice voice, QString text, int failures)
{
    // Held until the coroutine ends, so the next request starts only after this one.
    const auto turn = co_await queue->requests.turn();
    queue->cancel.throwIfCancelled();
    if (const auto& before = queue->failures[voice.id]; before.count != failures)
        std::rethrow_exception(before.last);
    try {
        const QByteArray sound = co_await BusyServices::audio(engine, voice, text, queue->cancel);
        queue->cancel.throwIfCancelled();
        if (!SoundFiles::isSound(sound))
            throw Error(Trans::tr(QStringLiteral("tts_loadError")));
        co_return sound;
    } catch (...) {
        // Looked up anew, as the hash may have grown during the request and moved its entries.
        auto& failed = queue->failures[voice.id];
        ++failed.count;
        failed.last = std::current_exception();
        throw;
    }
}

Task<QString> SoundFetcher::fetch(
    std::shared_ptr<Queue> queue, std::shared_ptr<SpeechEngine> engine, TtsVoice voice, QString text, QString name)
{
    // The size is 0 for a missing file too, so both missing and empty ones are fetched.
    if (QFileInfo(SoundFiles::pathOf(name)).size() > 0)
        co_return name;
    const QByteArray sound = co_await ask(queue, engine, voice, text, queue->failures[voice.id].count);
    // Writing to the disk is left to the pool, and the name is given only once the file is there.
    co_await runOnPool([=] { folder().store(name, sound); });
    co_return name;
}

}
