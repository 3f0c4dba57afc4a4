// Plays files of sound, one after the other without a gap.
//
// Its work is done on threads of its own; everything here returns at once.
#pragma once

#include "base/task.h"

#include <QHash>
#include <QObject>
#include <QStringList>
#include <QTimer>

#include <optional>

struct mpv_handle;
struct mpv_event;
struct mpv_node;

namespace reader {

struct MpvLibrary;

class AudioPlayer : public QObject {
    Q_OBJECT

public:
    AudioPlayer();
    ~AudioPlayer() override;

    // Ends when the player can play: wait for it before the first sound. Fails with an Error when nothing can be played on this
    // computer.
    Task<> ready();

    struct Sound {
        QString url;
        QStringList headers = {};
    };
    // Each sound gets a number, by which the signals name it. Plays it in place of everything else.
    int play(const Sound& sound, bool isPaused = false);
    // Plays a sound behind the one that plays; at once when none does.
    int append(const QString& url);
    void stop();

    void setPaused(bool isPaused);
    void setSpeed(double speed);
    void setPitch(double pitch);
    // Per cent.
    void setVolume(double volume);
    void setLooping(bool isLooping);
    // Seconds from the beginning.
    void seek(double position);
    // Looks at the loudness for a moment.
    void measure();

    // In seconds, of the sound that plays.
    double position() const { return m_position; }
    double duration() const { return m_duration; }
    // 0 to 1.
    double loudness() const { return m_loudness; }

    // Where sounds go: for tests on machines that have no sound device. Empty for the system's.
    inline static QString output;

signals:
    // The sound's duration is known now. Missing when a sound ends as soon as it begins.
    void began(int sound);
    // The error is empty when it was heard to its end.
    void ended(int sound, const QString& error);
    void moved();
    void measured();

private:
    void setUp(mpv_handle* handle);
    void readEvents();
    void handle(const mpv_event& event);
    void command(const QStringList& words, quint64 reply = 0);
    void set(const char* property, const QString& value);
    void setFilters();
    int load(const QString& url, const char* how);
    void load(const QString& url, const char* how, int sound);
    void openParts(const mpv_node& playlist);
    void poll();
    int soundOf(qint64 entry) const { return m_sounds.value(entry, 0); }
    void begin(qint64 entry);

    const MpvLibrary* m_mpv = nullptr;
    mpv_handle* m_handle = nullptr;
    SharedLoad<> m_load;
    int m_count = 0;
    // The player's own number of each sound.
    QHash<qint64, int> m_sounds;
    qint64 m_current = 0;
    // What a list of sounds holds that stands in place of one.
    struct Parts {
        int sound = 0;
        qint64 first = 0;
        int count = 0;
    };
    Parts m_parts;
    bool m_hasBegun = false;
    bool m_isPaused = false;
    double m_position = 0;
    double m_duration = 0;
    double m_loudness = 0;
    double m_pitch = 1;
    QTimer m_clock;
    QTimer m_measuring;
};

}
