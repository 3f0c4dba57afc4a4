/*
 * Joins the voice of TtsService and the reading screen in both directions. An event that concerns
 * this book is kept in m_event and raises m_serial; placeIn() then gives the place to mark, and
 * follow() turns the pages to it. The other way round, onPage() notices that another chapter is in
 * view and sends the voice there. m_turningTo keeps the two from chasing each other, and m_serial
 * tells a waiting coroutine that something newer has happened. begin() makes the connections on
 * which all this rests.
 */
#include "reader/read3rd_speech.h"

#include "books/book_on_read.h"
#include "reader/reader3rd_logic.h"
#include "settings/prefs_read_control.h"
#include "speech/tts_service.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/navigator.h"

namespace reader {

using namespace std::chrono_literals;

namespace {

TtsService& speech() { return TtsService::shared(); }

// A little behind where the sentence begins: a share of the text is never exact.
qint64 placeAt(double progress, qint64 length)
{
    // Half of 200 characters gives 103, and the very end gives 203, cut to 199. An empty text is
    // answered first, as clamp must not get an upper limit below the lower one.
    return length <= 0 ? 0 : std::clamp<qint64>(qint64(double(length) * progress) + 3, 0, length - 1);
}

}

void Read3rdSpeech::begin()
{
    m_subscriptions.push_back(Event::bus().on<TtsEvent>([this](const TtsEvent& event) { onTtsEvent(event); }));
    connect(&m_reader, &Reader3rdLogic::pageChanged, this, &Read3rdSpeech::onPage);
    connect(&m_reader.content, &Read3rdContent::readdressed, this, &Read3rdSpeech::readdress);
    connect(&speech(), &TtsService::stateChanged, &m_reader.events, &Read3rdEvent::followRecord);
}

bool Read3rdSpeech::isReadingAloud() const { return speech().isPlaying() && speech().bookUrl() == m_reader.bookUrl(); }

void Read3rdSpeech::open()
{
    const BookPtr book = m_reader.book()->copyWith();
    RouteParameters parameters {{u"from"_qs, u"read"_qs}};
    if (const auto page = m_reader.content.getCurData()) {
        book->durChapterIndex = page->chIdx;
        // The max avoids a division by zero for a page without text. A page that starts at 300 of
        // 1200 gives 0.25.
        const double percent = double(page->start) / double(std::max<qint64>(page->total, 1));
        parameters.append({u"percent"_qs, toText(Json(percent))});
    }
    // Covers have no text: the chapter beside them has.
    book->durChapterIndex = std::clamp<qint64>(book->durChapterIndex, 0, std::max<qint64>(book->totalChapterNum - 1, 0));
    // Whoever comes back wants to see the words.
    m_reader.panel.home();
    Navigator::shared().open(u"/speech"_qs, QVariant::fromValue(book), parameters);
}

std::optional<qint64> Read3rdSpeech::placeIn(const QString& chapter, qint64 length) const
{
    // While nothing is spoken the event's address is empty, and an empty chapter would match it.
    if (chapter.isEmpty() || chapter != m_event.url)
        return {};
    return placeAt(m_event.progress, length);
}

// The user has turned to another chapter, or the voice has.
void Read3rdSpeech::onPage()
{
    const QString& url = m_reader.curPage().chUrl;
    // The chapters aren't there yet.
    if (!m_reader.curPage().isNormal() && url.isEmpty())
        return;
    // Remembered before the tests below, so that a change which is not passed on now isn't taken
    // for a new one at the next page.
    const auto before = std::exchange(m_chapter, url);
    if (!before || *before == url || m_turningTo == url || !PrefsReadControl::speechSyncChap() || !isReadingAloud())
        return;
    const ChapterPtr chapter = m_reader.content.chapterAt(m_reader.curPage().chIdx);
    if (!chapter || (speech().chapter() && speech().chapter()->url == chapter->url))
        return;
    // Makes a page turn that is still under way for the old place stale.
    ++m_serial;
    speech().toChapter(chapter);
}

void Read3rdSpeech::readdress(const QHash<QString, QString>& urls)
{
    for (std::optional<QString>* url : {&m_chapter, &m_turningTo}) {
        // An address that isn't in the table is kept as it is.
        if (*url)
            **url = urls.value(**url, **url);
    }
    m_syncUrl = urls.value(m_syncUrl, m_syncUrl);
}

void Read3rdSpeech::onTtsEvent(const TtsEvent& event)
{
    const bool isStopped = event.url.isEmpty() || event.progress < 0;
    const ChapterPtr spoken = speech().chapter();
    // The event is about another book, or was told before the voice went to another chapter.
    if (!isStopped && (speech().bookUrl() != m_reader.bookUrl() || !spoken || spoken->url != event.url))
        return;
    // Raised before the coroutine starts or looks again: a running follow() sees the difference
    // and takes one more round with the new event.
    ++m_serial;
    m_event = isStopped ? TtsEvent {} : event;
    emit m_reader.marksChanged();
    if (isStopped) {
        m_syncUrl.clear();
        // Without a noted place, the next listening can't be mistaken for a step back.
        m_syncOffset = -1;
    } else if (!m_following.isRunning()) {
        m_following = follow();
        start(m_following, QStringLiteral("following the voice"));
    }
}

bool Read3rdSpeech::isStale(int serial) const
{
    const ChapterPtr spoken = speech().chapter();
    // The serial alone isn't enough: after onPage() has sent the voice away, a new round of
    // follow() holds the newest serial, but m_event still names the former chapter.
    return serial != m_serial || !spoken || spoken->url != m_event.url;
}

// One place at a time; of those that come meanwhile only the newest counts.
PageTask<> Read3rdSpeech::follow()
{
    // Starts one behind, so that the first round takes place. If events 6, 7 and 8 come while 5 is
    // handled, the next round goes straight to 8.
    for (int handled = m_serial - 1; handled != m_serial;) {
        handled = m_serial;
        // Caught inside the loop: one chapter that fails to load doesn't keep later events from
        // being followed.
        try {
            co_await followTo(m_event, handled);
        } catch (...) {
            qWarning().noquote() << "--> onTtsEvent error:" << currentErrorText();
        }
    }
}

// A place on the page in view is only noted. Otherwise the chapter is loaded and divided into
// pages, and the right one is turned to. Within the chapter in view, an earlier page is turned to
// only if the voice fell behind the noted place by more than one character: with 500 noted, 100
// counts as going back and 499 doesn't.
PageTask<> Read3rdSpeech::followTo(TtsEvent event, int serial)
{
    const qint64 index = event.url.isEmpty() ? -1 : BookOnRead::placeOf(*m_reader.book(), event.url);
    const ChapterPtr chapter = m_reader.content.chapterAt(index);
    const auto current = m_reader.content.getCurData();
    if (!chapter || !current)
        co_return;
    const auto note = [&](qint64 place) {
        m_syncUrl = chapter->url;
        m_syncOffset = place;
    };
    const bool isInView = current->chUrl == chapter->url;
    if (const qint64 place = placeAt(event.progress, current->total); isInView && current->start <= place && place < current->end)
        co_return note(place);
    // Tested after the place in view was noted, so noting goes on when the pages aren't to be
    // turned.
    if (!PrefsReadControl::speechSyncFlip() || !GetNavigationExt::isRoute(u"/read3rd"_qs))
        co_return;

    // turnTo() passes this index on when it looks for the chapter.
    chapter->index = index;
    co_await BookOnRead::api_getChapterContent(m_reader.book(), chapter);
    const ReaderPages pages = co_await m_reader.content.paginateChapter(chapter, index);
    if (pages.isEmpty() || isStale(serial))
        co_return;
    const qint64 place = placeAt(event.progress, pages.last().total);
    const qint64 page = pageAt(pages, place);
    // The listener went back.
    const bool isBack = m_syncUrl == chapter->url && m_syncOffset >= 0 && place + 1 < m_syncOffset;
    // Whoever reads ahead is left alone.
    if (isInView && (page == current->pageIdx || (page < current->pageIdx && !isBack)))
        co_return note(place);
    // Noted before, a turn that is dropped would never be made good.
    if (co_await turnTo(chapter, page, serial))
        note(place);
}

PageTask<bool> Read3rdSpeech::turnTo(ChapterPtr chapter, qint64 page, int serial)
{
    // Resets the mark on each way out, an exception included; left standing, it would keep
    // onPage() from taking the voice to this chapter later.
    const auto done = qScopeGuard([this] { m_turningTo.reset(); });
    m_turningTo = chapter->url;
    // Up to six tries with 100 ms after each. Success is read from the page that is really shown,
    // not from the call having returned, and a newer event ends the waiting early.
    for (int attempt = 0; attempt < 6 && !isStale(serial); ++attempt) {
        // Not from under the user's finger.
        if (!m_reader.flip.isMoving())
            co_await m_reader.action.toChapterAt(m_reader.content.indexOf(*chapter, chapter->index), page);
        const auto shown = m_reader.content.getCurData();
        if (shown && shown->isNormal() && shown->chUrl == chapter->url && shown->pageIdx == page)
            co_return true;
        co_await sleepFor(100ms);
    }
    co_return false;
}

}
