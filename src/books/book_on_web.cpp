#include "books/book_on_web.h"

#include "base/html.h"
#include "base/string_ext.h"
#include "base/uri.h"
#include "books/book_on_read.h"
#include "books/import/book_name_extractor_v2.h"
#include "books/readability.h"
#include "books/story_ext.h"
#include "model/book_props.h"
#include "rules/source_texts.h"
#include "store/book_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"

#include <QCache>

namespace reader {

namespace {

// So many records are made in one step of the interface thread.
constexpr qsizetype kAtOnce = 500;

// What the pages listed of which books were made, by their addresses. A click of the user may have made the lists whole.
QCache<QString, QList<StoryNode>>& seenLists()
{
    constexpr qsizetype kMost = 20;
    static QCache<QString, QList<StoryNode>> lists(kMost);
    return lists;
}

// The chapters that one load has found.
struct FoundChapters {
    QString bookUrl;
    OnChapters onChapters;
    // What the book had, or the user saw, before.
    QList<StoryNode> before = {};
    QHash<QString, ChapterPtr> known = {};
    qsizetype reported = 0;
};

// Where a page lists its newest chapters only, they follow those that are known.
QList<StoryNode> continued(const QList<StoryNode>& known, const QList<StoryNode>& nodes)
{
    if (nodes.size() >= known.size())
        return nodes;
    const QSet<StoryNode> before(known.begin(), known.end());
    // The user, or a script, has expanded what the page lists only in part.
    if (std::ranges::all_of(nodes, [&](const auto& node) { return before.contains(node); }))
        return known;
    const qsizetype last = nodes.indexOf(known.last());
    if (last < 0)
        return nodes;
    QList<StoryNode> all = known;
    std::copy_if(
        nodes.begin() + last, nodes.end(), std::back_inserter(all), [&](const auto& node) { return !before.contains(node); });
    for (qsizetype i = 0; i < all.size(); ++i)
        all[i].index = i;
    return all;
}

Task<> show(std::shared_ptr<FoundChapters> found, QList<Story> stories, bool isLast)
{
    const QList<StoryNode> nodes
        = co_await runOnPool([stories, before = found->before] { return continued(before, StoryExt::chaptersFrom(stories)); });
    // Readers of long lists see them grow in larger steps.
    if (!isLast && found->reported > 0 && nodes.size() - found->reported < found->reported / 10)
        co_return;
    QList<ChapterPtr> chapters;
    chapters.reserve(nodes.size());
    for (const StoryNode& node : nodes) {
        ChapterPtr& chapter = found->known[node.href];
        if (!chapter) {
            chapter = node.chapter();
            chapter->bookUrl = found->bookUrl;
            if (found->known.size() % kAtOnce == 0)
                co_await roundRobin();
        }
        chapters += chapter;
    }
    found->reported = chapters.size();
    found->onChapters(chapters);
}

QString resolved(const QString& link, const QString& base)
{
    const Uri address = UriExt::parseX(base).resolve(UriExt::parseX(link));
    return link.isEmpty() || address.origin().isEmpty() ? QString() : address.toString();
}

QString textOf(const QList<Story>& pages)
{
    static const Regex markup(u"<[^>]+>"_qs);
    static const Regex blanks(u"[\\u00a0\\u2002\\u2003\\u2009]+"_qs);
    QStringList texts;
    for (const Story& page : pages)
        texts += unescapeHtml(blanks.replace(markup.replace(page.textContent, u"\n"_qs), u"\n"_qs));
    return StringExt::pureContent(texts.join(u'\n'));
}

Task<QList<Story>> pagesOf(ChapterPtr chapter, BookPtr book)
{
    QStringList links;
    for (const ChapterPtr& each : std::as_const(book->chapters))
        links += each->url;
    const QSet<QString> others = co_await runOnPool([links, own = chapter->url] {
        QSet<QString> others;
        for (const QString& link : links)
            others += comparableLink(link);
        others -= comparableLink(own);
        return others;
    });
    // A source may call any page a book: where the user is signed in, only its own site is read as the user.
    const QString base = BookOnRead::family(*book) == BookFamily::source ? book->origin : chapter->bookUrl;
    co_return co_await StoryExt::getContentStories(chapter->url, base, others, book->cancelToken.value_or(CancelToken()));
}

// Sites write the number or the name otherwise than their lists do, rarely both.
bool isNamed(const Story& page, const QString& title)
{
    QString heading = page.title + page.article.title + page.textContent.left(200);
    heading.remove(u' ');
    const QStringList words = title.simplified().split(u' ');
    return std::ranges::any_of(words, [&](const QString& word) { return word.size() > 1 && heading.contains(word); });
}

// Without contents, when the site doesn't answer.
Task<Story> contentsOf(Story story, QString address)
{
    try {
        co_return co_await StoryExt::findToc(story, address);
    } catch (...) {
        qWarning().noquote() << "looking for the contents of" << address + ':' << currentErrorText();
    }
    co_return Story();
}

}

Task<> BookOnWeb::loadFromWeb(BookPtr book, OnChapters onChapters)
{
    const auto found = std::make_shared<FoundChapters>(FoundChapters {book->bookUrl, std::move(onChapters)});
    for (const ChapterPtr& chapter : std::as_const(book->chapters))
        found->before += StoryNode {.title = chapter->title, .href = chapter->url};
    if (const auto* seen = seenLists().object(book->tocUrl); seen && seen->size() > found->before.size())
        found->before = *seen;
    const auto report = [found](QList<Story> stories) { return show(found, stories, false); };
    const QList<Story> stories
        = co_await StoryExt::getTocStories(book->tocUrl, book->bookUrl, report, book->cancelToken.value_or(CancelToken()));
    co_await show(found, stories, true);
}

void BookOnWeb::mesh(Book& book, const StoryBook& info)
{
    const auto take = [](QString& value, const QString& other) {
        if (!other.isEmpty())
            value = other;
    };
    take(book.name, shortened(info.name));
    take(book.coverUrl, info.cover);
    take(book.intro, shortenedIntro(info.intro));
    take(book.author, shortened(info.author));
    take(book.kind, shortened(info.kind));
    take(book.bookUrl, info.url);
    take(book.tocUrl, info.url);
}

Task<BookPtr> BookOnWeb::fromStory(Story given, QString address)
{
    const Story story = Readability::limited(std::move(given));
    const StoryBook told = story.book.value_or(StoryBook());
    if (!story.isBook || resolved(story.href, address).isEmpty())
        throw Error(u"无效的网页: "_qs + story.href);
    const Story toc = co_await contentsOf(story, address);
    // The site may answer again later.
    const bool isNamed = !told.name.isEmpty() && !resolved(told.url, address).isEmpty();
    if (toc.href.isEmpty() && !isNamed)
        throw Error(u"无效的目录"_qs);

    const auto book = std::make_shared<Book>();
    book->originName = QStringLiteral("Web");
    const auto add = [&](const Story& page, StoryBook info) {
        info.url = resolved(info.url, address);
        info.cover = resolved(info.cover, address);
        mesh(*book, info);
    };
    add(story, told);
    if (Readability::hasChapters(story))
        seenLists().insert(resolved(story.href, address), new QList(StoryExt::chaptersFrom({story})));
    if (!toc.href.isEmpty()) {
        // Where each chapter lists all of them, the book is the same from whichever it is made.
        const QList<StoryNode> listed = toc.isContent ? StoryExt::chaptersFrom({toc}) : QList<StoryNode>();
        book->bookUrl = book->tocUrl = resolved(listed.isEmpty() ? toc.href : listed.first().href, address);
        if (const QString name = BookNameExtractorV2::extract(toc.title, book->bookUrl); book->name.isEmpty())
            book->name = name;
        add(toc, toc.book.value_or(StoryBook()));
    }
    if (book->name.isEmpty())
        book->name = toc.title.isEmpty() ? story.title : toc.title;
    // The page's text may still have to come.
    const auto leadsOn = [](const std::optional<StoryNode>& node) { return node && !node->href.isEmpty(); };
    if (leadsOn(story.prevChapter) || leadsOn(story.nextChapter)) {
        book->durChapterTitle = story.article.title.isEmpty() ? story.title : story.article.title;
        BookProps::setPlace(*book, {resolved(story.href, address), 0});
    }
    co_return book;
}

Task<std::optional<qint64>> BookOnWeb::knownPlace(BookPtr book)
{
    const auto place = BookProps::place(*book);
    const BookPtr stored = place ? co_await Dbm::book().get(book->bookUrl) : nullptr;
    if (!stored)
        co_return std::nullopt;
    stored->chapters = co_await Dbm::chapter().gets(book->bookUrl);
    const qint64 index = BookOnRead::placeOf(*stored, place->chapterUrl);
    co_return index < 0 || index == stored->durChapterIndex ? std::nullopt : std::optional(index);
}

Task<> ChapterOnWeb::loadContentFromWeb(ChapterPtr chapter, BookPtr book)
{
    const QList<Story> pages = co_await pagesOf(chapter, book);
    const QString text = co_await runOnPool([pages] { return textOf(pages); });
    if (text.isEmpty())
        throw Error(u"no text: "_qs + chapter->url);
    chapter->content = text;
}

Task<QString> ChapterOnWeb::readPage(ChapterPtr chapter, BookPtr book)
{
    constexpr qsizetype kShortest = 100;
    // An address with options is a request, not a page.
    if (chapter->url.contains(u",{"))
        co_return QString();
    const QList<Story> pages = co_await pagesOf(chapter, book);
    co_return co_await runOnPool([pages, title = chapter->title] {
        const QString text = textOf(pages);
        return text.size() >= kShortest && isNamed(pages.first(), title) ? text : QString();
    });
}

}
