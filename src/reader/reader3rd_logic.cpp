#include "reader/reader3rd_logic.h"

#include "books/book_on_read.h"
#include "books/stored_book_props.h"
#include "model/book_props.h"
#include "settings/prefs_other.h"
#include "settings/prefs_read_control.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/navigator.h"

namespace reader {

using namespace std::chrono_literals;

namespace {

Task<> record(BookPtr book)
{
    const bool wasStored = co_await Dbm::book().get(book->bookUrl) != nullptr;
    // What the first page reads comes first: each write takes as long as a page.
    co_await sleepFor(300ms);
    if (!wasStored) {
        co_await Dbm::book().record(book);
        co_return;
    }
    // Deleted meanwhile, it doesn't come back.
    book->durChapterTime = QDateTime::currentMSecsSinceEpoch();
    co_await Dbm::book().update(book->bookUrl, store::partOf<&BookFields::durChapterTime>(*book));
}

}

Reader3rdLogic::Reader3rdLogic()
    : theme(*this, m_book.book())
    , frame(flip, theme)
    , place(m_book.book(), flip, theme)
    , content(*this, m_book.book(), flip, theme, frame, place)
    , action(*this)
    , panel(*this)
    , system(*this)
    , events(*this)
    , gesture(*this)
    , selection(*this)
    , speech(*this)
    , themeEditor(*this)
    , slider(*this)
    , bookmarks(*this)
    , fts(*this)
{
    // The window gives many sizes while it is dragged.
    m_resizing.setSingleShot(true);
    m_resizing.setInterval(200ms);
    m_resizing.callOnTimeout([this] { content.rePaginate(); });
    toc.onSelect = [this](const ChapterPtr& chapter) { action.toChapter(chapter->url); };
    connect(&m_book, &FollowedBook::changed, this, &Reader3rdLogic::onBook);
    // Loading may tell of many changes; nobody sees them while the list is closed.
    connect(this, &Reader3rdLogic::tocChanged, this, [this] {
        if (panel.panel() == Read3rdPanel::Toc)
            toc.rebuild();
        emit bookChanged();
    });
    connect(this, &Reader3rdLogic::bookChanged, &action, &Read3rdAction::sourceChanged);
    // What the lower parts tell.
    connect(&theme, &Read3rdTheme::aboutToApply, &place, &Read3rdPlace::hold);
    connect(&theme, &Read3rdTheme::applied, &content, &Read3rdContent::rePaginate);
    connect(&theme, &Read3rdTheme::editing, &panel, &Read3rdPanel::editTheme);
    connect(&content, &Read3rdContent::pageChanged, this, &Reader3rdLogic::pageChanged);
    connect(&content, &Read3rdContent::pageChanged, &bookmarks, &Bookmark3rdLogic::mark);
    connect(&place, &Read3rdPlace::moved, &bookmarks, &Bookmark3rdLogic::mark);
    connect(&content, &Read3rdContent::waitEnded, this, [this] { m_longLoad.stop(); });
    connect(&content, &Read3rdContent::readdressed, &fts, &FtsLogic::readdress);
    connect(&content, &Read3rdContent::lengthAsked, &events, &Read3rdEvent::onLengthAsked);
    connect(&flip, &FlipController::resized, this, &Reader3rdLogic::scheduleResize);
    connect(&flip, &FlipController::wayChanged, this, &Reader3rdLogic::scheduleResize);
}

Reader3rdLogic::~Reader3rdLogic() = default;

// The book, and where to open it, come with the route.
void Reader3rdLogic::onInit()
{
    const BookPtr given = argument<BookPtr>().value_or(nullptr);
    if (!given)
        return Screen::shared().toast(QStringLiteral("the reader needs a book"), ToastKind::error);
    const BookPtr book = FollowedBook::copyOf(*given);
    bool isNumber = false;
    const qint64 chapter = parameter(u"index"_qs).value_or(QString()).toLongLong(&isNumber);
    const bool hasChapter = isNumber && chapter >= 0;
    if (const auto text = parameter(u"progress"_qs)) {
        const double progress = text->toDouble(&isNumber);
        if (isNumber && std::isfinite(progress))
            place.pendingProgress = std::clamp(progress, 0.0, 1.0);
        qInfo() << "init progress:" << place.pendingProgress.value_or(-1);
    }
    if (hasChapter) {
        book->durChapterIndex = chapter;
        book->durChapterPos = 0;
        // The former one would lead back to the chapter that was read last.
        const ChapterPtr picked = given->chapters.value(chapter);
        book->durChapterTitle = picked ? picked->title : QString();
    }
    m_isPlaced = hasChapter || place.pendingProgress;
    take(book);
    if (m_isPlaced)
        place.set({}, 0);
    panel.applyFlip(false);
    wake.begin();
    // Another book was read here until now.
    if (const Route* former = route()->former())
        goOnFrom(static_cast<const Reader3rdLogic&>(*former->logic()));
}

// What isn't the book's stays as it is.
void Reader3rdLogic::goOnFrom(const Reader3rdLogic& former)
{
    theme.goOnFrom(former.theme);
    system.goOnFrom(former.system);
    wake.goOnFrom(former.wake);
    panel.goOnFrom(former.panel);
    themeEditor.goOnFrom(former.themeEditor);
    const auto keepOrder = [](auto& list, const auto& before) {
        if (list.isPositive() != before.isPositive())
            list.toggleOrder();
    };
    keepOrder(toc, former.toc);
    keepOrder(bookmarks, former.bookmarks);
    keepOrder(fts, former.fts);
    keepOrder(rules, former.rules);
}

void Reader3rdLogic::take(const BookPtr& book)
{
    const bool isNew = book->durChapterIndex == 0 && book->durChapterPos == 0 && !BookProps::place(*book);
    if (isNew && !m_isPlaced && PrefsReadControl::cover())
        book->durChapterIndex = -1;
    BookOnRead::resetNetwork(*book);
    m_book.follow(book);
    place.recall();
    toc.setBook(m_book);
    rules.setBook(m_book);
}

void Reader3rdLogic::onReady()
{
    if (!bookUrl().isEmpty())
        start(begin(), QStringLiteral("opening the reader"));
}

PageTask<> Reader3rdLogic::begin()
{
    try {
        // The page that opens the book may have been there before others read on.
        const BookPtr stored = m_isPlaced ? nullptr : co_await Dbm::book().get(bookUrl());
        if (stored && stored->durChapterTime > m_book->durChapterTime)
            take(stored);
    } catch (...) {
        // The book can be read all the same.
        Screen::shared().toast(Screen::shared().reasonOf(std::current_exception()), ToastKind::error);
    }
    system.begin();
    // The pages got their size just now. Their margins go by it, and from here on they are laid out for it.
    emit frame.changed();
    m_resizing.stop();
    m_layout = {frame.columns(), flip.size()};
    content.setTiles();
    m_values.now();
    start(startRecord(), QStringLiteral("noting the book"));
    m_longLoad.start(60s);
    start(upgradeChapters(bookUrl()), QStringLiteral("looking for new chapters"));
}

void Reader3rdLogic::onClose()
{
    m_longLoad.stop();
    m_resizing.stop();
    theme.saveAll();
    events.stop();
    speech.end();
    system.deinit();
    BookOnRead::cancelNetwork(*m_book);
    content.dropTocWait();
}

bool Reader3rdLogic::onBack()
{
    system.back();
    return true;
}

void Reader3rdLogic::setBook(BookPtr book)
{
    // Chapters or texts of this one have changed.
    if (book->bookUrl == bookUrl())
        return start(events.takeEdition(), QStringLiteral("taking the book anew"));
    Navigator::shared().exchange(
        route(), QVariant::fromValue(book), GetNavigationExt::placeParameters({}, place.pendingProgress));
}

void Reader3rdLogic::openAt(BookPtr book, std::optional<qint64> chapter, std::optional<double> progress)
{
    panel.home();
    Navigator::shared().exchange(route(), QVariant::fromValue(book), GetNavigationExt::placeParameters(chapter, progress));
}

void Reader3rdLogic::toChapterAtProgress(qint64 chapter, double progress)
{
    panel.home();
    // A chapter's beginning turns in before its text is there, or with what is wrong.
    if (progress > 0)
        start(action.toChapterAtProgress(chapter, progress), QStringLiteral("turning to a place"));
    else
        start(action.toChapterAt(chapter, 0), QStringLiteral("turning to a chapter"));
}

void Reader3rdLogic::onBook(const BookFields& before)
{
    if (m_book->name != before.name) {
        rules.setBook(m_book);
        start(convertNames(), QStringLiteral("taking a book's new name"));
    }
    // The source comes along when the reader needs it.
    if (!before.bookSource.isEmpty() && m_book->bookSource != before.bookSource)
        m_values.soon();
    emit bookChanged();
}

PageTask<> Reader3rdLogic::convertNames()
{
    co_await BookOnRead::pureChapterTitles(m_book);
    emit bookChanged();
}

PageTask<> Reader3rdLogic::upgradeChapters(QString bookUrl)
{
    co_await sleepFor(10s);
    // The pages take the new ones over from the library.
    const BookPtr stored = co_await Dbm::book().get(bookUrl);
    if (!stored)
        co_return;
    // The book is open here: its source may ask for a server at home, but not again after a no.
    if (const BookSourcePtr source = co_await BookProps::getBookSource(stored))
        source->isOpen = true;
    co_await BookOnRead::api_upgradeChapters(stored);
}

PageTask<> Reader3rdLogic::startRecord()
{
    co_await record(m_book);
    start(content.read(), QStringLiteral("saving the position"));
    system.startRecord();
    events.followRecord();
}

PageTask<> Reader3rdLogic::loadBookValues()
{
    bookSource = co_await BookProps::openBookSource(m_book);
    emit action.sourceChanged();
    co_await bookmarks.load();
}

void Reader3rdLogic::setInBookmark(bool inBookmark)
{
    if (inBookmark == m_inBookmark)
        return;
    m_inBookmark = inBookmark;
    emit bookmarkChanged();
}

QString Reader3rdLogic::placeText() const
{
    const QString title = chapterTitle();
    return title.isEmpty() ? progressText() : title + u", "_qs + progressText();
}

void Reader3rdLogic::setFtsKeyword(const QString& keyword)
{
    if (keyword == m_ftsKeyword)
        return;
    m_ftsKeyword = keyword;
    emit marksChanged();
}

void Reader3rdLogic::scheduleResize()
{
    const std::pair layout(frame.columns(), flip.size());
    if (!hasEnded() && !flip.size().isEmpty() && std::exchange(m_layout, layout) != layout)
        m_resizing.start();
}

}
