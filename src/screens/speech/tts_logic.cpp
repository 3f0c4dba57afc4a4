/*
 * Shows and steers the voice of TtsService, which holds the book, the chapter and the progress;
 * the page itself keeps only its opening state, the chosen voice and the list of chapters. Opened
 * with a book, it hands that to the service and, coming from the reader, the place as well. Opened
 * without one, it shows what is heard already. Signals of the service and changed settings keep it
 * up to date.
 */
#include "screens/speech/tts_logic.h"

#include "base/user_action.h"
#include "books/book_on_read.h"
#include "books/stored_book_props.h"
#include "settings/prefs_read_control.h"
#include "speech/speech_voices.h"
#include "speech/tts_service.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"
#include "ui/navigation/app_routes_observer.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/open_reader.h"

namespace reader {

namespace {

TtsService& speech() { return TtsService::shared(); }

// Loads it from its site again, and goes on where it was.
Task<> refresh(ChapterPtr chapter)
{
    // Both the place and the failure are read before the pause and the clearing, which may change
    // them.
    const double progress = speech().progress();
    // At the end of a chapter the voice may have stopped because the next one is missing.
    const bool isMissing = chapter->showContent().isEmpty(), isNextMissing = speech().hasFailed();
    speech().pause();
    co_await ChapterOnRead::clearCache(chapter);
    // Does nothing if the listener has gone to another chapter during a wait.
    const auto goOn = [=] {
        if (speech().chapter() == chapter)
            speech().toChapterAt(speech().chapterIndex(), progress);
    };
    goOn();
    // With text in this chapter and no failure after it, the fresh load is enough.
    if (!isMissing && !isNextMissing)
        co_return;
    // Afterwards only a chapter that was empty and still is gets a second try, and not if it was
    // paused.
    co_await BookOnRead::findMoved(chapter->bookUrl);
    // The listener may have paused it meanwhile.
    if (isMissing && chapter->showContent().isEmpty() && (speech().isPlaying() || speech().hasFailed()))
        goOn();
}

}

void TtsLogic::onInit()
{
    const auto book = argument<BookPtr>();
    // False both without an argument and with a null book.
    m_isOpening = book && *book;
}

void TtsLogic::onReady()
{
    m_toc.onSelect = [](const ChapterPtr& chapter) {
        Navigator::shared().close();
        speech().toChapter(chapter);
    };
    // The skips belong to the book, so another book changes them too.
    connect(&speech(), &TtsService::bookChanged, this, [this] {
        emit bookChanged();
        emit skipsChanged();
    });
    keep(Prefs::box().onChange([this](const Box::Change& change) {
        if (PrefsReadControl::speechVoice.follows(change.key))
            m_voiceLoad.soon();
    }));
    m_voiceLoad.now();
    if (m_isOpening)
        m_reload.now();
}

PageTask<> TtsLogic::open()
{
    const BookPtr book = *argument<BookPtr>();
    // Stays empty unless the page comes from the reader. There "1.7" becomes 1, "-0.2" becomes 0,
    // and "nan" or text that is no number becomes 0.
    std::optional<double> percent;
    if (parameter(u"from"_qs) == u"read"_qs) {
        const double wanted = parameter(u"percent"_qs).value_or(u"0"_qs).toDouble();
        percent = std::isfinite(wanted) ? std::clamp(wanted, 0., 1.) : 0;
    }
    co_await speech().readBook(book, percent);
    // An audio book that is being heard goes on, unless another chapter was picked.
    const ChapterPtr heard = speech().bookUrl() == book->bookUrl ? speech().chapter() : nullptr;
    if (percent && book->type == BookType::audio && heard) {
        // The picked chapter is the one at the book's durChapterIndex. An index outside the list
        // gives null, and the voice goes on where it is.
        const QList<ChapterPtr> chapters = co_await Dbm::chapter().gets(book->bookUrl);
        if (const ChapterPtr picked = chapters.value(book->durChapterIndex); picked && picked->url != heard->url)
            speech().toChapter(picked);
    }
    m_isOpening = false;
    emit openingChanged();
}

PageTask<> TtsLogic::loadVoice()
{
    m_voice = co_await SpeechVoices::chosen();
    emit voiceChanged();
}

bool TtsLogic::hasLoudness() const { return speech().isAudioBook() || m_voice.api != TtsApi::system; }

bool TtsLogic::canRefresh() { return speech().book() && BookOnRead::isWeb(*speech().book()); }

int TtsLogic::skipBeginning() { return speech().book() ? int(BookProps::skipBeginning(*speech().book())) : 0; }

void TtsLogic::setSkipBeginning(int seconds)
{
    if (speech().book())
        BookProps::setSkipBeginning(speech().book(), seconds);
    // Sent without a book too, so that a control which was moved reads 0 again.
    emit skipsChanged();
}

int TtsLogic::skipEnding() { return speech().book() ? int(BookProps::skipEnding(*speech().book())) : 0; }

void TtsLogic::setSkipEnding(int seconds)
{
    if (speech().book())
        BookProps::setSkipEnding(speech().book(), seconds);
    emit skipsChanged();
}

void TtsLogic::prepareToc()
{
    const BookPtr heard = speech().book();
    if (!heard)
        return;
    // The list needs the heard chapter as the current one. Setting that on a copy leaves the
    // reading place of the heard book alone.
    const BookPtr book = heard->copyWith();
    book->chapters = heard->chapters;
    book->durChapterIndex = speech().chapterIndex();
    m_toc.setBook(book);
}

void TtsLogic::toWords()
{
    const BookPtr book = speech().book();
    if (!book)
        return;
    // One that shows another book would open this one where it was read last.
    const auto* reader = Logic::find<OpenReader>();
    if (reader && reader->book()->bookUrl != book->bookUrl)
        AppRoutesObserver::removeRoute(QStringLiteral("/read3rd"));
    start(showWords(), QStringLiteral("showing what is heard"));
}

PageTask<> TtsLogic::showWords()
{
    const BookPtr book = speech().book();
    // Taken before the wait, as is the chapter passed below, so that the two belong together
    // although the voice goes on.
    const double progress = speech().progress();
    // New ones may have come before it since the voice began.
    const qint64 chapter = co_await Dbm::chapter().placeOf(speech().chapter());
    start(GetNavigationExt::gotoRead(book, chapter, progress), QStringLiteral("showing what is heard"));
}

void TtsLogic::refreshChapter()
{
    // The coroutine holds the chapter itself, and goes on with that one if the voice moves to
    // another.
    if (const ChapterPtr chapter = speech().chapter())
        startForUser(refresh(chapter), u"tts_refreshChapter"_qs);
}

}
