/*
 * Turns a text file into a book's chapters. `open` refuses files that hold no text; `cut` picks
 * the heading rule, then reads and splits the text on the pool and puts the results into the book.
 * `loadFromTxt` shows those chapters first and stores their texts after. Each chapter keeps its
 * start and end in the whole text, from which `loadContentFromTxt` cuts it again when its content
 * is empty.
 */
#include "books/book_on_txt.h"

#include "base/charset.h"
#include "base/file_ext.h"
#include "base/string_ext.h"
#include "books/book_utils.h"
#include "books/import_error.h"
#include "books/txt_splitter.h"
#include "model/book_props.h"
#include "settings/num_ext.h"
#include "settings/prefs_other.h"
#include "settings/prefs_read_control.h"
#include "store/chapter_content_dbm.h"
#include "store/dbm.h"
#include "store/txt_toc_rule_dbm.h"

namespace reader {

namespace {

// Holds only the path: each call of `text` reads the file anew.
class TxtFile : public BookFile {
public:
    explicit TxtFile(QString path) : m_path(std::move(path)) { }
    QString text() const override { return FileExt::readText(m_path); }

private:
    QString m_path;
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
    // These skip the count below, because UTF-16 has a zero byte in each Latin letter and would be
    // taken for a picture or program.
    if (charset::detect(head).startsWith(u"utf"))
        return;
    // Tab to carriage return, 9 to 13, are usual in texts and don't count.
    const auto controls = std::ranges::count_if(head, [](uchar byte) { return byte < 0x20 && (byte < '\t' || byte > '\r'); });
    // More than one in a hundred is too many: of 4096 bytes, 40 control characters pass and 41
    // don't.
    if (controls * 100 > head.size())
        throw ImportError("import_failure_noText");
}

// What the pool brings back. `chapters` and `contents` have the same order and length.
struct Split {
    QString text;
    QString wordCount;
    QList<ChapterPtr> chapters;
    QList<ChapterContent> contents;
};

// The rule that the book names, or else the one that the user prefers.
Task<std::optional<Regex>> headingRule(BookPtr book)
{
    bool isNumber = false;
    // A `tocUrl` of "12" names rule 12; an empty one is no number and leads to the user's
    // preferred rule.
    qint64 id = book->tocUrl.toLongLong(&isNumber);
    if (!isNumber)
        id = PrefsOther::txtRuleId();
    const auto rule = co_await Dbm::txtTocRule().getBy(id);
    // An empty one would find a heading before each character.
    if (!rule || rule->rule.isEmpty())
        co_return std::nullopt;
    // Multiline lets a closing `$` match at the end of each line, not just at the end of the text.
    const Regex pattern(rule->rule, rule->rule.endsWith(u'$') ? Regex::Multiline : Regex::NoFlag);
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
    // For the first chapter of "Tale" this is "Tale_1_" and the hash of its title. The number
    // keeps chapters with equal titles apart, but the address changes when a chapter moves or is
    // renamed.
    chapter->url = book.name + '_' + QString::number(index + 1) + '_' + StringExt::md5Code(part.title);
    chapter->content = part.content;
    return chapter;
}

Split split(const BookFields& book, const QString& path, const std::optional<Regex>& heading, qint64 maxLength)
{
    Split result;
    result.text = FileExt::readText(path);
    result.wordCount = IntExt::byteDescription(txtWordCount(result.text));
    for (const TxtChapter& part : splitTxt(result.text, heading, maxLength)) {
        // The size before appending is the index, so numbering starts at 0.
        result.chapters.append(chapterOf(book, part, result.chapters.size()));
        result.contents.append(ChapterContent::formChapter(*result.chapters.last()));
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

Task<QList<ChapterContent>> BookOnTxt::cut(BookPtr book)
{
    const QString path = BookProps::file(*book);
    const auto heading = co_await headingRule(book);
    const Split parts
        = co_await runOnPool([fields = BookFields(*book), path, heading, maxLength = PrefsReadControl::chapterMaxLen()] {
              return split(fields, path, heading, maxLength);
          });
    book->txtContent = parts.text;
    book->wordCount = parts.wordCount;
    book->chapters = parts.chapters;
    co_return QList<ChapterContent>(parts.contents);
}

Task<> BookOnTxt::loadFromTxt(BookPtr book, OnChapters onChapters)
{
    // Checked before `cut`, which would replace the book's chapters although texts of it are still
    // stored.
    if (!QFileInfo::exists(BookProps::file(*book)) && !(co_await Dbm::content().getGains(book->bookUrl)).isEmpty())
        throw Error(u"the file of the book is gone: "_qs + book->bookUrl);

    const QList<ChapterContent> texts = co_await cut(book);
    // They bring their texts, which can be read before they are stored.
    onChapters(book->chapters);
    co_await BookUtils::keepTexts(texts);
}

Task<> ChapterOnTxt::loadContentFromTxt(ChapterPtr chapter, BookPtr book)
{
    if (!chapter->content.value_or(QString()).isEmpty() || chapter->start >= chapter->end)
        co_return;
    // Read once and kept in the book, so that further chapters are cut from memory. `cut` fills
    // the same field.
    if (!book->txtContent)
        book->txtContent = co_await FileExt::getFileContent(BookProps::file(*book));
    // If the text has become shorter, `mid` gives what is left: from 900 to 1200 in a text of 1000
    // characters, 100 come. A start beyond the end leaves the chapter as it was.
    if (book->txtContent->size() >= chapter->start)
        chapter->content = book->txtContent->mid(chapter->start, chapter->end - chapter->start);
}

}
