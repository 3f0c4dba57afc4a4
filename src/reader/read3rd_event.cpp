/*
 * Keeps the open book in step with changes made elsewhere in the program, and asks the user what
 * to do when reading gets slow or hot. setupEvents ties bus events, settings and device signals to
 * handlers, and the subscriptions live in one list until stop clears it. Handlers that change the
 * text first have the reader's place remembered, then replace the texts and show the pages again,
 * so that the reader stays at the same words. Changes of route or app state decide whether the
 * pages count as seen and whether reading time runs. The warnings share one dialog, warn, which
 * also carries out the chosen answer.
 */
#include "reader/read3rd_event.h"

#include "base/get_ext.h"
#include "base/screen.h"
#include "base/user_action.h"
#include "books/backup/restore_event.h"
#include "books/book_on_read.h"
#include "books/text_processing.h"
#include "reader/reader3rd_logic.h"
#include "settings/prefs_read_control.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/dbm.h"
#include "store/replace_rule_dbm.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/route_event.h"

namespace reader {

namespace {

// Under its title, each cause with its number; empty ones are left out.
QString causes(const char* title, const QStringList& keys)
{
    // Title and blank line make the size 2 before the first cause, so size minus one numbers it 1,
    // the next one 2, and so on.
    QStringList lines {Trans::tr(QString::fromLatin1(title)), {}};
    for (const QString& key : keys)
        lines.append(QString::number(lines.size() - 1) + u". "_qs + Trans::tr(key));
    return lines.join('\n');
}

void disableRules()
{
    // The lambda captures nothing, so its coroutine may go on after the closure itself is gone at
    // the end of this statement.
    startForUser([]() -> Task<> { co_await Dbm::replaceRule().disableAll(); }(), u"read_warning_button_disableRule"_qs);
}

}

void Read3rdEvent::setupEvents()
{
    // E is deduced from the std::function, which is why each listener below is wrapped in one: a
    // bare lambda would not tell which event it wants.
    const auto follow = [this]<typename E>(std::function<void(const E&)> listener) {
        m_subscriptions.push_back(Event::bus().on<E>(std::move(listener)));
    };
    const auto rulesChanged = [this] { start(onReplaceRuleEvent(), QStringLiteral("applying other rules")); };
    // The copy capture takes rulesChanged along by value. A reference would dangle, as that local
    // is gone once setupEvents returns.
    follow(std::function([=](const ReplaceRuleEvent&) { rulesChanged(); }));
    follow(std::function([this](const EditionEvent& event) {
        if (event.bookUrl == m_reader.bookUrl())
            takeEdition(event);
    }));
    follow(std::function([this](const RouteEvent&) { onRouteEvent(); }));
    follow(std::function([this](const AppLifeEvent& event) { onAppLifeEvent(event.state); }));
    follow(std::function([this](const BookmarkEvent&) { m_reader.bookmarks.reload(); }));
    follow(std::function([this](const ChaptersEvent& event) {
        if (event.bookUrl == m_reader.bookUrl())
            m_reader.bookmarks.reload();
    }));
    follow(std::function([this](const ThemeEvent&) { m_reader.theme.setTheme(); }));
    follow(std::function([this](const RestoreEvent&) { m_reader.close(); }));
    // Another font or picture may have taken the place of one that the pages show.
    follow(std::function([this](const FileEvent& event) {
        if (event.data == ImportType::font || event.data == ImportType::image)
            m_reader.theme.setTheme();
        if (event.data == ImportType::theme)
            start(m_reader.theme.takeImported(), QStringLiteral("listing imported themes"));
    }));
    m_subscriptions.push_back(BookOnRead::onToc([this](const QString& bookUrl) { onToc(bookUrl); }));
    m_subscriptions.push_back(Global::shared().thermal.on<ThermalStatus>(
        [this](ThermalStatus status) { start(onThermalEvent(status), QStringLiteral("warning of heat")); }));
    // A change of this setting takes the same path as changed rules: the derived titles and texts
    // are dropped and made again.
    m_subscriptions.push_back(PrefsReadControl::openCC.onChange(rulesChanged));
    followSight();
}

PageTask<> Read3rdEvent::onReplaceRuleEvent()
{
    // Must come before the resets: the words are read from the pages as they stand now, and find
    // the place again in a text whose offsets have shifted.
    m_reader.place.rememberWords();
    const BookPtr book = m_reader.book();
    book->enabledRules.reset();
    book->pureName.reset();
    for (const ChapterPtr& chapter : book->chapters) {
        chapter->pureTitle.reset();
        chapter->content.reset();
        chapter->pureContent.reset();
    }
    // Both the copies in memory and the stored ones are dropped before the pages are laid out
    // anew.
    co_await Dbm::content().removePure(book->bookUrl);
    m_reader.content.rePaginate();
    co_await BookOnRead::pureChapterTitles(book);
    emit m_reader.tocChanged();
}

// Keeps the place in a local variable across the wait. The new edition may give the chapter
// another address, so that is taken from the chapter at the book's current index, while offset and
// words stay. If there is no such chapter, the old address remains.
PageTask<> Read3rdEvent::takeEdition()
{
    const BookPtr book = m_reader.book();
    BookProps::Place place = m_reader.place.rememberWords();
    co_await BookOnRead::takeEdition(book, BookUse::read);
    if (const ChapterPtr chapter = m_reader.content.chapterAt(book->durChapterIndex))
        place.chapterUrl = chapter->url;
    m_reader.content.showAnew(place);
    emit m_reader.tocChanged();
}

// Passes the place through the book's properties: written before giveTo, read back after it. An
// empty chapter address is not written, so it can't replace a place stored earlier. When giveTo
// returns false the pages are left as they are.
void Read3rdEvent::takeEdition(const EditionEvent& edition)
{
    const BookPtr book = m_reader.book();
    // The place may not have been saved yet.
    if (const auto place = m_reader.place.rememberWords(); !place.chapterUrl.isEmpty())
        BookProps::setPlace(*book, place);
    if (!edition.giveTo(book))
        return;
    m_reader.content.showAnew(BookProps::place(*book).value_or(BookProps::Place()));
    emit m_reader.tocChanged();
}

void Read3rdEvent::onAppLifeEvent(AppLifecycleState state)
{
    // These two run for every state, before the early return, because leaving the foreground must
    // also stop the clock for reading time.
    followSight();
    followRecord();
    if (state != AppLifecycleState::resumed) {
        m_reader.wake.release();
        return;
    }
    m_reader.wake.lock();
    m_reader.system.updateStatus(true);
    // Compares first, so that coming back without a switch between light and dark doesn't set the
    // theme again.
    if (GetExt::isDarkMode() != m_reader.theme.isDark())
        m_reader.theme.setTheme();
}

void Read3rdEvent::followSight()
{
    static const QList<AppLifecycleState> hidden {AppLifecycleState::hidden, AppLifecycleState::paused};
    const bool isOnTop = GetNavigationExt::isRoute(QStringLiteral("/read3rd"));
    // Being out of sight takes a covering route, or the state hidden or paused. Other states still
    // count as in sight, whereas followRecord insists on resumed.
    m_reader.flip.setInSight(isOnTop && !hidden.contains(Global::shared().state));
}

void Read3rdEvent::onRouteEvent()
{
    followSight();
    followRecord();
}

void Read3rdEvent::followRecord()
{
    const bool isOnTop = GetNavigationExt::isRoute(QStringLiteral("/read3rd"));
    if (isOnTop && Global::shared().state == AppLifecycleState::resumed && !m_reader.speech.isReadingAloud())
        m_reader.system.resumeRecord();
    else
        m_reader.system.pauseRecord();
}

void Read3rdEvent::onToc(const QString& bookUrl)
{
    if (bookUrl != m_reader.bookUrl())
        return;
    m_reader.content.onToc();
    emit m_reader.tocChanged();
}

PageTask<> Read3rdEvent::onThermalEvent(ThermalStatus status)
{
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    // The time of the last question starts at 0, so the first critical status passes. Later ones
    // must wait the current number of minutes.
    if (status < ThermalStatus::critical || now - m_thermalAskedAt < m_thermalAskMinutes * 60'000)
        co_return;
    // Both values change before the question is awaited, so further heat signals are held back
    // while it is open. The wait grows with each question: after the first it is 2 minutes, or
    // 120,000 ms, after the second 3. The answer for no reminder sets 1440 minutes, which is one
    // day.
    m_thermalAskedAt = now;
    ++m_thermalAskMinutes;
    QStringList keys {"read_warning_thermal_replaceRule", "read_warning_thermal_overlength", "read_warning_thermal_jailbreak"};
    if (BookOnRead::isWeb(*m_reader.book()))
        keys.prepend("read_warning_thermal_source");
    const QString delay = Trans::tr("read_warning_button_delayReminder", {{"m", QString::number(m_thermalAskMinutes)}});
    co_await warn(causes("read_warning_thermal_title", keys),
        {{Trans::tr("read_warning_button_disableRule"), disableRules},
            {Trans::tr("read_warning_button_noReminder"), [this] { m_thermalAskMinutes = 1440; }}, {delay, {}}});
}

PageTask<> Read3rdEvent::onLongLoadEvent()
{
    QStringList keys {"read_warning_longLoading_replaceRule"};
    const bool isWeb = BookOnRead::isWeb(*m_reader.book());
    if (isWeb)
        keys = {"read_warning_longLoading_source", "read_warning_longLoading_replaceRule", "read_warning_longLoading_network"};
    QString message = causes("read_warning_longLoading_title", keys);
    if (isWeb)
        message += u"\n\n"_qs + Trans::tr("read_warning_longLoading_allFail");
    co_await warn(message, {{Trans::tr("read_warning_button_disableRule"), disableRules}, {Trans::tr("common_close"), {}}});
}

void Read3rdEvent::onLengthAsked(const QString& chapter, qint64 length)
{
    // Returns at once; the answer reaches the content later through answerLength. The dialog takes
    // the chapter by value, since a reference might not outlive the wait.
    start(overlengthDialog(chapter, length), QStringLiteral("asking about a long chapter"));
}

PageTask<> Read3rdEvent::overlengthDialog(QString chapter, qint64 length)
{
    // The 0 names the first answer, to continue. Closing the reader or dismissing the question
    // gives false, and answerLength is told in either case.
    const bool goesOn = co_await warn(Trans::tr("read_warning_overlength_content", {{"m", QString::number(length)}}),
        {{Trans::tr("common_continue"), {}}, {Trans::tr("common_close"), [this] { m_reader.close(); }}}, 0);
    m_reader.content.answerLength(chapter, goesOn);
}

// Shows the question, runs the action of the chosen answer and tells whether that answer was the
// one at index goOn. The index counts the answers as the caller lists them. Without goOn the
// result is false whatever is chosen.
PageTask<bool> Read3rdEvent::warn(
    QString message, QList<std::pair<QString, std::function<void()>>> answers, std::optional<int> goOn)
{
    Question question {.title = Trans::tr("common_warning"), .text = message, .large = true};
    // The first way out mends something, the others only end the question.
    for (const auto& answer : answers)
        question.answers.append({answer.first, question.answers.isEmpty() ? Question::Tone::plain : Question::Tone::quiet});
    if (BookOnRead::isWeb(*m_reader.book())) {
        // Books from the web get one more answer in front. It must go into both lists, because the
        // chosen index is used to look up the action, and goOn has to move along: for a long
        // chapter, continue goes from 0 to 1 and close from 1 to 2.
        answers.prepend({Trans::tr("book_changeSource"), [this] { m_reader.action.changeSource(); }});
        question.answers.prepend({answers.first().first});
        if (goOn)
            ++*goOn;
    }
    const auto chosen = co_await Screen::shared().ask(question);
    if (!chosen)
        co_return false;
    // An answer without a function just ends the question.
    if (const auto act = answers[*chosen].second)
        act();
    co_return goOn == chosen;
}

}
