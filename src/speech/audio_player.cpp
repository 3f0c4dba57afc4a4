/*
 * Plays sounds through libmpv without blocking the object's thread: the handle is made on the
 * pool, requests are asynchronous, and answers arrive as events that readEvents takes up. Each
 * sound gets a rising number that travels with its load command; the reply ties it to the player's
 * playlist entry, and later events find the sound by that entry. Commands and properties are
 * dropped while there is no handle, so ready has to finish first. A timer asks for position and
 * duration, and their replies update the fields.
 */
#include "speech/audio_player.h"

#include "base/network_utils.h"
#include "speech/mpv_library.h"

#include <QPointer>

#include <cmath>

namespace reader {

namespace {

using namespace std::chrono_literals;

// What a reply belongs to. Sounds have their number.
enum Reply : quint64 { none = 1ull << 32, position, duration, firstDuration, loudness, playlist };

// The caller owns the handle and has to end it with terminate_destroy.
mpv_handle* makeHandle(const MpvLibrary& mpv, const QString& output)
{
    mpv_handle* const handle = mpv.create();
    // Null in a locale that writes numbers otherwise.
    if (!handle)
        throw Error(QStringLiteral("libmpv can't start"));
    // Set before initialize, because options such as "config" have no effect after it.
    const std::pair<const char*, QByteArray> options[] = {
        {"config", "no"},
        {"load-scripts", "no"},
        // Otherwise an address that fails is handed to another program.
        {"ytdl", "no"},
        // Covers would open a window.
        {"vid", "no"},
        {"sid", "no"},
        {"terminal", "no"},
        {"idle", "yes"},
        {"input-default-bindings", "no"},
        {"input-media-keys", "no"},
        {"load-unsafe-playlists", "no"},
        {"prefetch-playlist", "yes"},
        // Otherwise the end of a sound is lost when the next one comes late. No gap is heard either way.
        {"gapless-audio", "no"},
        {"network-timeout", "20"},
        {"audio-client-name", "reader"},
        {"ao", output.toUtf8()},
    };
    // Some builds of mpv lack some of these, and what they are for.
    for (const auto& [name, value] : options) {
        // An empty output leaves the choice to the player. Errors are ignored on purpose of the
        // note above.
        if (!value.isEmpty())
            mpv.set_option_string(handle, name, value.constData());
    }
    if (const int error = mpv.initialize(handle); error < 0) {
        mpv.terminate_destroy(handle);
        throw Error(QString::fromUtf8(mpv.error_string(error)));
    }
    return handle;
}

// Texts as a list: commands and headers hold commas and blanks. The player copies what it is given.
class TextNodes {
public:
    explicit TextNodes(const QStringList& texts)
    {
        for (const QString& text : texts)
            m_texts += text.toUtf8();
        for (QByteArray& text : m_texts) {
            mpv_node node;
            node.format = MPV_FORMAT_STRING;
            node.u.string = text.data();
            m_nodes.push_back(node);
        }
        // The address is taken after the last push_back, as growing the vector moves its nodes.
        m_list = {.num = int(m_nodes.size()), .values = m_nodes.data(), .keys = nullptr};
        m_node.format = MPV_FORMAT_NODE_ARRAY;
        m_node.u.list = &m_list;
    }
    // The nodes point into this object's own members, so a copy would point into the original.
    Q_DISABLE_COPY_MOVE(TextNodes)

    mpv_node* node() { return &m_node; }

private:
    // Owns the bytes that the nodes point to.
    QList<QByteArray> m_texts;
    std::vector<mpv_node> m_nodes;
    mpv_node_list m_list;
    mpv_node m_node;
};

}

AudioPlayer::AudioPlayer()
{
    m_clock.setInterval(250ms);
    m_clock.callOnTimeout(this, &AudioPlayer::poll);
    // Each call of measure starts this anew. After a second without one it fires, and setFilters,
    // finding it inactive, leaves the loudness filter out.
    m_measuring.setSingleShot(true);
    m_measuring.setInterval(1s);
    m_measuring.callOnTimeout(this, &AudioPlayer::setFilters);
}

AudioPlayer::~AudioPlayer()
{
    if (!m_handle)
        return;
    // Taken away before anything else, since the player's threads would otherwise reach for an
    // object that is gone. The job below captures the library and the handle, not this object.
    m_mpv->set_wakeup_callback(m_handle, nullptr, nullptr);
    // Ending the player waits for the sound device.
    QThreadPool::globalInstance()->start([mpv = m_mpv, handle = m_handle] { mpv->terminate_destroy(handle); });
}

Task<> AudioPlayer::ready()
{
    if (m_handle)
        co_return;
    const auto load = [](QPointer<AudioPlayer> self) -> Task<> {
        // The output is copied before the work moves to the pool.
        const auto [mpv, handle] = co_await runOnPool([output = output] {
            const MpvLibrary& mpv = MpvLibrary::load();
            return std::pair(&mpv, makeHandle(mpv, output));
        });
        // The object may have been destroyed during loading; nobody else then owns the new handle.
        if (!self)
            co_return mpv->terminate_destroy(handle);
        // Comes before setUp, which calls the library through it.
        self->m_mpv = mpv;
        self->setUp(handle);
    };
    co_await m_load.run([=, self = QPointer(this)] { return load(self); });
}

void AudioPlayer::setUp(mpv_handle* handle)
{
    m_handle = handle;
    m_mpv->request_log_messages(handle, "error");
    // Called on the player's threads, and never after the destructor has taken it away.
    m_mpv->set_wakeup_callback(
        handle,
        [](void* player) {
            // Only queues the reading: the library must not be called from inside its wakeup
            // callback.
            QMetaObject::invokeMethod(static_cast<AudioPlayer*>(player), &AudioPlayer::readEvents, Qt::QueuedConnection);
        },
        this);
    // Applies a pitch that was set before there was a handle.
    setFilters();
}

void AudioPlayer::readEvents()
{
    // One wakeup can stand for several events, so the queue is emptied. An event's data holds only
    // until the next wait_event, so handle must copy what it keeps. The handle is checked each
    // round.
    while (m_handle) {
        // The timeout of 0 makes this return at once.
        const mpv_event& event = *m_mpv->wait_event(m_handle, 0);
        if (event.event_id == MPV_EVENT_NONE)
            return;
        handle(event);
    }
}

void AudioPlayer::handle(const mpv_event& event)
{
    switch (event.event_id) {
    case MPV_EVENT_START_FILE:
        m_current = static_cast<mpv_event_start_file*>(event.data)->playlist_entry_id;
        m_hasBegun = false;
        m_position = m_duration = 0;
        break;
    case MPV_EVENT_PLAYBACK_RESTART:
        // Also comes after a seek; begin lets only the first one of a file through.
        begin(m_current);
        break;
    case MPV_EVENT_END_FILE: {
        const auto& end = *static_cast<mpv_event_end_file*>(event.data);
        // Forgets the entry; 0 means that it belongs to no sound.
        const int sound = m_sounds.take(end.playlist_entry_id);
        // The address turned out to be a playlist, whose entries take its place. With a first id
        // of 7 and a count of 3 these are 7, 8 and 9. A single entry inherits the sound's number;
        // several are first asked for by address, to be joined in openParts.
        if (sound != 0 && end.reason == MPV_END_FILE_REASON_REDIRECT) {
            m_parts = {sound, end.playlist_insert_id, end.playlist_insert_num_entries};
            if (m_parts.count == 1)
                m_sounds.insert(m_parts.first, sound);
            else
                m_mpv->get_property_async(m_handle, Reply::playlist, "playlist", MPV_FORMAT_NODE);
        }
        // A stopped sound isn't reported as ended, and a redirected one goes on under its number.
        if (sound == 0 || end.reason == MPV_END_FILE_REASON_STOP || end.reason == MPV_END_FILE_REASON_REDIRECT)
            break;
        const bool hasFailed = end.reason == MPV_END_FILE_REASON_ERROR;
        // The player would go on with the next sound.
        if (hasFailed)
            command({QStringLiteral("stop")});
        // An empty text means that the sound played to its end.
        emit ended(sound, hasFailed ? QString::fromUtf8(m_mpv->error_string(end.error)) : QString());
        break;
    }
    case MPV_EVENT_COMMAND_REPLY: {
        const auto& result = static_cast<mpv_event_command*>(event.data)->result;
        // Only numbers from 1 to below 2^32 are sounds. 0 and the Reply values belong to other
        // requests.
        if (event.reply_userdata == 0 || event.reply_userdata >= Reply::none)
            break;
        // A load that was refused gets no playlist entry, so no end event would follow.
        if (event.error < 0) {
            emit ended(int(event.reply_userdata), QString::fromUtf8(m_mpv->error_string(event.error)));
            break;
        }
        // Remembers which entry plays the sound; without this its events couldn't be matched.
        for (int i = 0; result.format == MPV_FORMAT_NODE_MAP && i < result.u.list->num; ++i) {
            if (qstrcmp(result.u.list->keys[i], "playlist_entry_id") == 0)
                m_sounds.insert(result.u.list->values[i].u.int64, int(event.reply_userdata));
        }
        break;
    }
    case MPV_EVENT_GET_PROPERTY_REPLY: {
        const auto& property = *static_cast<mpv_event_property*>(event.data);
        if (event.reply_userdata == Reply::playlist && event.error >= 0 && property.data) {
            openParts(*static_cast<mpv_node*>(property.data));
            break;
        }
        // This reply is what announces a sound, so listeners to began find the duration already
        // set. When the player knows no duration, the sound is announced all the same.
        const bool isFirst = event.reply_userdata == Reply::firstDuration;
        if (isFirst && event.error >= 0 && property.data)
            m_duration = *static_cast<double*>(property.data);
        if (const int sound = soundOf(m_current); isFirst && sound != 0)
            emit began(sound);
        // A failed poll keeps the last known values.
        if (isFirst || event.error < 0 || !property.data)
            break;
        if (event.reply_userdata == Reply::position) {
            m_position = *static_cast<double*>(property.data);
            emit moved();
        } else if (event.reply_userdata == Reply::duration) {
            m_duration = *static_cast<double*>(property.data);
        } else if (event.reply_userdata == Reply::loudness) {
            // The filter has one value. Asking for it by its name crashes the library.
            const auto& values = *static_cast<mpv_node*>(property.data);
            // The filter hasn't measured anything yet.
            if (values.format != MPV_FORMAT_NODE_MAP || values.u.list->num == 0)
                break;
            const mpv_node& level = values.u.list->values[0];
            // From what can hardly be heard to full volume.
            const double decibel = level.format == MPV_FORMAT_STRING ? QByteArray(level.u.string).toDouble() : -100;
            // 0 dB gives 1, -25 dB gives 0.5, and -50 dB or less gives 0. Silence is measured as
            // minus infinity, which isn't finite and so gives 0 too.
            m_loudness = std::isfinite(decibel) ? std::clamp(1 + decibel / 50, 0., 1.) : 0;
            emit measured();
        }
        break;
    }
    case MPV_EVENT_LOG_MESSAGE:
        // Addresses may hold a key.
        qInfo().noquote() << "player:" << static_cast<mpv_event_log_message*>(event.data)->prefix << "reports an error";
        break;
    default:
        break;
    }
}

// Asks for the duration once per file; the reply then emits began.
void AudioPlayer::begin(qint64 entry)
{
    if (m_hasBegun || entry != m_current || soundOf(entry) == 0)
        return;
    m_hasBegun = true;
    m_mpv->get_property_async(m_handle, Reply::firstDuration, "duration", MPV_FORMAT_DOUBLE);
}

void AudioPlayer::command(const QStringList& words, quint64 reply)
{
    if (!m_handle)
        return;
    TextNodes command(words);
    m_mpv->command_node_async(m_handle, reply, command.node());
}

void AudioPlayer::set(const char* property, const QString& value)
{
    QByteArray text = value.toUtf8();
    // For a string the player expects the address of a pointer to the text, not the text itself.
    char* data = text.data();
    if (m_handle)
        m_mpv->set_property_async(m_handle, Reply::none, property, MPV_FORMAT_STRING, &data);
}

// As one sound, which has a length and places of its own.
void AudioPlayer::openParts(const mpv_node& playlist)
{
    // Other sounds have come since.
    if (m_parts.sound != m_count || playlist.format != MPV_FORMAT_NODE_ARRAY)
        return;
    // Keeps the entries that came from the redirect and writes each with its length in bytes: an
    // address of 30 bytes becomes "%30%" and the address. Semicolons or commas inside it then
    // don't count as separators.
    QStringList parts;
    for (int i = 0; i < playlist.u.list->num; ++i) {
        const mpv_node& entry = playlist.u.list->values[i];
        qint64 id = 0;
        QString address;
        for (int j = 0; entry.format == MPV_FORMAT_NODE_MAP && j < entry.u.list->num; ++j) {
            const mpv_node& value = entry.u.list->values[j];
            if (qstrcmp(entry.u.list->keys[j], "id") == 0 && value.format == MPV_FORMAT_INT64)
                id = value.u.int64;
            else if (qstrcmp(entry.u.list->keys[j], "filename") == 0 && value.format == MPV_FORMAT_STRING)
                address = QString::fromUtf8(value.u.string);
        }
        // A list from the network names no files.
        if (id >= m_parts.first && id < m_parts.first + m_parts.count && NetworkUtils::getBaseUrl(address))
            parts += u'%' + QString::number(address.toUtf8().size()) + u'%' + address;
    }
    // Replaces the single entries, and keeps the number, so that callers see the sound they asked
    // for.
    load(u"edl://"_qs + parts.join(u';'), "replace", m_parts.sound);
}

void AudioPlayer::load(const QString& url, const char* how, int sound)
{
    // The number comes back with the command's reply, where handle links it to the entry.
    command({QStringLiteral("loadfile"), url, QString::fromLatin1(how)}, quint64(sound));
    m_clock.start();
}

int AudioPlayer::load(const QString& url, const char* how)
{
    // m_count is thus the number of the newest sound, which openParts uses to notice that it is
    // late.
    load(url, how, ++m_count);
    return m_count;
}

int AudioPlayer::play(const Sound& sound, bool isPaused)
{
    // Headers and pause go ahead of the load, so that they hold when the address is opened. Sounds
    // appended later are requested with the same headers.
    if (m_handle) {
        TextNodes headers(sound.headers);
        m_mpv->set_property_async(m_handle, Reply::none, "http-header-fields", MPV_FORMAT_NODE, headers.node());
    }
    // Cleared at once, so that the old sound's values don't show until the new file starts.
    m_position = m_duration = 0;
    setPaused(isPaused);
    return load(sound.url, "replace");
}

// Waits behind what is playing, or starts if nothing is.
int AudioPlayer::append(const QString& url) { return load(url, "append-play"); }

void AudioPlayer::stop()
{
    // No more polls are needed; the next load starts the clock again.
    m_clock.stop();
    command({QStringLiteral("stop")});
}

void AudioPlayer::setPaused(bool isPaused)
{
    // Kept here as well, because poll and measure ask nothing during a pause.
    m_isPaused = isPaused;
    set("pause", isPaused ? QStringLiteral("yes") : QStringLiteral("no"));
}

void AudioPlayer::setSpeed(double speed) { set("speed", QString::number(std::clamp(speed, 0.1, 10.))); }
void AudioPlayer::setVolume(double volume) { set("volume", QString::number(std::clamp(volume, 0., 100.))); }
// Repeats the whole playlist, appended sounds included.
void AudioPlayer::setLooping(bool isLooping) { set("loop-playlist", isLooping ? QStringLiteral("inf") : QStringLiteral("no")); }

void AudioPlayer::setPitch(double pitch)
{
    if (pitch == m_pitch)
        return;
    // Kept even without a handle; setUp applies it later.
    m_pitch = pitch;
    setFilters();
}

// Writes the whole filter chain each time, since "af" replaces what was there. With a pitch of 1
// and no measuring the text is empty, which removes all filters.
void AudioPlayer::setFilters()
{
    QStringList filters;
    if (m_pitch != 1)
        filters += u"@pitch:rubberband=pitch-scale=%1"_qs.arg(std::clamp(m_pitch, 0.25, 4.));
    // The label "loudness" is the name under which measure asks for the result.
    if (m_measuring.isActive())
        filters
            += QStringLiteral("@loudness:lavfi=[astats=metadata=1:reset=1:measure_perchannel=none:measure_overall=RMS_level]");
    set("af", filters.join(u','));
}

void AudioPlayer::seek(double position)
{
    // A negative absolute position would count from the end of the sound, so it becomes 0.
    command({QStringLiteral("seek"), QString::number(std::max(position, 0.)), QStringLiteral("absolute+exact")});
}

void AudioPlayer::measure()
{
    // Noted before the start below makes the timer active. setFilters has to come after it,
    // because it adds the loudness filter only while the timer runs.
    const bool isNew = !m_measuring.isActive();
    m_measuring.start();
    if (isNew)
        setFilters();
    // The level arrives later with the measured signal. Callers who want a steady reading have to
    // call again within a second, or the filter is removed.
    if (m_handle && !m_isPaused)
        m_mpv->get_property_async(m_handle, Reply::loudness, "af-metadata/loudness", MPV_FORMAT_NODE);
}

void AudioPlayer::poll()
{
    // Nothing moves during a pause, so the last values still hold.
    if (!m_handle || m_isPaused)
        return;
    m_mpv->get_property_async(m_handle, Reply::duration, "duration", MPV_FORMAT_DOUBLE);
    m_mpv->get_property_async(m_handle, Reply::position, "time-pos", MPV_FORMAT_DOUBLE);
}

}
