/*
 * Turns a chapter into the record that is stored for it. formChapter first tidies the chapter's
 * own raw text in place, then of copies the fields, with empty texts for those that are not set.
 */
#include "model/chapter_content.h"

#include "base/string_ext.h"
#include "model/chapter.h"

namespace reader {

namespace {

// Takes out the line that is the title, if it begins before `limit`. "父亲" may also be how the text begins.
void removeTitle(QString& text, const QString& title, qsizetype limit)
{
    for (qsizetype start = 0; start < std::min(limit, text.size());) {
        const qsizetype found = text.indexOf(u'\n', start);
        const qsizetype end = found < 0 ? text.size() : found;
        // The whole line has to match, apart from case and outer spaces, so a sentence that merely
        // starts with the title stays.
        if (QStringView(text).sliced(start, end - start).trimmed().compare(title, Qt::CaseInsensitive) == 0) {
            text.remove(start, end - start);
            return;
        }
        start = end + 1;
    }
}

}

ChapterContent ChapterContent::formChapter(Chapter& chapter)
{
    if (chapter.content) {
        QString& text = *chapter.content;
        text = StringExt::trim(text);
        if (!text.isEmpty()) {
            // Twice the title's length leaves room for a short line before it: with the nine
            // characters of "Chapter 1", a line that starts at 6 is checked, one at 18 is not.
            removeTitle(text, StringExt::trim(chapter.title), 2 * chapter.title.size());
            // The text was nothing but the title. The dashes keep it from looking like a chapter
            // without text.
            if (text.isEmpty())
                text = QStringLiteral("-----");
        }
    }
    return of(chapter);
}

ChapterContent ChapterContent::of(const Chapter& chapter)
{
    return {chapter.url, chapter.bookUrl, chapter.title, chapter.content.value_or(QString()),
        chapter.pureTitle.value_or(QString()), chapter.pureContent.value_or(QString())};
}

Json ChapterContent::toJson() const
{
    return {{"url", url}, {"bookUrl", bookUrl}, {"title", title}, {"content", content}, {"pureTitle", pureTitle},
        {"pureContent", pureContent}};
}

}
