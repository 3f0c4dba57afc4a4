#include "books/book_on_source.h"

#include "base/regex.h"
#include "base/task.h"
#include "books/book_services.h"
#include "books/shifted_text.h"
#include "books/stored_book_props.h"
#include "rules/source_http.h"
#include "settings/trans.h"

namespace reader {

namespace {

// "<p>One.</p><p>Two.</p>" are two paragraphs, but nothing stands between them once the tags are gone.
QString withLineBreaks(const QString& text)
{
    static const Regex block(u"</?(?:p|div|h[1-6]|li|tr|blockquote)\\b"_qs, Regex::IgnoreCase);
    return block.replace(text, [](const Regex::Match& tag) { return u'\n' + tag.text(0); });
}

}

Task<> BookOnSource::loadFromSource(BookPtr book, OnChapters onChapters)
{
    const BookSourcePtr source = co_await BookProps::getBookSource(book);
    if (!source)
        throw Error(Trans::tr(QStringLiteral("book_webIsUnsupported")));
    // Sources of audio books tell the voices there.
    if (source->bookSourceType == 1)
        source->ruleBookInfo.ttsDice = QStringLiteral("$.book_tts_dice");
    co_await SourceHttp::updateBook(source, book, std::move(onChapters));
}

Task<> ChapterOnSource::loadContentFromSource(ChapterPtr chapter, BookPtr book)
{
    const BookSourcePtr source = co_await BookProps::getBookSource(book);
    if (!source) {
        co_await BookServices::loadContentFromWeb(chapter, book);
        co_return;
    }
    const QString text = co_await SourceHttp::getChapterContent(source, chapter, book);
    // Else it would count as a chapter without words, which listeners pass over.
    if (text.isNull())
        co_return;
    if (book->type == BookType::novel)
        chapter->content = co_await runOnPool([text] { return withLineBreaks(withShiftedText(text)); });
    else
        chapter->content = text;
}

}
