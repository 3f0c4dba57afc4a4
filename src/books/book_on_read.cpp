#include "books/book_on_read.h"

#include "base/event_bus.h"
#include "base/regex.h"
#include "base/save_or_tell.h"
#include "base/screen.h"
#include "base/string_ext.h"
#include "books/book_format.h"
#include "books/book_on_source.h"
#include "books/book_services.h"
#include "books/book_utils.h"
#include "books/followed_book.h"
#include "books/listener_place.h"
#include "books/recut_places.h"
#include "books/same_chapter.h"
#include "model/book_names.h"
#include "model/book_props.h"
#include "model/headings.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"

#include <QFileInfo>
#include <QRandomGenerator>

namespace reader {

using namespace std::chrono_literals;

namespace {

// A site is asked for new chapters of a book no more often.
constexpr qint64 kCheckInterval = 120'000;

struct TocEvent {
    QString bookUrl;
};

// By the addresses of their books.
QMultiHash<QString, const BookOnRead::Load*>& loads()
{
    static QMultiHash<QString, const BookOnRead::Load*> loads;
    return loads;
}

EventBus& tocController()
{
    static EventBus bus;
    return bus;
}

// Sites list their latest chapters above all others, too. Of each address the last one counts, as in the table.
QList<ChapterPtr> distinct(const QList<ChapterPtr>& chapters)
{
    QHash<QString, qsizetype> last;
    last.reserve(chapters.size());
    for (qsizetype i = 0; i < chapters.size(); ++i)
        last[chapters[i]->url] = i;
    if (last.size() == chapters.size())
        return chapters;
    QList<ChapterPtr> result;
    for (qsizetype i = 0; i < chapters.size(); ++i) {
        if (last[chapters[i]->url] == i)
            result.append(chapters[i]);
    }
    return result;
}

Task<> moveProgress(QString bookUrl, qint64 from, qint64 to) { co_await Dbm::book().moveProgress(bookUrl, from, to); }

// Another edition numbers its chapters otherwise. The place is right before the first wait.
Task<> findPlace(BookPtr book)
{
    const qint64 index = book->durChapterIndex;
    // Sites change their titles, too, and another volume may have one like the former one: the same page is the same chapter.
    const ChapterPtr current = index < 0 ? nullptr : book->chapters.value(index);
    const auto place = BookProps::place(*book);
    const bool isThere = current && place && place->chapterUrl == current->url && BookOnRead::isWeb(*book);
    if (index >= 0 && !isThere)
        BookOnRead::calibrate(*book);
    if (book->durChapterIndex != index)
        co_await moveProgress(book->bookUrl, index, book->durChapterIndex);
}

// How far a list can be read whose further pages are still to come. Above the first chapter many sites show their newest ones,
// which only the whole list tells apart; others count down. None while that can't be said.
QList<ChapterPtr> sureOf(const QList<ChapterPtr>& chapters, QHash<QString, std::optional<double>>& numbers)
{
    const auto number = [&](const ChapterPtr& chapter) {
        const auto known = numbers.constFind(chapter->url);
        return known == numbers.cend() ? *numbers.insert(chapter->url, numberIn(chapter->title)) : *known;
    };
    static const Regex opening(
        u"^\\s*(?:序(?:[章言幕\\s:：]|$)|楔子|引子|引言|前言|(?:prologue|preface|foreword|introduction)\\b)"_qs,
        Regex::IgnoreCase);
    const auto first = chapters.isEmpty() ? std::nullopt : number(chapters.first());
    if (!first)
        return !chapters.isEmpty() && opening.hasMatch(chapters.first()->title) ? chapters : QList<ChapterPtr>();
    const auto lowest = std::ranges::min_element(chapters, {}, [&](const auto& each) { return number(each).value_or(INFINITY); });
    if (number(*lowest) == first)
        return chapters;
    return lowest + 1 == chapters.end() ? QList<ChapterPtr>() : chapters.sliced(lowest - chapters.begin());
}

// What a load finds, beside what the book had before.
class TocUpdate {
public:
    explicit TocUpdate(BookPtr book)
        : m_book(std::move(book))
        , m_name(m_book->name)
        , m_old(m_book->chapters)
        , m_isOnline(isNetwork(BookOnRead::family(*m_book)))
    {
        for (const ChapterPtr& chapter : m_old)
            m_known[chapter->url] = chapter;
    }

    QString summary() const
    {
        return u"%1 -> %2, %3, %4"_qs.arg(m_old.size()).arg(m_found.size()).arg(m_newUrls.size()).arg(m_book->bookUrl);
    }

    bool isEmpty() const { return m_found.isEmpty(); }

    // A list that shrank or holds nothing new is none: sites answer with half a list, or with an old one.
    bool isBetter() const
    {
        return !m_found.isEmpty() && m_found.size() >= m_old.size() && !m_newUrls.isEmpty() && !isAnotherPage();
    }

    // Sites answer with a page about maintenance, a login, or their front page: it shares no chapter with the book. One that is
    // as long is taken all the same, unless it would take away what somebody has read or cached.
    bool isAnotherPage() const
    {
        const auto isKnown = [&](const ChapterPtr& chapter) { return m_known.contains(chapter->url); };
        if (!m_isOnline || m_old.isEmpty() || !m_moved.isEmpty() || std::ranges::any_of(m_found, isKnown))
            return false;
        const auto used
            = std::ranges::count_if(m_old, [](const auto& chapter) { return chapter->isGain > 0 || chapter->isRead > 0; });
        return m_found.size() < m_old.size() || (used > 2 && (used * 2 > m_old.size() || m_book->name != m_name));
    }

    // The marks of the chapters that were there before, as they are now, and those that the new ones got meanwhile.
    void mark()
    {
        findMoved();
        for (qsizetype i = 0; i < m_found.size(); ++i) {
            Chapter& chapter = *m_found[i];
            chapter.index = i;
            const ChapterPtr old = m_known.value(m_moved.value(chapter.url, chapter.url));
            if (old) {
                chapter.isGain = std::max(chapter.isGain, old->isGain);
                chapter.isRead = std::max(chapter.isRead, old->isRead);
            }
            if (!m_known.contains(chapter.url))
                m_newUrls.insert(chapter.url);
        }
    }

    // Somebody has all of the book, whatever is added to it now.
    bool wasCached() const
    {
        return m_isOnline && !m_old.isEmpty()
            && std::ranges::all_of(m_old, [](const auto& chapter) { return chapter->isGain > 0 || chapter->isVolume > 0; });
    }

    // The chapters that have another address now: the former ones by the new ones.
    const QHash<QString, QString>& moved() const { return m_moved; }

    void showPart(const QList<ChapterPtr>& chapters)
    {
        m_given = chapters;
        const QList<ChapterPtr> sure = sureOf(chapters, m_numbers);
        m_isShownWhole = sure.size() == chapters.size();
        show(sure);
    }
    void showAll()
    {
        if (!m_isShownWhole)
            show(m_given);
    }

    void show(const QList<ChapterPtr>& chapters)
    {
        m_found = distinct(chapters);
        mark();
        qInfo().noquote() << "更新章节[部分]:" << summary();
        if (isBetter())
            setChapters(m_found);
        tocController().fire(TocEvent {m_book->bookUrl});
    }

    void restore() { setChapters(m_old); }
    bool isFirst() const { return m_old.isEmpty(); }

private:
    // Some sites give their chapters new addresses, a few of them each day: the titles stay.
    void findMoved()
    {
        m_moved.clear();
        const auto isKnown = [&](const ChapterPtr& chapter) { return m_known.contains(chapter->url); };
        if (!m_isOnline || std::ranges::all_of(m_found, isKnown))
            return;
        QSet<QString> urls;
        for (const ChapterPtr& chapter : m_found)
            urls.insert(chapter->url);
        if (std::ranges::all_of(m_old, [&](const ChapterPtr& chapter) { return urls.contains(chapter->url); }))
            return;
        QHash<Heading, QString> left;
        Headings before, now;
        for (const ChapterPtr& chapter : m_old) {
            const Heading heading = before.next(chapter->title);
            if (!urls.contains(chapter->url))
                left[heading] = chapter->url;
        }
        QList<Heading> headings;
        for (const ChapterPtr& chapter : m_found)
            headings += now.next(chapter->title);
        for (qsizetype i = 0; i < m_found.size(); ++i) {
            // Where another one has the same title now, nobody can tell which is which.
            const QString& title = m_found[i]->title;
            if (!m_known.contains(m_found[i]->url) && left.contains(headings[i]) && before.count(title) == now.count(title))
                m_moved[m_found[i]->url] = left[headings[i]];
        }
    }

    // Who has begun a chapter stays with it, whatever stands before it now.
    void setChapters(const QList<ChapterPtr>& chapters)
    {
        const qint64 index = m_book->durChapterIndex;
        const ChapterPtr current = index < 0 ? nullptr : m_book->chapters.value(index);
        m_book->chapters = chapters;
        // The title may recur in each volume: a place further on is looked for when all chapters are there.
        if (!current && !m_given.isEmpty() && index >= chapters.size())
            return;
        if (!current)
            return start(findPlace(m_book), QStringLiteral("find the place in new chapters"));
        if (current->title != m_book->durChapterTitle)
            return;
        qint64 place = -1;
        for (const QString& url : {current->url, m_moved.key(current->url), m_moved.value(current->url)})
            place = place < 0 ? BookOnRead::placeOf(*m_book, url) : place;
        if (place == index || place < 0)
            return;
        m_book->durChapterIndex = place;
        start(moveProgress(m_book->bookUrl, index, place), QStringLiteral("store the place of a chapter"));
    }

    BookPtr m_book;
    QString m_name;
    QList<ChapterPtr> m_old;
    bool m_isOnline;
    // As the site lists them so far, and their numbers by their addresses.
    QList<ChapterPtr> m_given;
    bool m_isShownWhole = false;
    QHash<QString, std::optional<double>> m_numbers;
    QList<ChapterPtr> m_found;
    QHash<QString, ChapterPtr> m_known;
    QHash<QString, QString> m_moved;
    QSet<QString> m_newUrls;
};

Task<> loadFromFamily(BookPtr book, OnChapters onChapters)
{
    const BookFamily family = BookOnRead::family(*book);
    if (family == BookFamily::source)
        co_await BookOnSource::loadFromSource(book, onChapters);
    else if (family == BookFamily::web)
        co_await BookServices::loadFromWeb(book, onChapters);
    else if (const BookFormat* format = BookFormat::of(family))
        co_await format->loadChapters(book, onChapters);
}

Task<> store(BookPtr book, BookFields before, bool calib, CancelToken load)
{
    // Newer versions of the program may cut the same text otherwise.
    const auto places = calib ? co_await RecutPlaces::ofSetAside(book) : std::nullopt;
    const auto listener = places ? std::nullopt : co_await ListenerPlace::of(book->bookUrl);
    // Deleted meanwhile, the book would leave chapters behind.
    load.throwIfCancelled();
    if (places) {
        places->setChapter(*book);
        co_await Dbm::book().changeTocRule(book, book->tocUrl, co_await places->bookmarksIn(book));
    }
    co_await BookUtils::updateDbChapters(book);
    co_await BookUtils::updateBookInfo(book, before);
    if (places)
        co_await places->moveTo(book);
    if (listener)
        co_await listener->moveTo(book);
    if (calib)
        co_await findPlace(book);
    co_await BookOnRead::pureChapterTitles(book);
}

bool isAnotherName(const QString& name, const QString& other)
{
    return !name.isEmpty() && !name.contains(other) && !other.contains(name) && StringExt::matchScore(name, other) < 0.2;
}

// They came from a page that may be another one.
void takeBackDetails(Book& book, const BookFields& before)
{
    for (const auto field : {&BookFields::author, &BookFields::coverUrl, &BookFields::intro, &BookFields::ttsDices,
             &BookFields::kind, &BookFields::latestChapterTitle, &BookFields::tocUrl, &BookFields::wordCount})
        book.*field = before.*field;
    // The user may have given it another one meanwhile.
    if (book.renamed == before.renamed)
        BookNames::restore(book, before);
}

Task<> refresh(BookPtr book, bool calib, CancelToken load)
{
    if (book->chapters.isEmpty())
        book->chapters = co_await Dbm::chapter().gets(book->bookUrl);
    if (BookOnRead::family(*book) == BookFamily::unsupported)
        co_return;
    // The program may have ended while another edition came in: the place is still that of the old one.
    calib |= book->durChapterIndex >= book->chapters.size();

    // The first text that is shown needs them, and soon the library is busy storing the book.
    start(BookOnRead::getEnabledRules(book), QStringLiteral("find the rules of a book"));
    const auto update = std::make_shared<TocUpdate>(book);
    const BookFields before = *book;
    try {
        // Before each write of the load.
        const bool comesInParts = isNetwork(BookOnRead::family(*book));
        co_await loadFromFamily(book, [=](const QList<ChapterPtr>& chapters) {
            load.throwIfCancelled();
            comesInParts ? update->showPart(chapters) : update->show(chapters);
        });
        load.throwIfCancelled();
        if (comesInParts)
            update->showAll();
        if (book->cancelToken)
            book->cancelToken->throwIfCancelled();
        qInfo().noquote() << "更新章节[全部]:" << update->summary();
        if (update->isEmpty())
            throw Error(QStringLiteral("no chapters found"));
        if (update->isAnotherPage())
            throw Error(QStringLiteral("another page in place of the book's"));
        // Without chapters to compare it with, the page may be about maintenance: the name is all that finds the book elsewhere.
        if (BookOnRead::family(*book) == BookFamily::source && update->isFirst()
            && isAnotherName(BookNames::ofSite(before), BookNames::ofSite(*book)))
            BookNames::restore(*book, before);
        if (update->isBetter()) {
            // The user may have read on meanwhile.
            update->mark();
            co_await Dbm::content().move(book->bookUrl, update->moved());
            if (update->wasCached())
                co_await Dbm::content().keep(book->bookUrl);
            try {
                co_await saveOrTell(QStringLiteral("book_saveToc"), store(book, before, calib, load));
            } catch (const CancelledError&) {
                throw;
            } catch (...) {
                // On a full disk a new book can be read all the same.
                if (!update->isFirst())
                    throw;
            }
        } else {
            update->restore();
            co_await BookUtils::updateBookInfo(book, before);
        }
    } catch (...) {
        update->restore();
        if (!update->isFirst())
            takeBackDetails(*book, before);
        throw;
    }
}

// One load at a time for each book; later callers wait for it. False when it failed.
Task<bool> loadChapters(BookPtr book, CancelToken load, bool calib = false)
{
    if (book->chaptersTask) {
        co_await *book->chaptersTask;
        co_return true;
    }
    // Nothing new comes from a site. A local file may have to be read all the same.
    if (book->canUpdate == 0 && isNetwork(BookOnRead::family(*book)) && !book->chapters.isEmpty()) {
        co_await sleepFor(2s);
        co_return true;
    }
    const Deferred<> done;
    book->chaptersTask = done;
    book->chaptersLoading = true;
    bool isLoaded = false;
    try {
        co_await refresh(book, calib, load);
        isLoaded = true;
    } catch (...) {
        qWarning().noquote() << "loading the chapters of" << book->name + ':' << currentErrorText();
    }
    tocController().fire(TocEvent {book->bookUrl});
    book->chaptersLoading = false;
    book->chaptersTask.reset();
    done.resolve();
    co_return isLoaded;
}

// The stored titles are as they came.
Task<> showPureTitles(BookPtr book)
{
    co_await BookOnRead::getEnabledRules(book);
    if (BookOnRead::titleRules(*book).isEmpty() && (book->opencc.isEmpty() || book->opencc == u"none"))
        co_return;
    co_await BookOnRead::pureChapterTitles(book);
    tocController().fire(TocEvent {book->bookUrl});
}

// A local file may be called "http guide.txt".
bool isAddress(const QString& text) { return text.startsWith(u"http:") || text.startsWith(u"https:"); }

}

BookFamily BookOnRead::family(const BookFields& book)
{
    if (isAddress(book.origin))
        return BookFamily::source;
    return isAddress(book.bookUrl) ? BookFamily::web : familyOfFile(book.origin);
}

bool BookOnRead::isWeb(const BookFields& book) { return isNetwork(family(book)); }

bool BookOnRead::coverEmbedded(const BookFields& book)
{
    const BookFormat* format = BookFormat::of(family(book));
    return format && format->coverEmbedded;
}

QString BookOnRead::displayOrigin(const BookFields& book)
{
    if (!book.originName.isEmpty())
        return book.originName;
    const QString label = family(book) == BookFamily::web ? QStringLiteral("WEB") : labelOf(family(book));
    return label.isEmpty() ? Trans::tr(QStringLiteral("common_unknown")) : label;
}

QString BookOnRead::shelfKey(const BookFields& book)
{
    return (PrefsOther::shelfGrid() ? u"shelf-grid-"_qs : u"shelf-list-"_qs) + book.bookUrl;
}

Task<QList<ChapterPtr>> BookOnRead::api_getChapters(BookPtr book, bool calib)
{
    const Load load(book->bookUrl);
    if (book->chapters.isEmpty()) {
        const QList<ChapterPtr> stored = co_await Dbm::chapter().gets(book->bookUrl);
        // A load may have brought them meanwhile.
        if (book->chapters.isEmpty() && !stored.isEmpty()) {
            book->chapters = stored;
            start(findPlace(book), QStringLiteral("find the place in stored chapters"));
            start(showPureTitles(book), QStringLiteral("converting the titles of a book"));
        }
    }
    // On its cover the index is -1.
    if (book->chapters.isEmpty() || book->durChapterIndex >= book->chapters.size()) {
        co_await loadChapters(book, load.token(), calib);
        co_return QList<ChapterPtr>(book->chapters);
    }
    if (book->totalChapterNum != book->chapters.size()) {
        book->totalChapterNum = book->chapters.size();
        co_await Dbm::book().updateChapterNum(book->bookUrl, book->totalChapterNum);
    }
    tocController().fire(TocEvent {book->bookUrl});
    co_return QList<ChapterPtr>(book->chapters);
}

bool BookOnRead::mayBeChecked(const BookFields& book)
{
    const qint64 age = QDateTime::currentMSecsSinceEpoch() - book.lastCheckTime;
    // A check in the future was made while the clock was wrong.
    return isNetwork(family(book)) && (age < 0 || age >= kCheckInterval);
}

Task<QList<ChapterPtr>> BookOnRead::api_upgradeChapters(BookPtr book, bool toast)
{
    if (mayBeChecked(*book)) {
        const qint64 before = std::exchange(book->lastCheckTime, QDateTime::currentMSecsSinceEpoch());
        qInfo().noquote() << "--> real upgrade:" << book->name;
        const Load load(book->bookUrl);
        if (!co_await loadChapters(book, load.token()))
            book->lastCheckTime = before;
        co_return QList<ChapterPtr>(book->chapters);
    }
    if (toast)
        Screen::shared().toast(Trans::tr(QStringLiteral("shelf_updateLimit")));
    book->chaptersLoading = true;
    qInfo().noquote() << "--> fake upgrade:" << book->name;
    co_await sleepFor(2s + std::chrono::seconds(QRandomGenerator::global()->bounded(8)));
    if (!book->chaptersTask)
        book->chaptersLoading = false;
    co_return QList<ChapterPtr>(book->chapters);
}

Task<> BookOnRead::takeStoredChapters(BookPtr book)
{
    const QList<ChapterPtr> stored = co_await Dbm::chapter().gets(book->bookUrl);
    if (book->chaptersTask || stored.size() <= book->chapters.size())
        co_return;
    TocUpdate(book).show(stored);
    co_await showPureTitles(book);
}

Task<> BookOnRead::takeEdition(BookPtr book, BookUse use)
{
    const QList<ChapterPtr> chapters = co_await Dbm::chapter().gets(book->bookUrl);
    const BookPtr stored = co_await Dbm::book().get(book->bookUrl);
    if (chapters.isEmpty() || !stored)
        co_return;
    const bool hasPlace = use != BookUse::look && book->durChapterIndex >= 0;
    const ChapterPtr current = hasPlace ? book->chapters.value(book->durChapterIndex) : nullptr;
    book->chapters = chapters;
    book->totalChapterNum = chapters.size();
    book->txtContent.reset();
    if (current) {
        book->durChapterTitle = current->title;
        calibrate(*book);
        book->durChapterIndex = std::min<qint64>(book->durChapterIndex, chapters.size() - 1);
        // Cut into other chapters, it has its new place already.
        if (chapters[book->durChapterIndex]->title != current->title)
            use = BookUse::look;
    }
    FollowedBook::take(*book, *stored, use);
    co_await showPureTitles(book);
}

BookOnRead::Load::Load(QString bookUrl) : m_bookUrl(std::move(bookUrl)) { loads().insert(m_bookUrl, this); }

BookOnRead::Load::~Load()
{
    loads().remove(m_bookUrl, this);
    m_ended.resolve();
}

void BookOnRead::endLoads(const QStringList& bookUrls)
{
    for (const QString& url : bookUrls) {
        for (const Load* load : loads().values(url))
            load->token().cancel();
    }
}

Task<> BookOnRead::loadsEnded(QString bookUrl)
{
    endLoads({bookUrl});
    while (const Load* load = loads().value(bookUrl)) {
        const Deferred<> ended = load->ended();
        co_await ended;
    }
}

qint64 BookOnRead::placeOf(const Book& book, const QString& url)
{
    const auto chapter = std::ranges::find(book.chapters, url, &Chapter::url);
    return chapter == book.chapters.end() ? -1 : chapter - book.chapters.begin();
}

void BookOnRead::calibrate(Book& book)
{
    const ChapterPtr current = book.durChapterIndex < 0 ? nullptr : book.chapters.value(book.durChapterIndex);
    if (book.durChapterTitle.isEmpty())
        return;
    const auto& former = book.formerPlace;
    if (former && former->chapters.value(former->index)->title == book.durChapterTitle) {
        if (const qint64 index = sameChapter(former->chapters, former->index, book.chapters); index >= 0)
            book.durChapterIndex = index;
        return;
    }
    if (current && current->title == book.durChapterTitle)
        return;
    const auto place = BookProps::place(book);
    qint64 index = place ? placeOf(book, place->chapterUrl) : -1;
    // Each volume may have such a title.
    const bool isSame = index >= 0 && book.chapters[index]->title == book.durChapterTitle;
    for (qsizetype i = book.chapters.size() - 1; i >= 0 && !isSame; --i) {
        if (book.chapters[i]->title == book.durChapterTitle) {
            book.durChapterIndex = i;
            return;
        }
    }
    // The title may be written otherwise now.
    if (index < 0 && isWeb(book))
        index = sameChapter({std::make_shared<Chapter>(ChapterFields {.title = book.durChapterTitle})}, 0, book.chapters);
    if (index >= 0)
        book.durChapterIndex = index;
}

void BookOnRead::resetNetwork(Book& book)
{
    cancelNetwork(book);
    book.cancelToken = CancelToken();
}

void BookOnRead::cancelNetwork(Book& book)
{
    if (book.cancelToken)
        book.cancelToken->cancel();
}

Subscription BookOnRead::onToc(std::function<void(const QString& bookUrl)> listener)
{
    return tocController().on<TocEvent>([listener = std::move(listener)](const TocEvent& event) { listener(event.bookUrl); });
}

}
