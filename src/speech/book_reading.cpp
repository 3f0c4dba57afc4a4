/*
 * Holds what the kinds of reading share: the player's measurements passed on, the user's speed and
 * pitch, and a waiting state that is announced only when it changes.
 */
#include "speech/book_reading.h"

#include "settings/prefs_read_control.h"

namespace reader {

BookReading::BookReading() { connect(&m_player, &AudioPlayer::measured, this, &BookReading::measured); }

void BookReading::applyManner()
{
    m_player.setSpeed(PrefsReadControl::speechSpeed());
    m_player.setPitch(PrefsReadControl::speechPitch());
}

void BookReading::setWaiting(bool isWaiting)
{
    if (m_isWaiting == isWaiting)
        return;
    m_isWaiting = isWaiting;
    emit waitingChanged(isWaiting);
}

}
