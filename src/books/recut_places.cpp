#include "books/recut_places.h"

#include "base/text_split.h"
#include "books/book_on_read.h"
#include "books/reader_line.h"
#include "books/same_words.h"
#include "model/book_props.h"
#include "model/chapter_content.h"
#include "store/book_dbm.h"
#include "store/bookmark_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"

namespace reader {

namespace {

QString laidOut(const Chapter& chapter)
{
    return ReaderUtils::textOfLines(ReaderUtils::generateLines(chapter.showTitle(), chapter.showContent(), false));
}

QString textOf(const QString& book, const ChapterFields& chapter) { return book.mid(chapter.start, chapter.end - chapter.start); }

// The first one that ends behind the place.
qint64 chapterAt(const QList<ChapterFields>& chapters, qint64 place)
{
    const auto found = std::ranges::upper_bound(chapters, place, {}, &ChapterFields::end);
    return std::min<qint64>(found - chapters.begin(), chapters.size() - 1);
}

// Where its words stand, nearest to the old place.
qint64 placeOf(const QString& words, const QString& text, qint64 old)
{
    const qint64 behind = words.isEmpty() ? -1 : text.indexOf(words, old);
    const qint64 before = words.isEmpty() ? -1 : text.lastIndexOf(words, old);
    if (behind < 0 && before < 0)
        return old;
    if (behind < 0 || before < 0)
        return std::max(behind, before);
    return behind - old <= old - before ? behind : before;
}

// A bookmark counts pages, which only the reader knows: they get about the length that they had.
QList<Bookmark> moved(
    QList<Bookmark> bookmarks, const QList<ChapterFields>& before, const QList<ChapterFields>& now, const QString& text)
{
    constexpr qint64 usualPage = 500;
    QSet<std::pair<qint64, qint64>> taken;
    for (Bookmark& bookmark : bookmarks) {
        const ChapterFields old = before.value(bookmark.chapterIndex);
        const qint64 near = std::clamp(old.start + bookmark.chapterPos * usualPage, old.start, std::max(old.start, old.end));
        const qint64 place = placeOf(bookmark.content.trimmed(), text, near);
        const qint64 page = bookmark.chapterPos > 0 && place > old.start ? (place - old.start) / bookmark.chapterPos : usualPage;
        bookmark.chapterIndex = chapterAt(now, place);
        const ChapterFields& chapter = now[bookmark.chapterIndex];
        bookmark.chapterName = chapter.title;
        bookmark.chapterPos = std::max<qint64>(place - chapter.start, 0) / std::max<qint64>(page, 1);
        while (taken.contains({bookmark.chapterIndex, bookmark.chapterPos}))
            ++bookmark.chapterPos;
        taken.insert({bookmark.chapterIndex, bookmark.chapterPos});
    }
    return bookmarks;
}

QList<ChapterFields> fieldsOf(const Book& book)
{
    QList<ChapterFields> fields;
    for (const ChapterPtr& chapter : book.chapters)
        fields.append(*chapter);
    return fields;
}

}

Task<RecutPlaces> RecutPlaces::of(BookPtr book)
{
    RecutPlaces places;
    if (book->chapters.isEmpty())
        book->chapters = co_await Dbm::chapter().gets(book->bookUrl);
    places.m_chapters = fieldsOf(*book);
    const ChapterPtr chapter = book->durChapterIndex < 0 ? nullptr : book->chapters.value(book->durChapterIndex);
    if (!chapter)
        co_return places;
    co_await BookOnRead::api_getChapterContent(book, chapter, true);
    places.m_current = *chapter;
    places.m_text = laidOut(*chapter);
    const auto place = BookProps::place(*book);
    places.m_start = place && place->chapterUrl == chapter->url ? place->start : 0;
    co_return places;
}

Task<std::optional<RecutPlaces>> RecutPlaces::ofSetAside(BookPtr book)
{
    RecutPlaces places;
    places.m_chapters = co_await Dbm::chapter().getsSetAside(book->bookUrl);
    const QList<ChapterFields> now = fieldsOf(*book);
    const bool isSameText = book->txtContent && !places.m_chapters.isEmpty() && places.m_chapters.last().end == now.last().end;
    if (!isSameText || std::ranges::equal(places.m_chapters, now, {}, &ChapterFields::start, &ChapterFields::start))
        co_return std::nullopt;
    if (book->durChapterIndex < 0 || book->durChapterIndex >= places.m_chapters.size())
        co_return places;
    Chapter chapter(places.m_chapters[book->durChapterIndex]);
    chapter.content = StringExt::pureContent(textOf(*book->txtContent, chapter));
    ChapterContent::formChapter(chapter);
    places.m_current = chapter;
    places.m_text = laidOut(chapter);
    const auto place = BookProps::place(*book);
    places.m_start = place && place->chapterUrl == chapter.url ? place->start : 0;
    co_return places;
}

qint64 RecutPlaces::placeIn(const QString& text) const
{
    return m_current->start + placeOfWords(m_text, m_start, textOf(text, *m_current));
}

Task<QList<Bookmark>> RecutPlaces::bookmarksIn(BookPtr book) const
{
    const auto before = m_chapters;
    const auto bookmarks = co_await Dbm::bookmark().gets(book->bookUrl);
    co_return co_await runOnPool(
        [=, now = fieldsOf(*book), text = *book->txtContent] { return moved(bookmarks, before, now, text); });
}

void RecutPlaces::setChapter(Book& book) const
{
    if (!m_current)
        return;
    book.durChapterIndex = chapterAt(fieldsOf(book), placeIn(*book.txtContent));
    book.durChapterPos = 0;
    book.durChapterTitle = book.chapters[book.durChapterIndex]->title;
}

Task<> RecutPlaces::moveTo(BookPtr book) const
{
    if (!m_current || book->chapters.isEmpty() || !book->txtContent)
        co_return;
    const QString text = *book->txtContent;
    const qint64 place = placeIn(text);
    const qint64 index = chapterAt(fieldsOf(*book), place);
    const ChapterPtr chapter = book->chapters[index];
    co_await BookOnRead::api_getChapterContent(book, chapter, true);
    const qint64 start = placeOfWords(textOf(text, *chapter), std::max<qint64>(place - chapter->start, 0), laidOut(*chapter));
    co_await Dbm::book().read(book, index, 0, BookProps::Place {chapter->url, start});
}

}
