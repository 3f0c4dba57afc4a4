#include "base/screen.h"
#include "base/string_ext.h"
#include "books/book_format.h"
#include "books/book_on_read.h"
#include "books/book_on_source.h"
#include "books/book_services.h"
#include "books/book_utils.h"
#include "books/readability.h"
#include "books/refused_text.h"
#include "books/text_processing.h"
#include "model/book_props.h"
#include "settings/prefs_read_control.h"
#include "settings/trans.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"

#include <QScopeGuard>

namespace reader {

namespace {

bool isEmpty(const std::optional<QString>& text) { return !text || text->isEmpty(); }

Task<> loadFromFamily(ChapterPtr chapter, BookPtr book)
{
    const BookFamily family = BookOnRead::family(*book);
    if (family == BookFamily::source)
        co_await ChapterOnSource::loadContentFromSource(chapter, book);
    else if (family == BookFamily::web)
        co_await BookServices::loadContentFromWeb(chapter, book);
    else if (const BookFormat* format = BookFormat::of(family))
        co_await format->loadContent(chapter, book);
}

Task<> loadFromPage(ChapterPtr chapter, BookPtr book) { chapter->content = co_await ChapterOnWeb::readPage(chapter, book); }

// The loaded text as it is stored; the chapter's own becomes the same. Empty where its site only says why there is none. Where
// the site breaks off, a longer text that is here stays.
Task<ChapterContent> cleanContent(ChapterPtr chapter, BookPtr book)
{
    // Clean texts come without their titles, which may begin them all the same.
    const BookFormat* format = BookFormat::of(BookOnRead::family(*book));
    const bool isReady = format && !format->isPlainText;
    if (chapter->content && book->type == BookType::novel && !isReady) {
        const auto clean = format ? StringExt::wholeContent : StringExt::pureContent;
        chapter->content = co_await runOnPool([text = *chapter->content, clean] { return clean(text); });
    }
    const ChapterContent text = isReady ? ChapterContent::of(*chapter) : ChapterContent::formChapter(*chapter);
    if (book->type != BookType::novel || !BookOnRead::isWeb(*book))
        co_return text;
    const bool isCut = RefusedText::isLast(text.content);
    if (text.content.isEmpty() || isCut)
        RefusedText::noteAsked(*book, chapter->url);
    if (RefusedText::isAll(text.content)) {
        chapter->content.reset();
        co_return ChapterContent();
    }
    const auto stored = isCut ? co_await BookUtils::keptText(chapter) : std::nullopt;
    // What goes on otherwise is another text: the site has corrected the chapter.
    const QString beginning = RefusedText::withoutLast(text.content.trimmed());
    if (!stored || stored->content.size() <= text.content.size() || !stored->content.trimmed().startsWith(beginning))
        co_return text;
    chapter->content = stored->content;
    co_return *stored;
}

bool mayComeLater(const HttpError& error)
{
    using enum HttpErrorKind;
    return !Readability::isGone(error) && error.kind != tooLarge && error.kind != localNetwork && error.kind != cancel;
}

// Some sites number their chapters: while a text is on its way, its address may become another chapter's.
bool isReplaced(const Chapter& chapter, const Book& book)
{
    const ChapterPtr now = book.chapters.value(BookOnRead::placeOf(book, chapter.url));
    return now && now.get() != &chapter && now->title != chapter.title;
}

using Load = Task<> (*)(ChapterPtr, BookPtr);

Task<> fetch(ChapterPtr chapter, BookPtr book, Load load)
{
    const QString asked = chapter->url;
    co_await load(chapter, book);
    const ChapterContent text = co_await cleanContent(chapter, book);
    // The chapter has moved meanwhile. What came may be the text of the one that has its former address now.
    if (chapter->url != asked) {
        chapter->content.reset();
        co_await fetch(chapter, book, load);
        co_return;
    }
    if (isReplaced(*chapter, *book))
        co_return;
    // The chapter's marks go only after the load: until then the stored text, if there is one, keeps them. What was read stays
    // read when its text only has to come back.
    const bool wasRead = !chapter->isOutdated && chapter->isRead > 0;
    if (chapter->isOutdated ? !isEmpty(chapter->content) : chapter->isGain > 0)
        co_await Dbm::chapter().removeGain(chapter);
    if (wasRead && !chapter->isRead)
        co_await Dbm::chapter().read(chapter);
    if (isEmpty(chapter->content))
        co_return;
    co_await Dbm::content().upsert(text);
    co_await Dbm::chapter().gain(chapter);
    qInfo().noquote() << "章节内容加载成功:" << book->name << chapter->title << chapter->isGain << chapter->url;
}

// One load at a time for each chapter; later callers wait for it.
Task<> loadContent(ChapterPtr chapter, BookPtr book, Load load = loadFromFamily)
{
    if (chapter->contentTask) {
        co_await *chapter->contentTask;
        co_return;
    }
    const Deferred<> done;
    chapter->contentTask = done;
    chapter->contentLoading = true;
    try {
        co_await fetch(chapter, book, load);
    } catch (...) {
        qWarning().noquote() << "loading" << chapter->title << "of" << book->name + ':' << currentErrorText();
    }
    chapter->isOutdated = false;
    chapter->contentLoading = false;
    chapter->contentTask.reset();
    done.resolve();
}

Task<> store(ChapterContent content) { co_await Dbm::content().upsert(std::move(content)); }

// Makes the processed title and text out of the raw ones. The chapter itself may be emptied meanwhile.
Task<> process(ChapterPtr chapter, BookPtr book, QString text)
{
    const auto rules = book->enabledRules.value_or(QList<ReplaceRule>());
    const QString mode = book->opencc;
    if (rules.isEmpty() && (mode.isEmpty() || mode == u"none")) {
        chapter->pureContent = text;
        chapter->pureTitle = chapter->title;
        co_return;
    }
    // Title and text are worked on at the same time.
    Task<QString> dealtTitle = dealText(BookOnRead::titleRules(*book), chapter->title);
    const QString content = co_await dealText(BookOnRead::contentRules(*book), text);
    const QString title = co_await dealtTitle;
    // Another list may have taken the place of these rules meanwhile.
    if (!book->enabledRules || book->enabledRules->constData() != rules.constData() || book->opencc != mode) {
        co_await BookOnRead::getEnabledRules(book);
        co_await process(chapter, book, text);
        co_return;
    }
    chapter->pureTitle = title;
    chapter->pureContent = content;
    if (isReplaced(*chapter, *book))
        co_return;
    ChapterContent processed = ChapterContent::of(*chapter);
    // The title has been taken off when the text was loaded, and left a line break.
    processed.content = StringExt::trim(text);
    // Nobody waits for the disk: without it the text is made anew.
    start(store(processed), QStringLiteral("store a processed text"));
}

}

Task<ChapterPtr> BookOnRead::api_getChapterContent(BookPtr book, ChapterPtr chapter, bool onlyDb)
{
    co_await getEnabledRules(book);
    if (isEmpty(chapter->pureContent)) {
        const bool isReload = chapter->isOutdated && !onlyDb;
        if (isReload)
            co_await loadContent(chapter, book);
        // A text that has just been loaded doesn't wait for the cache, which may be storing the whole book.
        std::optional<ChapterContent> stored;
        if (isEmpty(chapter->content))
            stored = co_await BookUtils::keptText(chapter);
        // The old text comes back.
        if (isReload && stored)
            Screen::shared().toast(Trans::tr(QStringLiteral("empty_message_error")), ToastKind::error);
        if (stored && !onlyDb && !isReload && RefusedText::mayComeWhole(*book, *stored)) {
            // Without a message: nobody has asked for it.
            chapter->isOutdated = true;
            co_await loadContent(chapter, book);
            if (!isEmpty(chapter->content))
                stored.reset();
        }
        if (stored && !stored->pureContent.isEmpty()) {
            chapter->pureContent = stored->pureContent;
            chapter->pureTitle = stored->pureTitle;
        } else {
            if (stored) {
                chapter->content = stored->content;
                chapter->title = stored->title;
            }
            if (isEmpty(chapter->content) && !onlyDb && !isReload)
                co_await loadContent(chapter, book);
            if (isEmpty(chapter->content))
                co_return chapter;
            co_await process(chapter, book, *chapter->content);
        }
    }
    try {
        if (!chapter->isGain && !isReplaced(*chapter, *book))
            co_await Dbm::chapter().gain(chapter);
    } catch (...) {
        // On a full disk the text is there all the same.
        printFailure(QStringLiteral("marking a chapter as cached"), std::current_exception());
    }
    co_return chapter;
}

Task<> BookOnRead::api_tryWeb(BookPtr book, ChapterPtr chapter)
{
    // A load that took too long may still be ending, and leave the stored text.
    if (chapter->contentTask) {
        co_await *chapter->contentTask;
        co_await api_getChapterContent(book, chapter, true);
    }
    const bool isLost = chapter->showContent().isEmpty() && !chapter->isVolume;
    if (!isLost || !PrefsReadControl::tryWeb() || book->type != BookType::novel || family(*book) != BookFamily::source)
        co_return;
    co_await loadContent(chapter, book, loadFromPage);
    if (!isEmpty(chapter->content))
        co_await process(chapter, book, *chapter->content);
}

Task<BookOnRead::Cached> BookOnRead::api_cacheChapter(BookPtr book, ChapterPtr chapter)
{
    const CancelToken cancel = book->cancelToken.value_or(CancelToken());
    Cached failure = Cached::missing;
    // A reader of the book may have been faster.
    const auto stored = co_await BookUtils::keptText(chapter);
    if (!stored || stored->content.isEmpty() || RefusedText::mayComeWhole(*book, *stored)) {
        const auto copy = std::make_shared<Chapter>(ChapterFields(*chapter));
        ChapterContent content;
        try {
            co_await loadFromFamily(copy, book);
            content = co_await cleanContent(copy, book);
        } catch (const HttpError& error) {
            failure = mayComeLater(error) ? Cached::refused : Cached::missing;
            qWarning().noquote() << "caching" << chapter->title << "of" << book->name + ':' << error.message();
        } catch (...) {
            qWarning().noquote() << "caching" << chapter->title << "of" << book->name + ':' << currentErrorText();
        }
        // What was removed meanwhile doesn't come back.
        if (content.content.isEmpty() || cancel.isCancelled())
            co_return failure;
        co_await Dbm::content().upsert(content);
    }
    co_await Dbm::chapter().gain(chapter);
    co_return Cached::now;
}

Task<> BookOnRead::preloadAt(BookPtr book, qint64 index)
{
    qInfo().noquote() << "--> preload:" << book->name << index;
    for (const qint64 each : {index, index + 1, index + 2, index - 1, index - 2}) {
        if (each >= 0 && each < book->chapters.size())
            co_await api_getChapterContent(book, book->chapters[each]);
    }
}

Task<> ChapterOnRead::clearCache(ChapterPtr chapter)
{
    chapter->content.reset();
    chapter->pureTitle.reset();
    chapter->pureContent.reset();
    chapter->isOutdated = true;
    // A file can be read again at any time.
    if (QFileInfo::exists(BookProps::file(BookFields {.bookUrl = chapter->bookUrl})))
        co_await Dbm::content().remove(chapter->url, chapter->bookUrl);
}

}
