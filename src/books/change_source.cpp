#include "base/event_bus.h"
#include "base/events.h"
#include "base/screen.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "books/file_chapters.h"
#include "books/followed_book.h"
#include "books/import/local_book_import.h"
#include "books/same_chapter.h"
#include "books/stored_book_props.h"
#include "books/successor_event.h"
#include "books/toc_load.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/book_source_dbm.h"
#include "store/bookmark_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"
#include "store/speech_record_dbm.h"
#include "store/txt_toc_rule_dbm.h"

namespace reader {

namespace {

Task<QString> patternOf(qint64 rule)
{
    const auto found = co_await Dbm::txtTocRule().getBy(rule);
    co_return found ? found->rule : QString();
}

// The rule that the user has chosen for the book, if that changes anything.
Task<std::optional<qint64>> chooseTocRule(BookPtr book)
{
    bool isOwn = false;
    qint64 before = book->tocUrl.toLongLong(&isOwn);
    if (!isOwn)
        before = PrefsOther::txtRuleId();
    const QString pattern = co_await patternOf(before);
    bool isPreferred = false;
    const Subscription preferred = PrefsOther::txtRuleId.onChange([&isPreferred] { isPreferred = true; });
    const QVariant chosen
        = co_await Screen::shared().open(QStringLiteral("/mine/txtTocRule"), {}, {{QStringLiteral("ruleId"), book->tocUrl}});
    bool isNumber = false;
    const qint64 id = chosen.toLongLong(&isNumber);
    const bool isSame = id == before && !isPreferred && co_await patternOf(id) == pattern;
    co_return isNumber && !isSame ? std::optional(id) : std::nullopt;
}

// Another rule that finds the headings of a plain-text novel.
Task<BookPtr> changeTocRule(BookPtr book)
{
    const auto rule = co_await chooseTocRule(book);
    const auto file = rule ? co_await fileOf(book) : nullptr;
    if (!file)
        co_return {};
    Screen::shared().toast(Trans::tr(QStringLiteral("mine_txtTocRule_applyTips")));
    const QString tocUrl = *rule < 0 ? QString() : QString::number(*rule);
    co_await FileChapters::renew(book->bookUrl, file, tocUrl);
    book->tocUrl = tocUrl;
    co_return book;
}

// What somebody reads now and next. All other texts stay until they are asked for anew, and so does what doesn't come.
Task<> readAnew(BookPtr book)
{
    constexpr qsizetype preloaded = 3;
    for (const ChapterPtr& chapter : book->chapters.mid(std::max<qint64>(book->durChapterIndex, 0), preloaded)) {
        co_await ChapterOnRead::clearCache(chapter);
        co_await BookOnRead::api_getChapterContent(book, chapter);
    }
}

// Another source of the same site, or the first one for a book that was made of the site's pages. It gives the book the address
// that it has: the book stays, with its place and its bookmarks, and other rules read its pages.
Task<BookPtr> takeSource(BookPtr book, BookPtr hit)
{
    constexpr auto patience = std::chrono::seconds(5);
    const bool wasStored = co_await Dbm::book().get(book->bookUrl) != nullptr;
    const BookSourcePtr source = co_await Dbm::bookSource().get(hit->origin);
    if (!source)
        co_return {};
    const auto busy = Screen::shared().busy();
    co_await BookOnRead::loadsEnded(book->bookUrl);
    const BookPtr next = FollowedBook::copyOf(*book);
    next->tocUrl = hit->tocUrl;
    next->variable = hit->variable;
    next->origin = source->bookSourceUrl;
    next->originName = source->bookSourceName;
    next->originOrder = source->customOrder;
    next->bookSource = source->toString();
    const auto rules = store::partOf<&BookFields::tocUrl, &BookFields::variable, &BookFields::origin, &BookFields::originName,
        &BookFields::originOrder, &BookFields::bookSource>(*next);
    if (co_await Dbm::book().update(next->bookUrl, rules) == 0) {
        // Deleted meanwhile, it doesn't come back.
        if (wasStored) {
            Screen::shared().toast(Trans::tr(QStringLiteral("book_changeError")), ToastKind::error);
            co_return {};
        }
        // A book that was only looked at isn't in the library yet.
        co_await Dbm::book().record(next);
    }
    next->chapters = co_await Dbm::chapter().gets(next->bookUrl);
    try {
        co_await withTimeout(readAnew(next), patience);
    } catch (const TimeoutError&) {
        // The rest comes while the former text is read.
    }
    next->lastCheckTime = 0;
    start(BookOnRead::api_upgradeChapters(next), QStringLiteral("load the chapters by other rules"));
    co_return next;
}

// Gives the edition the chapters that its source has now. False when some of them didn't come.
Task<bool> loadEdition(BookPtr edition, CancelToken load)
{
    const auto tell = [](const QList<ChapterPtr>& chapters) {
        const QString count = Trans::joined({QString::number(chapters.size()), Trans::tr(QStringLiteral("common_chapters"))});
        Screen::shared().showProgress(Trans::tr(QStringLiteral("common_loading")) + u' ' + count, -1);
    };
    edition->cancelToken = load;
    try {
        co_await BookProps::openBookSource(edition);
        co_return co_await TocLoad::run(edition, load, tell);
    } catch (...) {
        printFailure(QStringLiteral("load the chapters of another source"), std::current_exception());
    }
    co_return false;
}

// Whether the place was on a page of the contents that didn't come. What stands before a book's first chapter other sites often
// don't have: where that chapter is there, nothing is missing.
bool isMissing(qint64 place, const QList<ChapterPtr>& former, const NewPlaces& places)
{
    if (!places.isOutside(place))
        return false;
    const auto first
        = std::ranges::find_if(former, [](const ChapterPtr& chapter) { return numberIn(chapter->title).has_value(); });
    return first == former.end() || places.isOutside(std::max<qint64>(place, first - former.begin()));
}

// Takes the person's place into the edition's chapters. False when it isn't among them.
bool takePlace(Book& edition, const QList<ChapterPtr>& former, const NewPlaces& places)
{
    const qint64 index = edition.durChapterIndex;
    if (BookProps::isUntouched(edition))
        return true;
    if (places.move(edition))
        return !isMissing(index, former, places);
    // Of a restored book no chapters may be known, only its title and number.
    BookOnRead::calibrate(edition);
    return edition.durChapterIndex < edition.chapters.size();
}

// Whether the bookmarks are among the edition's chapters, and so is what was heard last.
Task<bool> holdsOthers(QString bookUrl, QList<ChapterPtr> former, NewPlaces places)
{
    const auto heard = co_await Dbm::speechRecord().get(bookUrl);
    const QList<Bookmark> bookmarks = co_await Dbm::bookmark().gets(bookUrl);
    const auto isLost = [&](const Bookmark& bookmark) { return isMissing(bookmark.chapterIndex, former, places); };
    co_return !(heard && isMissing(heard->chapterIdx, former, places)) && std::ranges::none_of(bookmarks, isLost);
}

// Another edition of a book from the web takes over where the user is, once it has its chapters. Until then nothing changes.
Task<BookPtr> changeEdition(BookPtr book)
{
    book->triedUrls->insert(book->bookUrl);
    const QVariant chosen = co_await Screen::shared().open(QStringLiteral("/change"), QVariant::fromValue(book));
    BookPtr next = chosen.value<BookPtr>();
    if (!next || (next->bookUrl == book->bookUrl && next->origin == book->origin))
        co_return {};
    if (next->bookUrl == book->bookUrl)
        co_return co_await takeSource(book, next);
    const BookPtr stored = co_await Dbm::book().get(next->bookUrl);
    if (stored)
        next = stored;
    // A book of its own, with its place, its bookmarks and its name.
    if (stored && stored->shelf)
        co_return stored;
    book->triedUrls->insert(next->bookUrl);
    // Deleted meanwhile, on another device, the book doesn't come back as another edition.
    const BookOnRead::Load left(book->bookUrl), load(next->bookUrl);
    auto busy = Screen::shared().busy(Trans::tr(QStringLiteral("common_loading")), load.token());
    const bool isWhole = co_await loadEdition(next, load.token());
    const QList<ChapterPtr> former = book->chapters.isEmpty() ? co_await Dbm::chapter().gets(book->bookUrl) : book->chapters;
    const NewPlaces places = newPlaces(former, next->chapters, true);
    next->firstBookUrl = book->firstBookUrl.isEmpty() ? book->bookUrl : book->firstBookUrl;
    next->renewStatusFrom(*book);
    const bool hasPlace = !next->chapters.isEmpty() && takePlace(*next, former, places);
    // Bookmarks of chapters that are still to come would stay behind the last one that is here.
    const bool isThere = isWhole ? !next->chapters.isEmpty() : hasPlace && co_await holdsOthers(book->bookUrl, former, places);
    if (!isThere || load.token().isCancelled() || left.token().isCancelled()) {
        Screen::shared().toast(Trans::tr(QStringLiteral("book_changeError")), ToastKind::error);
        co_return {};
    }
    // From here on nobody can cancel it.
    busy = Screen::shared().busy();
    // The default cover stood in for that of a site that has none.
    if (next->customCoverUrl == BookUtils::defaultCover())
        next->customCoverUrl.clear();
    co_await Dbm::book().goOnWith(next, book->bookUrl, places);
    // With the marks of what was read.
    next->chapters = co_await Dbm::chapter().gets(next->bookUrl);
    Event::bus().fire(SuccessorEvent {book->bookUrl, next});
    // The old book goes last: an edition that isn't in the history either takes its bookmarks with it. It has left the shelf by
    // now, whatever becomes of the rest.
    try {
        if (next->shelf)
            co_await Dbm::book().removeShelf(book);
    } catch (...) {
        printFailure(QStringLiteral("removing what is left of a book's former source"), std::current_exception());
    }
    next->triedUrls = book->triedUrls;
    // The titles in a copy follow the rules for the name that the book has now.
    co_return FollowedBook::copyOf(*next);
}

}

Task<BookPtr> BookOnRead::changeSource(BookPtr book)
{
    const BookFormat* format = BookFormat::of(family(*book));
    if (!format)
        co_return co_await changeEdition(book);
    if (format->isPlainText)
        co_return co_await changeTocRule(book);
    Screen::shared().toast(Trans::tr(QStringLiteral("book_changeEpubTips")));
    co_return book;
}

}
