#include "model/chapter_content.h"

#include "base/reg_exps.h"
#include "base/string_ext.h"
#include "model/chapter.h"

namespace reader {

namespace {

// "一" and "12" begin sentences too: as a title they stand alone in the first line.
bool isNumberInSentence(const QString& text, const QString& title)
{
    static const Regex number(u"[0-9〇零一壹二两贰三叁四肆五伍六陆七柒八捌九玖十拾百佰千仟万萬亿億]+"_qs);
    return number.matchesWhole(title) && StringExt::trim(text.left(text.indexOf(u'\n'))) != title;
}

// Takes out the first match of the title, a pattern, if it begins before `limit`. A title that is no pattern matches
// nothing.
void removeTitle(QString& text, const QString& title, qsizetype limit)
{
    if (isNumberInSentence(text, title))
        return;
    // Nearly all titles stand for themselves, and compiling a pattern for each chapter would take long.
    if (!title.isEmpty() && Regex::escape(title) == title) {
        const QStringView beginning = QStringView(text).first(std::min(text.size(), limit + title.size() - 1));
        if (const qsizetype start = beginning.indexOf(title, 0, Qt::CaseInsensitive); start >= 0)
            text.remove(start, title.size());
    } else if (const auto match = Regex(title, Regex::IgnoreCase).match(text); match && match->start() < limit) {
        text.remove(match->start(), match->length());
    }
}

}

ChapterContent ChapterContent::formChapter(Chapter& chapter)
{
    if (chapter.content) {
        QString& text = *chapter.content;
        text = StringExt::trim(text);
        if (!text.isEmpty()) {
            removeTitle(text, StringExt::trim(chapter.title), 2 * chapter.title.size());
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
