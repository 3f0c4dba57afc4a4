#include "speech/audio_reading.h"

#include "base/connectivity_manager.h"
#include "base/network_utils.h"
#include "books/book_on_read.h"
#include "books/stored_book_props.h"
#include "net/hosts.h"
#include "net/own_ports.h"
#include "rules/analyze_url.h"
#include "rules/media_headers.h"
#include "rules/rule_limits.h"
#include "rules/source_pool.h"
#include "settings/trans.h"
#include "store/chapter_content_dbm.h"
#include "store/dbm.h"

#include <QHostInfo>

namespace reader {

namespace {

using namespace std::chrono_literals;

constexpr int kAttempts = 3;
constexpr auto kRetry = 2s;
// A sound that ends so many seconds too early was cut off.
constexpr double kMissingEnd = 10;

QString pageOf(const Chapter& chapter) { return NetworkUtils::getAbsoluteURL(chapter.bookUrl, chapter.url, false); }

// Servers in the local network, closed to sources so far, to which the player would go: it doesn't ask.
QList<LocalServer> closedServers(const QUrl& url)
{
    QList<LocalServer> servers;
    for (const QHostAddress& address : QHostInfo::fromName(url.host()).addresses()) {
        const LocalServer server {url.host(), url.port(url.scheme() == u"https" ? 443 : 80), address.toString()};
        if (hosts::isLocal(server.address) && !SourceHosts::mayShow(server))
            servers += server;
    }
    return servers;
}

// An address as sources write it, with headers in its options. It may be one on the page.
AudioPlayer::Sound soundAt(const QString& page, const QString& address, const MediaHeaders& headers)
{
    const RuleLimits limits(10s);
    const AnalyzeUrl url(NetworkUtils::getAbsoluteURL(page, address, false), {.isLink = true});
    // The player would open files and devices too.
    if (!NetworkUtils::getBaseUrl(url.url) || ownPorts::has(QUrl(url.url).port()))
        throw Error(Trans::tr(QStringLiteral("tts_audioError")));
    AudioPlayer::Sound sound {url.url};
    // The player would take the source's logins along to wherever a server sends it.
    for (const auto& [name, value] : headers.withoutLogins(url.url, url.headerMap)) {
        if (!name.contains(u'\n') && !value.contains(u'\n'))
            sound.headers += name + u": "_qs + value;
    }
    // As browsers do. It stays with the request when a server sends it on, and the program's own server answers no players.
    sound.headers += u"Sec-Fetch-Dest: audio"_qs;
    return sound;
}

Error cantPlay() { return Error(Trans::tr(QStringLiteral("tts_audioError"))); }

}

struct AudioReading::Run {
    bool isActive = true;
    int sound = 0;
    Deferred<> began;
    Deferred<QString> ended;

    void end()
    {
        isActive = false;
        began.resolve();
        ended.resolve(QString());
    }
};

AudioReading::AudioReading(BookPtr book) : m_book(std::move(book))
{
    connect(&m_player, &AudioPlayer::moved, this, &AudioReading::report);
    connect(&m_player, &AudioPlayer::began, this, [this](int sound) {
        if (m_run && m_run->sound == sound)
            m_run->began.resolve();
    });
    connect(&m_player, &AudioPlayer::ended, this, [this](int sound, const QString& error) {
        if (!m_run || m_run->sound != sound)
            return;
        m_run->began.resolve();
        m_run->ended.resolve(error);
    });
}

AudioReading::~AudioReading() { endRun(); }

void AudioReading::read(int chapter, double progress)
{
    m_isPaused = false;
    // The player has the sound already, unless the user wants the chapter anew.
    if (m_run && !isWaiting() && chapter == m_chapter && m_player.duration() > 0 && !m_book->chapters[chapter]->isOutdated)
        return begin(progress);
    endRun();
    m_run = std::make_shared<Run>();
    start(run(m_run, chapter, progress), QStringLiteral("play an audio book"));
}

void AudioReading::endRun()
{
    if (const RunPtr run = std::exchange(m_run, nullptr)) {
        run->end();
        m_player.stop();
        setWaiting(false);
    }
}

void AudioReading::stop()
{
    endRun();
    m_position = m_duration = 0;
}

void AudioReading::pause()
{
    if (isWaiting())
        return endRun();
    m_isPaused = true;
    m_player.setPaused(true);
}

bool AudioReading::resume()
{
    if (!m_run)
        return false;
    m_isPaused = false;
    m_player.setPaused(false);
    return true;
}

Task<> AudioReading::run(RunPtr run, int chapter, double progress)
{
    std::exception_ptr error;
    try {
        for (; run->isActive && chapter < m_book->chapters.size(); ++chapter) {
            co_await play(run, chapter, progress);
            progress = 0;
        }
    } catch (...) {
        error = std::current_exception();
    }
    if (!run->isActive)
        co_return;
    endRun();
    if (error)
        emit failed(error);
    else
        emit finished();
}

Task<std::optional<AudioPlayer::Sound>> AudioReading::soundOf(RunPtr run, int index)
{
    const ChapterPtr chapter = m_book->chapters[index];
    if (chapter->isVolume)
        co_return std::nullopt;
    const BookPtr book = m_book;
    for (int attempt = 1;; ++attempt) {
        co_await BookOnRead::api_getChapterContent(book, chapter);
        QString address = chapter->content.value_or(QString());
        // The processed text may have other characters in it.
        if (address.isEmpty()) {
            if (const auto stored = co_await Dbm::content().get(chapter->url, chapter->bookUrl))
                address = stored->content;
        }
        if (!run->isActive)
            co_return std::nullopt;
        if (!address.trimmed().isEmpty()) {
            const BookSourcePtr source = co_await BookProps::getBookSource(book);
            const QString page = pageOf(*chapter);
            const MediaHeaders headers = co_await MediaHeaders::of(source, page);
            const auto sound = co_await runOnPool([=] { return soundAt(page, address, headers); }, &sourcePool());
            const auto closed = co_await runOnPool([url = QUrl(sound.url)] { return closedServers(url); });
            for (const LocalServer& server : closed) {
                if (!co_await SourceHosts::askFor(SourceHosts(source.get()), server))
                    throw cantPlay();
            }
            co_return AudioPlayer::Sound(sound);
        }
        if (chapter->content)
            co_return std::nullopt;
        if (attempt >= kAttempts && ConnectivityManager::instance().isOnline()) {
            // It may have another address by now: the next press finds it there.
            start(BookOnRead::findMoved(book->bookUrl), QStringLiteral("looking for a chapter that has moved"));
            throw Error(Trans::tr(QStringLiteral("empty_message_error")));
        }
        co_await sleepFor(kRetry);
        co_await ConnectivityManager::instance().waitUntilOnline();
    }
}

Task<> AudioReading::play(RunPtr run, int chapter, double progress)
{
    if (std::exchange(m_chapter, chapter) != chapter)
        m_position = m_duration = 0;
    m_end = 0;
    emit chapterBegan(chapter, nullptr);
    double position = -1;
    for (int attempt = 1; run->isActive; ++attempt) {
        setWaiting(true);
        const auto sound = co_await soundOf(run, chapter);
        if (!run->isActive || !sound)
            co_return;
        co_await m_player.ready();
        if (!run->isActive)
            co_return;
        applyManner();
        run->began = {};
        run->ended = {};
        // Silent until it stands at its place.
        run->sound = m_player.play(*sound, true);
        co_await run->began;
        if (!run->isActive)
            co_return;
        if (!run->ended.isDone())
            begin(position > 0 && m_player.duration() > 0 ? position / m_player.duration() : progress);
        const QString problem = co_await run->ended;
        if (!run->isActive)
            co_return;
        // A connection that breaks looks like the end.
        const double reached = m_player.position(), end = m_end > 0 ? m_end : m_player.duration();
        const bool isWhole = end <= 0 || reached >= end - kMissingEnd || reached <= position + 1;
        if (problem.isEmpty() && isWhole)
            co_return;
        // A sound that is damaged ends at the same place again.
        if (reached > position + 1)
            attempt = 1;
        position = std::max(position, reached);
        const bool isOnline = ConnectivityManager::instance().isOnline();
        if (attempt >= kAttempts && isOnline)
            throw cantPlay();
        setWaiting(true);
        // Some sites' addresses are good for a day.
        if (isOnline && attempt == 1)
            co_await ChapterOnRead::clearCache(m_book->chapters[chapter]);
        co_await sleepFor(kRetry);
        co_await ConnectivityManager::instance().waitUntilOnline();
    }
}

void AudioReading::begin(double progress)
{
    const double duration = m_duration = m_player.duration();
    double beginning = double(BookProps::ttsSkipBeginning(*m_book)), ending = double(BookProps::ttsSkipEnding(*m_book));
    if (beginning + ending >= duration)
        beginning = ending = 0;
    m_end = ending > 0 ? duration - ending : 0;
    const double position = progress > 0 ? progress * duration : beginning;
    // The player may still be on its way to the former place.
    if (position > 0 || m_player.position() > 0 || m_position > 0)
        m_player.seek(position);
    m_position = position;
    m_player.setPaused(m_isPaused);
    setWaiting(false);
    emit moved(duration > 0 ? position / duration : 0, duration > 0 ? position / duration : 0, QString());
}

void AudioReading::report()
{
    const double duration = m_player.duration();
    if (!m_run || isWaiting() || m_isPaused || duration <= 0)
        return;
    m_duration = duration;
    m_position = m_player.position();
    const double progress = std::clamp(m_position / duration, 0., 1.);
    emit moved(progress, progress, QString());
    if (m_end <= 0 || m_player.position() < m_end || !m_run)
        return;
    // The next chapter may take a while to come.
    m_player.setPaused(true);
    m_run->ended.resolve(QString());
}

void AudioReading::skip(int seconds)
{
    const double position = m_position + seconds;
    if (position >= m_duration && m_chapter + 1 < m_book->chapters.size())
        return read(m_chapter + 1, 0);
    // Not quite the beginning, which may be left out.
    m_position = std::clamp(position, 0.01, std::max(m_duration - 1, 0.01));
    read(m_chapter, m_position / m_duration);
}

}
