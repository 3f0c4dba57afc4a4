/*
 * Loops the chosen music in a player of its own while playing is wanted. Both setPlaying() and a
 * changed choice of music lead to update(), which compares the choice with m_path, the file last
 * given to the player, and then pauses it, goes on with it or replaces it. A change of volume goes
 * straight to the player.
 */
#include "speech/background_music.h"

#include "base/screen.h"
#include "settings/folder.h"
#include "settings/prefs_read_control.h"
#include "settings/trans.h"

#include <QFileInfo>

namespace reader {

namespace {

// The first that is there. The preference holds names below the folder of music, and a backup may have brought any text.
QString chosenMusic()
{
    const QString folder = QFileInfo(Folder::music().directory()).canonicalFilePath() + '/';
    for (const QString& name : PrefsReadControl::speechBgmMusic()) {
        // A missing file has an empty canonical path and fails the test below; one with ".." or a
        // link in it is judged by where it really leads.
        const QString path = QFileInfo(folder + QString(name).remove(0, name.startsWith(u"music/") ? 6 : 0)).canonicalFilePath();
        if (path.startsWith(folder))
            return path;
    }
    return {};
}

}

BackgroundMusic::BackgroundMusic()
{
    const auto follow = [this] { start(update(), QStringLiteral("playing music")); };
    m_prefs.push_back(PrefsReadControl::speechBgmMusic.onChange(follow));
    m_prefs.push_back(
        PrefsReadControl::speechBgmVolume.onChange([this] { m_player.setVolume(PrefsReadControl::speechBgmVolume()); }));
    connect(&m_player, &AudioPlayer::ended, this, [this](int, const QString& error) {
        if (!error.isEmpty())
            Screen::shared().toast(
                Trans::tr(QStringLiteral("tts_audioError")) + '\n' + QFileInfo(m_path).fileName(), ToastKind::error);
    });
}

void BackgroundMusic::setPlaying(bool isPlaying)
{
    if (m_isPlaying == isPlaying)
        return;
    m_isPlaying = isPlaying;
    start(update(), QStringLiteral("playing music"));
}

Task<> BackgroundMusic::update()
{
    const QString path = chosenMusic();
    if (path.isEmpty() || !m_isPlaying) {
        // While a file is still chosen, m_path stays, so that the same music goes on later instead
        // of starting anew.
        m_player.setPaused(true);
        if (path.isEmpty()) {
            m_path.clear();
            m_player.stop();
        }
        co_return;
    }
    co_await m_player.ready();
    // Reads m_isPlaying again, as it may have changed during the wait.
    if (path == m_path)
        co_return m_player.setPaused(!m_isPlaying);
    m_path = path;
    m_player.setVolume(PrefsReadControl::speechBgmVolume());
    m_player.setLooping(true);
    m_player.play({path}, !m_isPlaying);
}

}
