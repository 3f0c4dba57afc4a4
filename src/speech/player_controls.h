// The desktop's controls of media players: keys, headsets, the panel of the shell and the lock screen (MPRIS).
#pragma once

#include <QDBusAbstractAdaptor>
#include <QDBusObjectPath>
#include <QVariantMap>

namespace reader {

class TtsService;

// The object that is put on the bus. It has no D-Bus interface of its own: MprisRoot and
// MprisPlayer, its children, bring one each. It also keeps what was last announced, to tell a jump
// from the usual passing of time.
class PlayerControls : public QObject {
    Q_OBJECT

public:
    // The service is kept by reference here and in both adaptors, so it has to outlive them.
    explicit PlayerControls(TtsService& service);
    // Only while there is a book: other players' controls stay reachable.
    void setVisible(bool isVisible);

private:
    // Takes names of MprisPlayer's properties and announces their present values; does nothing
    // while not visible.
    void tell(const QStringList& properties);
    void followSound();

    TtsService& m_service;
    // Whether the name and the object are registered now, so that neither is done twice.
    bool m_isVisible = false;
    // What the panels know, in seconds.
    int m_duration = 0;
    int m_position = 0;
};

// The part of MPRIS about the program as a whole. Its properties don't change, so several share
// the getters no(), yes() and none().
class MprisRoot : public QDBusAbstractAdaptor {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.mpris.MediaPlayer2")
    Q_PROPERTY(bool CanQuit READ no CONSTANT)
    Q_PROPERTY(bool CanRaise READ yes CONSTANT)
    Q_PROPERTY(bool HasTrackList READ no CONSTANT)
    Q_PROPERTY(QString Identity READ identity CONSTANT)
    Q_PROPERTY(QString DesktopEntry READ desktopEntry CONSTANT)
    Q_PROPERTY(QStringList SupportedUriSchemes READ none CONSTANT)
    Q_PROPERTY(QStringList SupportedMimeTypes READ none CONSTANT)

public:
    MprisRoot(QObject* parent, TtsService& service) : QDBusAbstractAdaptor(parent), m_service(service) { }
    bool no() const { return false; }
    bool yes() const { return true; }
    QStringList none() const { return {}; }
    QString identity() const;
    QString desktopEntry() const { return QStringLiteral("reader"); }

public slots:
    void Raise();
    // The interface demands the method; CanQuit tells callers that it has no effect.
    void Quit() { }

private:
    TtsService& m_service;
};

// The part of MPRIS about playing. The properties without CONSTANT have no NOTIFY signal either: a
// new one that changes must be announced through PlayerControls::tell(), or panels keep the old
// value.
class MprisPlayer : public QDBusAbstractAdaptor {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.mpris.MediaPlayer2.Player")
    Q_PROPERTY(QString PlaybackStatus READ status)
    Q_PROPERTY(double Rate READ rate WRITE setRate)
    Q_PROPERTY(double MinimumRate READ minimumRate CONSTANT)
    Q_PROPERTY(double MaximumRate READ maximumRate CONSTANT)
    Q_PROPERTY(double Volume READ volume CONSTANT)
    Q_PROPERTY(QVariantMap Metadata READ metadata)
    Q_PROPERTY(qlonglong Position READ position)
    Q_PROPERTY(bool CanGoNext READ canGoNext)
    Q_PROPERTY(bool CanGoPrevious READ canGoPrevious)
    Q_PROPERTY(bool CanPlay READ yes CONSTANT)
    Q_PROPERTY(bool CanPause READ yes CONSTANT)
    Q_PROPERTY(bool CanSeek READ yes CONSTANT)
    Q_PROPERTY(bool CanControl READ yes CONSTANT)

public:
    MprisPlayer(QObject* parent, TtsService& service) : QDBusAbstractAdaptor(parent), m_service(service) { }
    QString status() const;
    double rate() const;
    void setRate(double rate);
    // These bounds are both shown to the desktop and applied by setRate().
    double minimumRate() const { return 0.5; }
    double maximumRate() const { return 3; }
    double volume() const { return 1; }
    QVariantMap metadata() const;
    // Microseconds.
    qlonglong position() const;
    bool canGoNext() const;
    bool canGoPrevious() const;
    bool yes() const { return true; }

public slots:
    void Next();
    void Previous();
    void Pause();
    void PlayPause();
    void Stop();
    void Play();
    // In microseconds, and negative to go back.
    void Seek(qlonglong offset);
    void SetPosition(const QDBusObjectPath& track, qlonglong position);
    // Empty to match SupportedUriSchemes, which lists none.
    void OpenUri(const QString&) { }

signals:
    // The new position in microseconds. PlayerControls emits it, since the adaptor doesn't watch
    // the service.
    void Seeked(qlonglong position);

private:
    TtsService& m_service;
};

}
