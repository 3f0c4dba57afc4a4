// Reading aloud, seen from the reading screen: marks the spoken place, turns the pages along with the voice, and takes the voice
// along to another chapter. The last two only when the user wants them.
#pragma once

#include "base/events.h"
#include "base/subscription.h"
#include "model/chapter.h"
#include "reader/reader_part.h"

#include <optional>
#include <qqmlregistration.h>
#include <vector>

namespace reader {

class Read3rdSpeech : public ReaderPart {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    using ReaderPart::ReaderPart;

    void begin();
    void end() { m_subscriptions.clear(); }

    // Shows the voice's own page; it begins with the page in view unless it reads the book already.
    Q_INVOKABLE void open();

    // The spoken place in the text of the chapter, which is so long; none when something else is spoken.
    std::optional<qint64> placeIn(const QString& chapter, qint64 length) const;
    // Listening has a record of its own.
    bool isReadingAloud() const;

private:
    void onPage();
    // The site has given its chapters other addresses: the one in view is the same.
    void readdress(const QHash<QString, QString>& urls);
    void onTtsEvent(const TtsEvent& event);
    PageTask<> follow();
    PageTask<> followTo(TtsEvent event, int serial);
    PageTask<bool> turnTo(ChapterPtr chapter, qint64 page, int serial);
    // The voice is elsewhere by now.
    bool isStale(int serial) const;

    std::vector<Subscription> m_subscriptions;
    TtsEvent m_event;
    int m_serial = 0;
    PageTask<> m_following;
    // The last place at which the reader was with the voice.
    QString m_syncUrl;
    qint64 m_syncOffset = -1;
    // The chapter in view; none before the first page.
    std::optional<QString> m_chapter;
    // The chapter to which the voice is turning the pages.
    std::optional<QString> m_turningTo;
};

}
