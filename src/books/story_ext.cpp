/*
 * Follows links from page to page to gather a book's table of contents or the text of one chapter.
 * getTocStories reaches the contents through findToc and lets followContents walk both ways from
 * there; getContentStories walks with followText. Each of them makes one Walk, which all its steps
 * share: the pages read, the number still allowed and the content already seen. getMore fetches
 * the next page, or gives an empty Story where the walk should end. chaptersFrom turns such pages
 * into one list of chapters.
 */
#include "books/story_ext.h"

#include "base/string_ext.h"
#include "books/readability.h"
#include "books/same_chapter.h"
#include "net/hosts.h"
#include "rules/source_texts.h"

namespace reader {

namespace {

// Sites that invent pages end here.
constexpr int kMostContents = 1000;
constexpr int kMostPages = 100;
// From a book's page to its contents.
constexpr int kMostSteps = 3;

using Link = std::optional<StoryNode> Story::*;

QString hrefOf(const std::optional<StoryNode>& node) { return node ? node->href : QString(); }

// One likeness is enough: titles fewer than 4 edits apart, addresses fewer than 8 edits apart, or
// addresses rated above 80 by similar. "Part 1" and "Part 2" are one edit apart and pass.
bool isAlike(const Story& story, const Story& next)
{
    // Of two huge texts the distance takes minutes.
    const auto cut = [](const QString& text) { return text.left(300); };
    return StringExt::levenshteinDistance(cut(next.title), cut(story.title)) < 4
        || StringExt::levenshteinDistance(cut(next.href), cut(story.href)) < 8
        || StringExt::similar(cut(next.href), cut(story.href)) > 80;
}

// One run over the pages of a table of contents or of a chapter.
struct Walk {
    QString base;
    CancelToken cancel;
    Readability::Enough enough;
    // Shared by both directions of a walk. getMore takes one off before it asks for a page, so a
    // page that turns out to be missing or unfit counts as well.
    int pagesLeft;
    // Pages at which the walk must stop. They are compared with the result of comparableLink, so
    // they have to be given in that form.
    QSet<QString> others = {};
    ReadPages pages = {};
    // The addresses of the chapters, or the texts, that earlier pages gave.
    QSet<QString> known = {};

    // False for a page that says nothing new.
    bool add(const Story& story)
    {
        // The set grows only by what it doesn't hold yet, so a single new chapter address or a new
        // text makes the page count as new.
        const qsizetype before = known.size();
        for (const StoryNode& chapter : story.chapters)
            known += chapter.href;
        if (Readability::hasText(story))
            known += story.textContent;
        return known.size() > before;
    }
};
using WalkPtr = std::shared_ptr<Walk>;

// The page behind a link; empty where the walk ends.
Task<Story> getMore(WalkPtr walk, Story story, QString link)
{
    // The link is recorded last, after the other tests have let it pass. One that was recorded
    // before ends the walk, which keeps pages that link to each other from going round forever.
    if (link.isEmpty() || walk->pagesLeft <= 0 || walk->others.contains(comparableLink(link)) || !walk->pages.add(link))
        co_return Story();
    --walk->pagesLeft;
    Story next;
    try {
        next = co_await Readability::parseStory(link, walk->base, walk->enough, walk->cancel);
    } catch (const HttpError& error) {
        // The last page of some sites links to one that isn't there.
        if (!Readability::isGone(error))
            throw;
        co_return Story();
    }
    // Behind the last page some lead back to the first one, or on to the next chapter.
    if (next.href.isEmpty() || !walk->pages.addAnswer(link, next.href) || walk->others.contains(comparableLink(next.href)))
        co_return Story();
    // A page should be contents if the one before was, and lie on the same host. One that differs
    // in either gets through only when its title or address is close to the earlier one.
    const bool isSameKind = next.isToc == story.isToc && hosts::hostOf(next.href) == hosts::hostOf(story.href);
    co_return isSameKind || isAlike(story, next) ? next : Story();
}

bool isOtherChapter(const Story& first, const Story& next)
{
    // Both titles must hold a number before they can tell chapters apart. A further page without a
    // number in its title therefore still belongs to the text.
    const auto number = numberIn(first.article.title), other = numberIn(next.article.title);
    return number && other && number != other;
}

// Adds the pages that follow one of the contents along a link, and gives the last of them.
Task<Story> followContents(
    WalkPtr walk, std::shared_ptr<QList<Story>> stories, Story from, Link link, bool forwards, StoryExt::Report report)
{
    Story current = from;
    while (true) {
        const Story page = co_await getMore(walk, current, hrefOf(current.*link));
        if (page.href.isEmpty())
            co_return current;
        const bool isNew = walk->add(page);
        // Walking back meets the nearest page first, so putting each one in front leaves the list
        // in reading order.
        if (forwards)
            stories->append(page);
        else
            stories->prepend(page);
        co_await report(*stories);
        // A page without news stays in the list but ends the walk, and the page before it is
        // returned as the last one.
        if (!isNew)
            co_return current;
        current = page;
    }
}

Task<> followText(WalkPtr walk, std::shared_ptr<QList<Story>> stories, Story first, Link page, Link chapter, bool forwards)
{
    Story current = first;
    // Where both links are the same, the next page is already another chapter. Two missing links
    // give two empty strings, which are equal and end the walk as well.
    while (hrefOf(current.*page) != hrefOf(current.*chapter)) {
        const Story next = co_await getMore(walk, current, hrefOf(current.*page));
        // Half a text would pass for the whole one.
        if (next.isContent && !Readability::hasText(next))
            throw Error(u"no text on a further page: "_qs + next.href);
        // The title is compared with the first page, not the previous one. The test comes before
        // add, so the text of another chapter isn't recorded as known.
        if (!Readability::hasText(next) || isOtherChapter(first, next) || !walk->add(next))
            co_return;
        if (forwards)
            stories->append(next);
        else
            stories->prepend(next);
        current = next;
    }
}

}

Task<Story> StoryExt::findToc(Story story, QString base, CancelToken cancel)
{
    ReadPages pages;
    // Up to three links are followed. A story that already has chapters comes back without any
    // request, and an empty one means that the trail ended or led in a circle.
    for (int steps = 0; !Readability::hasChapters(story); ++steps) {
        const QString link = hrefOf(story.toc);
        if (steps == kMostSteps || link.isEmpty() || !pages.add(link))
            co_return Story();
        story = co_await Readability::parseStory(link, base, Readability::hasAllChapters, cancel);
    }
    co_return story;
}

Task<QList<Story>> StoryExt::getTocStories(QString link, QString base, Report report, CancelToken cancel)
{
    const auto leadsOn = [](const Story& story) { return Readability::hasAllChapters(story) || !hrefOf(story.toc).isEmpty(); };
    const Story first = co_await Readability::parseStory(link, base, leadsOn, cancel);
    if (!Readability::hasChapters(first) && !leadsOn(first))
        throw Error(u"无效的页面"_qs);
    const Story start = co_await findToc(first, base, cancel);
    if (start.href.isEmpty())
        throw Error(u"无效的目录"_qs);

    const auto walk = std::make_shared<Walk>(Walk {base, cancel, Readability::hasChapters, kMostContents});
    walk->pages.add(link);
    // The contents may lie elsewhere than the given link. With both addresses recorded, no later
    // link can bring either page in again.
    walk->pages.add(start.href);
    walk->add(start);
    const auto stories = std::make_shared<QList<Story>>(QList<Story> {start});
    co_await report(*stories);
    co_await followContents(walk, stories, start, &Story::prevPage, false, report);
    co_await followContents(walk, stories, start, &Story::nextPage, true, report);
    const Story further = co_await followContents(walk, stories, start, &Story::moreToc, true, report);
    // followContents gives back the page it began with when the link led to nothing new. Another
    // address means that there were more contents, whose own next pages are still to be read.
    if (further.href != start.href)
        co_await followContents(walk, stories, further, &Story::nextPage, true, report);
    // These candidates are tried only when no other link has added a page. One that getMore turns
    // down is passed over, and the rest still get their try.
    if (stories->size() == 1) {
        for (const StoryNode& node : start.maybePages) {
            const Story page = co_await getMore(walk, start, node.href);
            if (page.href.isEmpty())
                continue;
            stories->append(page);
            co_await report(*stories);
        }
    }
    co_return QList<Story>(*stories);
}

Task<QList<Story>> StoryExt::getContentStories(QString link, QString base, QSet<QString> others, CancelToken cancel)
{
    const Story first = co_await Readability::parseStory(link, base, Readability::hasText, cancel);
    // The last page of some books leads back to the contents.
    const auto isRead = [](const Story& story) { return Readability::hasText(story) || story.isToc; };
    // The first page is already read, so 99 of the 100 remain for both directions together.
    const auto walk = std::make_shared<Walk>(Walk {base, cancel, isRead, kMostPages - 1, others});
    walk->pages.add(link);
    walk->pages.addAnswer(link, first.href);
    walk->add(first);
    const auto stories = std::make_shared<QList<Story>>(QList<Story> {first});
    co_await followText(walk, stories, first, &Story::prevPage, &Story::prevChapter, false);
    co_await followText(walk, stories, first, &Story::nextPage, &Story::nextChapter, true);
    co_return QList<Story>(*stories);
}

QList<StoryNode> StoryExt::chaptersFrom(const QList<Story>& stories)
{
    QList<StoryNode> nodes;
    QHash<QString, qsizetype> last;
    for (const Story& story : stories) {
        for (const StoryNode& node : story.chapters) {
            // A later entry replaces an earlier one with the same address. For a, b, a the last
            // places are 2 for a and 1 for b, so the entry at 0 is removed below and b, a remain.
            last[node.href] = nodes.size();
            nodes += node;
            nodes.last().index = nodes.size() - 1;
        }
    }
    nodes.removeIf([&](const StoryNode& node) { return last.value(node.href) != node.index; });

    // Some sites begin with the newest one, over all pages.
    qsizetype forwards = 0;
    qsizetype backwards = 0;
    for (qsizetype i = 1; i < nodes.size(); ++i) {
        // A pair counts only when both chapters have a ref of 0 or more; a negative one says
        // nothing about the order.
        const bool isCounted = nodes[i].ref >= 0 && nodes[i - 1].ref >= 0;
        forwards += isCounted && nodes[i].ref > nodes[i - 1].ref;
        backwards += isCounted && nodes[i].ref < nodes[i - 1].ref;
    }
    // Falling pairs must be more than twice the rising ones and at least half as many as the
    // chapters. Refs from 10 down to 1 give 9 falling pairs, enough for 10 chapters; 4 falling
    // against 2 rising change nothing, as 4 isn't above 4.
    if (backwards > 2 * forwards && backwards >= nodes.size() / 2) {
        std::ranges::reverse(nodes);
        for (qsizetype i = 0; i < nodes.size(); ++i)
            nodes[i].index = i;
    }
    return nodes;
}

}
