#include "books/book_on_web.h"

#include "base/html.h"
#include "base/text_split.h"
#include "base/uri.h"
#include "books/book_name_extractor_v2.h"
#include "books/book_on_read.h"
#include "books/readability.h"
#include "books/story_ext.h"
#include "rules/source_texts.h"
#include "settings/trans.h"

namespace reader {

namespace {

// So many records are made in one step of the interface thread.
constexpr qsizetype kAtOnce = 500;

// The chapters that one load has found.
struct FoundChapters {
    QString bookUrl;
    OnChapters onChapters;
    QHash<QString, ChapterPtr> known = {};
    qsizetype reported = 0;
};

Task<> show(std::shared_ptr<FoundChapters> found, QList<Story> stories, bool isLast)
{
    const QList<StoryNode> nodes = co_await runOnPool([stories] { return StoryExt::chaptersFrom(stories); });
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

// What stands in place of a text, or of its end.
bool isRefused(const QString& text)
{
    constexpr qsizetype kShort = 600, kEnd = 150;
    static const Regex refusal(
        u"(?:请|請|需要?|未)先?登[录錄陆陸入]|登[录錄陆陸入](?:[后後]|[账帳][号號]|密[码碼])|验证码|驗證碼|安全[验驗][证證]"
        "|(?:[购購][买買]|[订訂][阅閱购購]|解[锁鎖])(?:本章|[后後]|章[节節]|VIP)|本章.{0,6}(?:收[费費]|付[费費]|VIP)"
        "|(?:[访訪][问問]|操作|[请請]求).{0,4}[频頻]繁|(?:[页頁]面|[内內]容|章[节節]).{0,6}(?:不存在|[删刪]除|下架|[错錯][误誤])"
        "|\\b(?:log|sign) ?in to\\b|captcha|\\b(?:404|not found|403 forbidden|bad gateway|service unavailable|server error)\\b"_qs,
        Regex::IgnoreCase);
    return refusal.hasMatch(text.size() < kShort ? text : text.right(kEnd));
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
    co_return book;
}

Task<> ChapterOnWeb::loadContentFromWeb(ChapterPtr chapter, BookPtr book)
{
    const QList<Story> pages = co_await pagesOf(chapter, book);
    const QString text = co_await runOnPool([pages] { return textOf(pages); });
    chapter->content = text.isEmpty() ? Trans::tr(QStringLiteral("book_emptyContent")) : text;
}

Task<QString> ChapterOnWeb::readPage(ChapterPtr chapter, BookPtr book)
{
    constexpr qsizetype kShortest = 100;
    // With options it is a request, not a page.
    if (chapter->url.contains(u",{"))
        co_return QString();
    const QList<Story> pages = co_await pagesOf(chapter, book);
    co_return co_await runOnPool([pages, title = chapter->title] {
        const QString text = textOf(pages);
        return text.size() >= kShortest && isNamed(pages.first(), title) && !isRefused(text) ? text : QString();
    });
}

}
