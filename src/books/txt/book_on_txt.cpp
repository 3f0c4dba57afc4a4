/*
 * Makes chapters out of a plain-text file and loads their text when it is wanted. Opening refuses
 * what is no text, cutting looks up the heading rule, splits the whole text on the pool and then
 * fills the book. Later loads take a chapter out of the text by the start and end that the split
 * gave it.
 */
#include "books/txt/book_on_txt.h"

#include "base/charset.h"
#include "base/file_ext.h"
#include "base/string_ext.h"
#include "books/import/import_error.h"
#include "books/txt/txt_splitter.h"
#include "model/book_props.h"
#include "model/chapter_content.h"
#include "settings/num_ext.h"
#include "settings/prefs_other.h"
#include "settings/prefs_read_control.h"
#include "store/dbm.h"
#include "store/txt_toc_rule_dbm.h"

namespace reader {

namespace {

class TxtFile : public BookFile {
public:
    using BookFile::BookFile;
    QString text() const override { return FileExt::readText(path); }
};

// Pictures and programs hold control characters, texts hardly any.
void refuseNoText(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw Error(file.errorString());
    const QByteArray head = file.read(4096);
    if (head.isEmpty())
        throw ImportError("import_failure_empty");
    // This has to come before the count: in UTF-16 a zero byte stands beside each Latin letter,
    // which would look like a control character.
    if (charset::detect(head).startsWith(u"utf"))
        return;
    // Taken as uchar, since bytes from 0x80 on would be negative in a signed char and count as
    // controls. Of 4096 bytes 40 controls pass, 41 don't.
    const auto controls = std::ranges::count_if(head, [](uchar byte) { return byte < 0x20 && (byte < '\t' || byte > '\r'); });
    if (controls * 100 > head.size())
        throw ImportError("import_failure_noText");
}

struct Split {
    QString wordCount;
    QList<ChapterPtr> chapters;
};

// The rule that the book names, or else the one that the user prefers.
Task<std::optional<Regex>> headingRule(BookPtr book)
{
    bool isNumber = false;
    // An address that is no number, or is empty, leads to the preferred rule. Without a usable
    // rule the result is empty, and the splitter gets none.
    qint64 id = book->tocUrl.toLongLong(&isNumber);
    if (!isNumber)
        id = PrefsOther::txtRuleId();
    const auto rule = co_await Dbm::txtTocRule().getBy(id);
    // An empty one would find a heading before each character.
    if (!rule || rule->rule.isEmpty())
        co_return std::nullopt;
    // A heading is a line: "^" stands for the beginning of each, whatever the rule ends with.
    const Regex pattern(rule->rule, Regex::Multiline);
    if (!pattern.isValid()) {
        qWarning().noquote() << "manualExp error:" << pattern.error();
        co_return std::nullopt;
    }
    co_return std::optional(pattern);
}

ChapterPtr chapterOf(const BookFields& book, const TxtChapter& part, qint64 index)
{
    auto chapter = std::make_shared<Chapter>();
    chapter->title = part.title;
    chapter->start = part.start;
    chapter->end = part.end;
    chapter->bookUrl = book.bookUrl;
    chapter->baseUrl = book.origin;
    chapter->index = index;
    chapter->isGain = 1;
    // The number keeps chapters with the same title apart. It counts from 1, so index 2 gives
    // "_3_", and a chapter inserted above changes the addresses of those below.
    chapter->url = book.name + '_' + QString::number(index + 1) + '_' + StringExt::md5Code(part.title);
    chapter->content = part.content;
    return chapter;
}

Split split(const BookFields& book, const QString& text, const std::optional<Regex>& heading, qint64 maxLength)
{
    Split result {IntExt::byteDescription(txtWordCount(text)), {}};
    for (const TxtChapter& part : splitTxt(text, heading, maxLength)) {
        result.chapters.append(chapterOf(book, part, result.chapters.size()));
        ChapterContent::formChapter(*result.chapters.last());
    }
    return result;
}

}

BookPtr bookFromTxt(const QString& path) { return BookFormat::of(BookFamily::txt)->newBook(path); }

std::shared_ptr<const BookFile> BookOnTxt::open(const QString& path)
{
    refuseNoText(path);
    return std::make_shared<const TxtFile>(path);
}

Task<> BookOnTxt::cut(BookPtr book, std::shared_ptr<const BookFile> file)
{
    const auto heading = co_await headingRule(book);
    // The work gets copies of the fields, the rule and the length, taken before it starts. The
    // book itself is written after it has ended.
    const Split parts = co_await runOnPool([=, fields = BookFields(*book), maxLength = PrefsReadControl::chapterMaxLen()] {
        return split(fields, file ? file->text() : FileExt::readText(BookProps::file(fields)), heading, maxLength);
    });
    book->wordCount = parts.wordCount;
    book->chapters = parts.chapters;
}

Task<> ChapterOnTxt::loadContentFromTxt(ChapterPtr chapter, BookPtr book)
{
    if (!chapter->content.value_or(QString()).isEmpty() || chapter->start >= chapter->end)
        co_return;
    // The whole text stays with the book, so the next chapter needn't read the file again.
    if (!book->txtContent)
        book->txtContent = co_await FileExt::getFileContent(BookProps::file(*book));
    // When the file has become shorter than the start, the content stays as it was. When just the
    // end lies beyond it, mid() returns what is left.
    if (book->txtContent->size() >= chapter->start)
        chapter->content = book->txtContent->mid(chapter->start, chapter->end - chapter->start);
}

}
