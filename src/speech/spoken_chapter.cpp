/*
 * Loads a chapter, turns it into the reader's lines on a pool and cuts these into fragments to be
 * said; the other methods convert between shares of the text, offsets and paragraphs. Offsets
 * count UTF-16 units of the joined text.
 */
#include "speech/spoken_chapter.h"

#include "books/book_on_read.h"
#include "books/reader_line.h"
#include "settings/prefs_read_layout.h"

#include <cmath>

namespace reader {

namespace {

SpokenChapterPtr cut(int index, const QList<ReaderLine>& lines, const QList<RoleRule>& rules, bool isCustom)
{
    const auto chapter = std::make_shared<SpokenChapter>();
    chapter->index = index;
    chapter->text = ReaderUtils::textOfLines(lines);
    // The last character of each line is cut off here; paragraphAt() and startOf() add it back as
    // + 1.
    for (const ReaderLine& line : lines)
        chapter->paragraphs += line.text.chopped(1);
    chapter->fragments = TextSplitting::splitIntoRoleFragments(chapter->text, rules, isCustom);

    // Without a line of content start is the end of the text, so a chapter with only a title
    // counts as empty.
    const auto content = std::ranges::find(lines, TextScope::content, &ReaderLine::scope);
    const qsizetype start = content == lines.end() ? chapter->text.size() : content->range.start;
    chapter->isEmpty = chapter->fragments.isEmpty() || chapter->fragments.last().end <= start;
    return chapter;
}

}

// Shares of a text may fall just before the place that they come from.
qsizetype SpokenChapter::offsetAt(double progress) const
{
    const qsizetype offset = std::clamp<qsizetype>(std::llround(progress * double(text.size())), 0, text.size());
    return offset > 0 && offset < text.size() && text[offset].isLowSurrogate() ? offset - 1 : offset;
}

int SpokenChapter::paragraphAt(qsizetype offset) const
{
    // Paragraphs of 3 and 5 characters end at 4 and 10: offset 3 is in the first, 4 in the second.
    // Behind the end the last one is given, and 0 when there are none.
    qsizetype end = 0;
    for (int i = 0; i < paragraphs.size(); ++i) {
        end += paragraphs[i].size() + 1;
        if (offset < end)
            return i;
    }
    return std::max(int(paragraphs.size()) - 1, 0);
}

qsizetype SpokenChapter::startOf(int paragraph) const
{
    qsizetype start = 0;
    for (int i = 0; i < paragraph && i < paragraphs.size(); ++i)
        start += paragraphs[i].size() + 1;
    return start;
}

Task<SpokenChapterPtr> SpokenChapter::load(BookPtr book, int index, QList<RoleRule> rules, bool isCustom)
{
    const ChapterPtr chapter = book->chapters.value(index);
    // Answered with an empty chapter, not with null, which means that loading failed.
    if (!chapter || chapter->isVolume) {
        const auto heading = std::make_shared<SpokenChapter>();
        heading->index = index;
        heading->isEmpty = true;
        co_return SpokenChapterPtr(heading);
    }
    co_await BookOnRead::api_getChapterContent(book, chapter);
    if (!chapter->content && !chapter->pureContent)
        co_return SpokenChapterPtr();
    const bool isTitleSplit = PrefsReadLayout::splitChTitle();
    co_return co_await runOnPool([=, title = chapter->showTitle(), content = chapter->showContent()] {
        return cut(index, ReaderUtils::generateLines(title, content, false, isTitleSplit), rules, isCustom);
    });
}

}
