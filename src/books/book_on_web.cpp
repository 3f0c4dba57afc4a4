#include "books/book_on_web.h"

#include "base/html.h"
#include "base/string_ext.h"
#include "base/uri.h"
#include "books/book_name_extractor_v2.h"
#include "books/book_on_read.h"
#include "books/readability.h"
#include "books/story_ext.h"
#include "model/book_props.h"
#include "rules/source_texts.h"
#include "store/book_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"

#include <QCache>

namespace reader {

using namespace std::chrono_literals;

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

using Sentences = QSet<QString>;

// Those that are long enough to be no chance. Stories do repeat what somebody says, or a game's messages.
Sentences sentencesOf(const QString& text)
{
    constexpr qsizetype kLeast = 10;
    Sentences sentences;
    for (const QString& line : text.split(u'\n', Qt::SkipEmptyParts)) {
        const auto letters = std::ranges::count_if(line, [](QChar sign) { return sign.isLetterOrNumber(); });
        if (letters >= kLeast && !u"“‘「『\"'【[《—"_qs.contains(line.front()))
            sentences += line;
    }
    return sentences;
}

// What two chapters have in common.
Task<Sentences> compare(QStringList links, QString base, CancelToken cancel)
{
    const Story first = co_await Readability::parseAnswer(links[0], base, cancel);
    const Story second = co_await Readability::parseAnswer(links[1], base, cancel);
    if (!Readability::hasText(first) || !Readability::hasText(second))
        throw Error(u"no text to compare"_qs);
    co_return sentencesOf(first.textContent).intersect(sentencesOf(second.textContent));
}

// Two chapters from elsewhere in the book: neighbours may repeat each other's last words.
QStringList othersThan(const QString& link, const QList<ChapterPtr>& chapters)
{
    constexpr qsizetype kLeast = 8;
    const qsizetype own = std::ranges::find(chapters, link, &Chapter::url) - chapters.begin();
    if (chapters.size() < kLeast || own == chapters.size())
        return {};
    const auto at = [&](qsizetype part) { return chapters[(own + part * chapters.size() / 3) % chapters.size()]->url; };
    return {at(1), at(2)};
}

// What a site puts into every chapter, perhaps where nobody sees it, without naming anything by which it could be told.
// Nothing when the other chapters don't come soon.
Task<Sentences> repeatedSentences(QString bookUrl, QStringList others, CancelToken cancel)
{
    struct Comparison {
        std::optional<Sentences> found;
        SharedLoad<Sentences> load;
        int attempts = 0;
    };
    static QHash<QString, std::shared_ptr<Comparison>> comparisons;
    constexpr auto patience = 5s;
    // Some sites show their texts to browsers only.
    constexpr int mostAttempts = 3;
    if (others.isEmpty())
        co_return Sentences();
    std::shared_ptr<Comparison>& known = comparisons[bookUrl];
    if (!known)
        known = std::make_shared<Comparison>();
    const auto comparison = known;
    const auto begin = [=] {
        ++comparison->attempts;
        return compare(others, bookUrl, cancel);
    };
    try {
        const bool isPossible = comparison->attempts < mostAttempts || comparison->load.isRunning();
        if (!comparison->found && isPossible)
            comparison->found = co_await withTimeout(comparison->load.run(begin), patience);
        co_return comparison->found.value_or(Sentences());
    } catch (...) {
        qInfo().noquote() << "comparing chapters of" << bookUrl + ':' << currentErrorText();
    }
    co_return Sentences();
}

QString textOf(const QList<Story>& pages, const Sentences& repeated)
{
    static const Regex markup(u"<[^>]+>"_qs);
    static const Regex blanks(u"[\\u00a0\\u2002\\u2003\\u2009]+"_qs);
    QStringList texts;
    for (const Story& page : pages) {
        QStringList lines = page.textContent.split(u'\n');
        lines.removeIf([&](const QString& line) { return repeated.contains(line); });
        texts += unescapeHtml(blanks.replace(markup.replace(lines.join(u'\n'), u"\n"_qs), u"\n"_qs));
    }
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
    // Its text may still have to come.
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
    // Meanwhile.
    auto comparison = repeatedSentences(
        chapter->bookUrl, othersThan(chapter->url, book->chapters), book->cancelToken.value_or(CancelToken()));
    const QList<Story> pages = co_await pagesOf(chapter, book);
    const Sentences repeated = co_await comparison;
    const QString text = co_await runOnPool([pages, repeated] { return textOf(pages, repeated); });
    if (text.isEmpty())
        throw Error(u"no text: "_qs + chapter->url);
    chapter->content = text;
}

bool ChapterOnWeb::isRefused(const QString& text)
{
    constexpr qsizetype kShort = 600, kEnd = 150;
    static const Regex refusal(
        u"(?:请|請|需要?|未)先?登[录錄陆陸入]|登[录錄陆陸入](?:[后後](?!.{0,6}(?:[评評][论論]|回[复復]|留言))|[账帳][号號]|密["
        u"码碼])|验证码|驗證碼|安全[验驗][证證]"
        "|(?:[购購][买買]|[订訂][阅閱购購]|解[锁鎖])(?:本章|[后後]|章[节節]|VIP)|本章.{0,6}(?:收[费費]|付[费費]|VIP)"
        "|(?:[访訪][问問]|操作|[请請]求).{0,4}[频頻]繁|(?:[页頁]面|[内內]容|章[节節]).{0,6}(?:不存在|[删刪]除|下架|[错錯][误誤])"
        "|\\b(?:log|sign) ?in to\\b|captcha|\\b(?:404|not found|403 forbidden|bad gateway|service unavailable|server error)\\b"_qs,
        Regex::IgnoreCase);
    return refusal.hasMatch(text.size() < kShort ? text : text.right(kEnd));
}

Task<QString> ChapterOnWeb::readPage(ChapterPtr chapter, BookPtr book)
{
    constexpr qsizetype kShortest = 100;
    // With options it is a request, not a page.
    if (chapter->url.contains(u",{"))
        co_return QString();
    const QList<Story> pages = co_await pagesOf(chapter, book);
    co_return co_await runOnPool([pages, title = chapter->title] {
        const QString text = textOf(pages, {});
        return text.size() >= kShortest && isNamed(pages.first(), title) && !isRefused(text) ? text : QString();
    });
}

}
