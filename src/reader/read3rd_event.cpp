#include "reader/read3rd_event.h"

#include "base/get_ext.h"
#include "base/screen.h"
#include "books/book_on_read.h"
#include "books/text_processing.h"
#include "reader/reader3rd_logic.h"
#include "settings/prefs_read_control.h"
#include "settings/trans.h"
#include "store/bookmark_dbm.h"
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
    QStringList lines {Trans::tr(QString::fromLatin1(title)), {}};
    for (const QString& key : keys)
        lines.append(QString::number(lines.size() - 1) + u". "_qs + Trans::tr(key));
    return lines.join('\n');
}

void disableRules()
{
    start([]() -> Task<> { co_await Dbm::replaceRule().disableAll(); }(), QStringLiteral("switching off the rules"));
}

}

void Read3rdEvent::setupEvents()
{
    const auto follow = [this]<typename E>(std::function<void(const E&)> listener) {
        m_subscriptions.push_back(Event::bus().on<E>(std::move(listener)));
    };
    const auto rulesChanged = [this] { start(onReplaceRuleEvent(this), QStringLiteral("applying other rules")); };
    follow(std::function([=](const ReplaceRuleEvent&) { rulesChanged(); }));
    follow(std::function([this](const ReadEvent& event) { onReadEvent(event); }));
    follow(std::function([this](const RouteEvent&) { onRouteEvent(); }));
    follow(std::function([this](const AppLifeEvent& event) { onAppLifeEvent(event.state); }));
    follow(std::function([this](const BookmarkEvent&) { start(onBookmarkEvent(), QStringLiteral("loading bookmarks")); }));
    follow(std::function([this](const ThemeEvent&) { m_reader.theme.setTheme(); }));
    m_subscriptions.push_back(BookOnRead::onToc([this](const QString& bookUrl) { onToc(bookUrl); }));
    m_subscriptions.push_back(Global::shared().thermal.on<ThermalStatus>(
        [this](ThermalStatus status) { start(onThermalEvent(this, status), QStringLiteral("warning of heat")); }));
    m_subscriptions.push_back(PrefsReadControl::openCC.onChange(rulesChanged));
}

Task<> Read3rdEvent::onReplaceRuleEvent(QPointer<Read3rdEvent> self)
{
    const BookPtr book = self->m_reader.book();
    book->enabledRules.reset();
    book->pureName.reset();
    for (const ChapterPtr& chapter : book->chapters) {
        chapter->pureTitle.reset();
        chapter->content.reset();
        chapter->pureContent.reset();
    }
    co_await Dbm::content().removePure(book->bookUrl);
    if (!self || self->m_reader.isClosed())
        co_return;
    // It ends when the pages around are there too, which a slow site may hold up.
    start(self->m_reader.content.rePaginate(), QStringLiteral("laying out the pages"));
    co_await BookOnRead::pureChapterTitles(book);
    if (self)
        emit self->m_reader.tocChanged();
}

void Read3rdEvent::onReadEvent(const ReadEvent& event)
{
    if (event.boolUrl != m_reader.bookUrl())
        return;
    const QSet<QString> urls(event.chapterUrls.begin(), event.chapterUrls.end());
    for (const ChapterPtr& chapter : m_reader.book()->chapters) {
        if (!urls.contains(chapter->url))
            continue;
        chapter->isRead = event.read.value_or(int(chapter->isRead));
        chapter->isGain = event.gain.value_or(int(chapter->isGain));
    }
}

Task<> Read3rdEvent::onBookmarkEvent()
{
    const QPointer self(this);
    const BookPtr book = m_reader.book();
    book->bookmarks = co_await Dbm::bookmark().gets(book->bookUrl);
    const bool isThere = co_await Dbm::bookmark().has2(book->bookUrl, book->durChapterIndex, book->durChapterPos);
    if (self && !m_reader.isClosed())
        m_reader.setInBookmark(isThere);
}

void Read3rdEvent::onAppLifeEvent(AppLifecycleState state)
{
    const bool isOnTop = GetNavigationExt::isRoute(QStringLiteral("/read3rd"));
    if (state != AppLifecycleState::resumed) {
        m_reader.system.releaseWakelock();
        if (isOnTop)
            m_reader.system.pauseRecord();
        return;
    }
    m_reader.system.setupWakelock();
    m_reader.system.updateStatus(true);
    if (GetExt::isDarkMode() != m_reader.theme.isDark())
        m_reader.theme.setTheme();
    if (isOnTop)
        m_reader.system.resumeRecord();
}

void Read3rdEvent::onRouteEvent()
{
    if (GetNavigationExt::isRoute(QStringLiteral("/read3rd")))
        m_reader.system.resumeRecord();
    else
        m_reader.system.pauseRecord();
}

void Read3rdEvent::onToc(const QString& bookUrl)
{
    const BookPtr book = m_reader.book();
    if (bookUrl != book->bookUrl)
        return;
    m_reader.content.renumber();
    emit m_reader.tocChanged();
    const bool isThere = book->durChapterIndex >= 0 && book->durChapterIndex < book->chapters.size();
    if (m_reader.curPage().state == ReaderPageState::loading && isThere)
        start(m_reader.content.setTiles(), QStringLiteral("showing the first chapters"));
}

Task<> Read3rdEvent::onThermalEvent(QPointer<Read3rdEvent> self, ThermalStatus status)
{
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    if (status < ThermalStatus::critical || now - self->m_thermalAskedAt < self->m_thermalAskMinutes * 60'000)
        co_return;
    self->m_thermalAskedAt = now;
    ++self->m_thermalAskMinutes;
    QStringList keys {"read_warning_thermal_replaceRule", "read_warning_thermal_overlength", "read_warning_thermal_jailbreak"};
    if (BookOnRead::isWeb(*self->m_reader.book()))
        keys.prepend("read_warning_thermal_source");
    const QString delay = Trans::tr("read_warning_button_delayReminder", {{"m", QString::number(self->m_thermalAskMinutes)}});
    co_await self->warn(causes("read_warning_thermal_title", keys),
        {{Trans::tr("read_warning_button_disableRule"), disableRules},
            {Trans::tr("read_warning_button_noReminder"),
                [self] {
                    if (self)
                        self->m_thermalAskMinutes = 1440;
                }},
            {delay, {}}});
}

Task<> Read3rdEvent::onLongLoadEvent()
{
    if (m_reader.isClosed() || m_reader.bookUrl().isEmpty())
        co_return;
    QStringList keys {"read_warning_longLoading_replaceRule"};
    const bool isWeb = BookOnRead::isWeb(*m_reader.book());
    if (isWeb)
        keys = {"read_warning_longLoading_source", "read_warning_longLoading_replaceRule", "read_warning_longLoading_network"};
    QString message = causes("read_warning_longLoading_title", keys);
    if (isWeb)
        message += u"\n\n"_qs + Trans::tr("read_warning_longLoading_allFail");
    co_await warn(message, {{Trans::tr("read_warning_button_disableRule"), disableRules}, {Trans::tr("common_close"), {}}});
}

Task<bool> Read3rdEvent::overlengthDialog(qint64 length)
{
    const QPointer self(this);
    const auto leave = [self] {
        if (self)
            self->m_reader.close();
    };
    return warn(Trans::tr("read_warning_overlength_content", {{"m", QString::number(length)}}),
        {{Trans::tr("common_continue"), {}}, {Trans::tr("common_close"), leave}}, 0);
}

Task<bool> Read3rdEvent::warn(QString message, QList<std::pair<QString, std::function<void()>>> answers, std::optional<int> goOn)
{
    const QPointer self(this);
    Question question {.title = Trans::tr("common_warning"), .text = message, .large = true};
    // The first way out mends something, the others only end the question.
    for (const auto& answer : answers)
        question.answers.append({answer.first, question.answers.isEmpty() ? Question::Tone::plain : Question::Tone::quiet});
    if (BookOnRead::isWeb(*m_reader.book())) {
        answers.prepend({Trans::tr("book_changeSource"), [self] {
                             if (self)
                                 self->m_reader.action.changeSource();
                         }});
        question.answers.prepend({answers.first().first});
        if (goOn)
            ++*goOn;
    }
    const auto chosen = co_await Screen::shared().ask(question);
    if (!chosen)
        co_return false;
    if (const auto act = answers[*chosen].second)
        act();
    co_return goOn == chosen;
}

}
