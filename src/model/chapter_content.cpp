#include "model/chapter_content.h"

#include "base/reg_exps.h"
#include "base/string_ext.h"
#include "model/chapter.h"

namespace reader {

ChapterContent ChapterContent::formChapter(Chapter& chapter)
{
    if (chapter.content) {
        QString& text = *chapter.content;
        text = StringExt::trim(text);
        // The title is taken as a pattern, and one that is none matches nothing.
        const auto title = RegExpExt::from(StringExt::trim(chapter.title));
        if (title && !text.isEmpty()) {
            const auto match = title->match(text);
            if (match && match->start() < 2 * chapter.title.size())
                text.remove(match->start(), match->length());
            if (text.isEmpty())
                text = QStringLiteral("-----");
        }
    }
    return {chapter.url, chapter.bookUrl, chapter.title, chapter.content.value_or(QString()),
        chapter.pureTitle.value_or(QString()), chapter.pureContent.value_or(QString())};
}

Json ChapterContent::toJson() const
{
    return {{"url", url}, {"bookUrl", bookUrl}, {"title", title}, {"content", content}, {"pureTitle", pureTitle},
        {"pureContent", pureContent}};
}

}
