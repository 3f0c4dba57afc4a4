/*
 * Shows the TtsService on the session bus as an MPRIS player. Calls from the desktop reach the two
 * adaptors, which pass them on to the service and keep no state themselves. In the other direction
 * the service's signals lead to tell(), which reads the changed properties from MprisPlayer and
 * sends them out, and to followSound(), which reports jumps. MPRIS counts in microseconds and the
 * service in seconds, so times are converted in the adaptors and in Seeked.
 */
#include "speech/player_controls.h"

#include "settings/prefs_read_control.h"
#include "settings/trans.h"
#include "speech/tts_service.h"

#include <QDBusConnection>
#include <QDBusMessage>

namespace reader {

namespace {

// Being 64 bits wide, it makes the products so too: an int would overflow after 2147 seconds, some
// 35 minutes.
constexpr qlonglong kSecond = 1'000'000;
const auto path = QStringLiteral("/org/mpris/MediaPlayer2");
const auto name = QStringLiteral("org.mpris.MediaPlayer2.reader");

}

PlayerControls::PlayerControls(TtsService& service) : m_service(service)
{
    // As children of this object the adaptors are deleted with it, and Qt finds them there when
    // the object is registered.
    new MprisRoot(this, service);
    new MprisPlayer(this, service);
    connect(&service, &TtsService::stateChanged, this, [this] { tell({QStringLiteral("PlaybackStatus")}); });
    const auto tellChapter = [this] {
        tell({QStringLiteral("Metadata"), QStringLiteral("CanGoNext"), QStringLiteral("CanGoPrevious")});
    };
    connect(&service, &TtsService::namesChanged, this, tellChapter);
    connect(&service, &TtsService::placeChanged, this, &PlayerControls::followSound);
}

// Panels count the seconds themselves, until they are told of a jump.
void PlayerControls::followSound()
{
    // The exchange leaves the new value in the member and gives the old one for the comparison.
    const int duration = std::exchange(m_duration, m_service.duration());
    if (duration != m_duration)
        tell({QStringLiteral("Metadata")});
    const int position = std::exchange(m_position, m_service.position());
    // From second 10 to 11 nothing is sent; from 10 to 40 panels are told 40'000'000. Steps of up
    // to 3 seconds either way count as ordinary playing.
    if (std::abs(position - m_position) > 3)
        emit findChild<MprisPlayer*>()->Seeked(m_position * kSecond);
}

void PlayerControls::setVisible(bool isVisible)
{
    QDBusConnection bus = QDBusConnection::sessionBus();
    // Without a bus m_isVisible stays as it was, so that a later call can try again.
    if (m_isVisible == isVisible || !bus.isConnected())
        return;
    m_isVisible = isVisible;
    if (isVisible) {
        // The object comes before the name, and goes after it: whoever sees the name on the bus
        // finds something behind it.
        bus.registerObject(path, this);
        bus.registerService(name);
    } else {
        bus.unregisterService(name);
        bus.unregisterObject(path);
    }
}

void PlayerControls::tell(const QStringList& properties)
{
    if (!m_isVisible)
        return;
    const auto* player = findChild<MprisPlayer*>();
    QVariantMap values;
    // The values are read by name, so these must match the Q_PROPERTY names in MprisPlayer.
    // Another name would give an invalid value.
    for (const QString& property : properties)
        values.insert(property, player->property(property.toLatin1().constData()));
    QDBusMessage signal = QDBusMessage::createSignal(
        path, QStringLiteral("org.freedesktop.DBus.Properties"), QStringLiteral("PropertiesChanged"));
    // The interface, its new values, and the list of properties that changed without a value being
    // sent, which is empty here.
    signal.setArguments({QStringLiteral("org.mpris.MediaPlayer2.Player"), values, QStringList()});
    QDBusConnection::sessionBus().send(signal);
}

QString MprisRoot::identity() const { return Trans::tr(QStringLiteral("common_appName")); }
void MprisRoot::Raise() { emit m_service.windowWanted(); }

QString MprisPlayer::status() const
{
    switch (m_service.state()) {
    case TtsService::State::playing:
        return QStringLiteral("Playing");
    case TtsService::State::paused:
        return QStringLiteral("Paused");
    case TtsService::State::stopped:
        break;
    }
    return QStringLiteral("Stopped");
}

double MprisPlayer::rate() const { return PrefsReadControl::speechSpeed(); }

void MprisPlayer::setRate(double rate)
{
    // Zero and less are ignored; other rates are brought into range, so that 5 becomes 3 and 0.2
    // becomes 0.5.
    if (rate > 0)
        PrefsReadControl::speechSpeed.set(std::clamp(rate, minimumRate(), maximumRate()));
}

QVariantMap MprisPlayer::metadata() const
{
    const BookPtr book = m_service.book();
    if (!book)
        return {};
    // The index is kept from being negative because a D-Bus object path may not contain a minus
    // sign.
    QVariantMap data {
        {QStringLiteral("mpris:trackid"),
            QVariant::fromValue(QDBusObjectPath(u"/reader/chapter/%1"_qs.arg(std::max(m_service.chapterIndex(), 0))))},
        {QStringLiteral("xesam:title"), m_service.chapterTitle()},
        {QStringLiteral("xesam:album"), m_service.bookName()},
        {QStringLiteral("xesam:artist"), QStringList {book->author}},
    };
    // Left out while the duration isn't known, rather than told as 0.
    if (m_service.duration() > 0)
        data.insert(QStringLiteral("mpris:length"), m_service.duration() * kSecond);
    // The user's own cover goes first. Only web addresses are passed on; for other covers the
    // entry is missing.
    if (const QString cover = book->customCoverUrl.isEmpty() ? book->coverUrl : book->customCoverUrl; cover.startsWith(u"http"))
        data.insert(QStringLiteral("mpris:artUrl"), cover);
    return data;
}

qlonglong MprisPlayer::position() const { return m_service.position() * kSecond; }
// Of 10 chapters the last has index 9, and 10 < 10 is false.
bool MprisPlayer::canGoNext() const { return m_service.chapterIndex() + 1 < m_service.chapterCount(); }
bool MprisPlayer::canGoPrevious() const { return m_service.chapterIndex() > 0; }

void MprisPlayer::Next() { m_service.nextChapter(); }
void MprisPlayer::Previous() { m_service.previousChapter(); }
void MprisPlayer::Pause() { m_service.pause(); }
void MprisPlayer::PlayPause() { m_service.toggle(); }
// Some desktops send it when a headset is unplugged.
void MprisPlayer::Stop() { m_service.pause(); }
void MprisPlayer::Play() { m_service.play(); }
// Parts of a second are cut off towards zero: 1'500'000 skips 1 second, and less than 1'000'000
// either way skips none.
void MprisPlayer::Seek(qlonglong offset) { m_service.skip(int(offset / kSecond)); }

void MprisPlayer::SetPosition(const QDBusObjectPath&, qlonglong position)
{
    // The service seeks by fraction: 30'000'000 in a sound of 120 seconds gives 30 / 120 = 0.25.
    // Without a duration there is nothing to divide by, and the call is ignored.
    if (m_service.duration() > 0)
        m_service.seek(double(position) / double(kSecond) / m_service.duration());
}

}
