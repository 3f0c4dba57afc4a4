// The user's own music, which plays under the voice again and again.
#pragma once

#include "base/subscription.h"
#include "speech/audio_player.h"

#include <vector>

namespace reader {

class BackgroundMusic : public QObject {
    Q_OBJECT

public:
    BackgroundMusic();
    // Follows the voice.
    void setPlaying(bool isPlaying);

private:
    Task<> update();

    AudioPlayer m_player;
    bool m_isPlaying = false;
    QString m_path;
    std::vector<Subscription> m_prefs;
};

}
