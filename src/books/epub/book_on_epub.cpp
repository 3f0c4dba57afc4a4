#include "books/epub/book_on_epub.h"

#include "base/event_bus.h"
#include "base/events.h"
#include "base/save_file.h"
#include "base/string_ext.h"
#include "books/book_utils.h"
#include "books/epub/epub_file.h"
#include "books/harmless_picture.h"
#include "books/import/stored_name.h"
#include "model/ana_cache.h"
#include "model/book_props.h"
#include "settings/folder.h"
#include "settings/num_ext.h"
#include "settings/own_path.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/dbm.h"
#include "store/reader_database.h"
#include "store/tables.h"

#include <QBuffer>
#include <QImageReader>

namespace reader {

namespace {

// What is missing when an entry has no text.
const QString kNothing = QStringLiteral("-----");

constexpr int kLongestCover = 4000;

QString textOf(const QList<EpubEntry>& entries)
{
    QString text;
    for (const EpubEntry& entry : entries)
        text += entry.title + u'\n' + entry.text + u'\n' + textOf(entry.children);
    return text;
}

struct OpenEpub : BookFile {
    explicit OpenEpub(const QString& path) : BookFile(path), content(EpubFile::read(path)) { }
    QString text() const override { return textOf(content.entries); }

    const EpubFile content;
};

struct Texts {
    QString author;
    // The cover's file name; empty when there is no cover.
    QString cover;
    QString wordCount;
    QList<ChapterPtr> chapters;
};

QString withoutBlanks(const QString& text)
{
    static const Regex whiteSpace(u"\\s+"_qs);
    return whiteSpace.replace(text, QString());
}

// How many paragraphs from `start` on are the title together: it may stand on several lines.
qsizetype headingAt(const QStringList& paragraphs, qsizetype start, const QString& title)
{
    QString heading;
    for (qsizetype i = start; i < paragraphs.size() && heading.size() < title.size(); ++i) {
        heading += withoutBlanks(paragraphs[i]);
        if (heading.compare(title, Qt::CaseInsensitive) == 0)
            return i + 1 - start;
    }
    return 0;
}

// "Moby-Dick" for "Moby-Dick; or, The Whale", too.
bool isTitle(const QString& paragraph, const QStringList& titles)
{
    const QString line = withoutBlanks(paragraph);
    return std::ranges::any_of(titles, [&](const QString& each) {
        const QString title = withoutBlanks(each);
        return title.startsWith(line, Qt::CaseInsensitive)
            && (title.size() == line.size() || !title[line.size()].isLetterOrNumber());
    });
}

// The paragraphs without the title, and without those of the book and its parts above it. Further on the title stands in a list
// of contents, and behind a sentence it is text.
QString withoutHeading(QStringList paragraphs, const QString& title, const QStringList& above)
{
    constexpr qsizetype headings = 4;
    static const Regex sentence(u"[。！？…”」』]$|\\s[a-z].*[.!?\"]$"_qs);
    const QString wanted = withoutBlanks(title);
    for (qsizetype i = 0; i < std::min(headings, paragraphs.size()) && !wanted.isEmpty(); ++i) {
        if (const qsizetype length = headingAt(paragraphs, i, wanted); length > 0) {
            paragraphs.remove(i, length);
            const auto isAbove = [&](const QString& paragraph) { return isTitle(paragraph, above); };
            paragraphs.erase(std::remove_if(paragraphs.begin(), paragraphs.begin() + i, isAbove), paragraphs.begin() + i);
            break;
        }
        if (sentence.hasMatch(paragraphs[i]))
            break;
    }
    return paragraphs.join(u'\n');
}

class ChapterMaker {
public:
    explicit ChapterMaker(QString bookUrl) : m_bookUrl(std::move(bookUrl)) { }

    // `above`: the titles of the book and of the parts that hold the entries.
    QList<ChapterPtr> make(const QList<EpubEntry>& entries, const QStringList& above, const QString& parent = {})
    {
        QList<ChapterPtr> chapters;
        for (const EpubEntry& entry : entries) {
            auto chapter = std::make_shared<Chapter>();
            chapter->title = entry.title;
            chapter->bookUrl = m_bookUrl;
            chapter->url = (parent.isEmpty() ? m_bookUrl : parent) + '_' + keyOf(entry, parent);
            chapter->isGain = 1;
            chapter->tag = parent;
            const QString text = withoutHeading(StringExt::pureParagraphs(entry.text), entry.title, above);
            chapter->content = text.isEmpty() ? kNothing : text;
            chapter->children = make(entry.children, above + QStringList(entry.title), chapter->url);
            chapters.append(chapter);
        }
        return chapters;
    }

private:
    // The anchor, unless another file under the same parent uses it too.
    QString keyOf(const EpubEntry& entry, const QString& parent)
    {
        if (!entry.anchor)
            return entry.fileName;
        QString& file = m_anchors[{parent, *entry.anchor}];
        if (file.isEmpty())
            file = entry.fileName;
        return file == entry.fileName ? *entry.anchor : entry.fileName + '#' + *entry.anchor;
    }

    QString m_bookUrl;
    QHash<std::pair<QString, QString>, QString> m_anchors;
};

QString coverName(const QString& bookUrl) { return storedName(QFileInfo(bookUrl).completeBaseName()) + u".png"_qs; }

// False when the picture can't be read. One that can't be written now may be written another time.
bool writeCover(const QString& name, QByteArray picture)
{
    QBuffer buffer(&picture);
    buffer.open(QIODevice::ReadOnly);
    QImageReader reader(&buffer);
    const QImage image = isHarmlessPicture(reader) ? readPicture(reader, kLongestCover) : QImage();
    QSaveFile file(Folder::cover().filePath(name));
    if (!image.isNull() && file.open(QIODevice::WriteOnly) && image.save(&file, "PNG"))
        guarded("keeping a cover", [&] { commitFile(file); });
    return !image.isNull();
}

// Whose cover may lie there under the book's name.
enum class Former { own, other };

// The cover's file name, also when there is no such file yet. A book without an address is only looked at.
QString keepCover(const QString& bookUrl, const QByteArray& picture, Former former)
{
    if (picture.isEmpty() || bookUrl.isEmpty())
        return {};
    const QString name = coverName(bookUrl);
    if (former == Former::other)
        QFile::remove(Folder::cover().filePath(name));
    if (!Folder::cover().existsSync(name))
        writeCover(name, picture);
    return name;
}

// The EPUB files that hold no cover which can be read, as they were then: each start would open them again.
class Coverless {
public:
    explicit Coverless(const QString& bookUrl)
        : m_key(u"__coverless_"_qs + bookUrl)
        , m_path(BookProps::file(BookFields {.bookUrl = bookUrl}))
        , m_file(describe())
    {
    }
    bool isKnown() const { return AnaCache::instance().get(m_key) == m_file; }
    // Unless the file has gone or changed while it was read.
    void note() const
    {
        if (describe() == m_file)
            AnaCache::instance().set(m_key, m_file);
    }

private:
    QString describe() const
    {
        const QFileInfo file(m_path);
        return u"%1 %2"_qs.arg(file.size()).arg(file.lastModified().toMSecsSinceEpoch());
    }

    const QString m_key;
    const QString m_path;
    const QString m_file;
};

bool lacksCover(const BookFields& book)
{
    // The cover of a site, or one that comes with the program.
    const bool isElsewhere = book.coverUrl.contains(u"://") || book.coverUrl.startsWith(u"assets");
    return !isElsewhere && !QFileInfo(ownPath(Folder::cover(), book.coverUrl)).isFile()
        && QFileInfo::exists(BookProps::file(book)) && !Coverless(book.bookUrl).isKnown();
}

// Gives the name under which the cover is there now, if it is.
QString makeCover(const QString& bookUrl)
{
    const QString name = coverName(bookUrl);
    guarded("making a cover", [&] {
        const Coverless file(bookUrl);
        if (!Folder::cover().existsSync(name) && !writeCover(name, EpubFile::readCover(BookProps::file({.bookUrl = bookUrl}))))
            file.note();
    });
    return Folder::cover().existsSync(name) ? name : QString();
}

Texts textsOf(const BookFields& book, const EpubFile& epub, Former former)
{
    Texts texts;
    texts.author = epub.author.value_or(QString());
    texts.cover = keepCover(book.bookUrl, epub.cover, former);
    texts.chapters = Chapter::expand(ChapterMaker(book.bookUrl).make(epub.entries, {epub.title, book.name}));
    // The library has one chapter for each address: a part may begin in the file of its first chapter.
    QHash<QString, ChapterPtr> last;
    for (const ChapterPtr& chapter : std::as_const(texts.chapters))
        last[chapter->url] = chapter;
    texts.chapters.removeIf([&](const ChapterPtr& chapter) { return last[chapter->url] != chapter; });
    qint64 length = 0;
    for (qsizetype i = 0; i < texts.chapters.size(); ++i) {
        Chapter& chapter = *texts.chapters[i];
        chapter.index = i;
        chapter.start = length;
        chapter.end = length += chapter.content->size();
    }
    texts.wordCount = IntExt::byteDescription(length);
    return texts;
}

}

BookPtr bookFromEpub(const QString& path) { return BookFormat::of(BookFamily::epub)->newBook(path); }

std::shared_ptr<const BookFile> BookOnEpub::open(const QString& path) { return std::make_shared<const OpenEpub>(path); }

Task<> BookOnEpub::cut(BookPtr book, std::shared_ptr<const BookFile> file)
{
    const Texts texts = co_await runOnPool([=, fields = BookFields(*book)] {
        const auto* open = dynamic_cast<const OpenEpub*>(file.get());
        // An older edition has left one, or a deleted book that was called the same.
        return textsOf(fields, open ? open->content : EpubFile::read(BookProps::file(fields)), Former::other);
    });
    book->author = texts.author;
    // Views may show the older edition's, which was called the same, or have looked for it before the file came.
    if (!texts.cover.isEmpty() && std::exchange(book->coverUrl, texts.cover) == texts.cover)
        Event::bus().fire(FileEvent {{}, ImportType::image});
    book->chapters = texts.chapters;
    book->wordCount = texts.wordCount;
}

Task<> BookOnEpub::makeMissingCovers()
{
    const QList<BookFields> books = co_await Dbm::dataDatabase()->run([](store::Connection& c) {
        return c.select(store::tables::books, store::where("book_url LIKE '%.epub' AND cover_url <> ''"));
    });
    // Opened here, so that the pool finds it.
    AnaCache::instance();
    const auto without = co_await runOnPool([=] {
        QList<BookFields> found;
        std::ranges::copy_if(books, std::back_inserter(found), lacksCover);
        return found;
    });
    for (const BookFields& book : without) {
        const QString made = co_await runOnPool([url = book.bookUrl] { return makeCover(url); });
        if (made.isEmpty())
            continue;
        // Other programs and older versions have called it otherwise.
        if (made != book.coverUrl)
            co_await Dbm::book().update(book.bookUrl, {store::set<&BookFields::coverUrl>(made)});
        Event::bus().fire(FileEvent {{}, ImportType::image});
    }
}

Task<> ChapterOnEpub::loadContentFromEpub(ChapterPtr chapter, BookPtr book)
{
    const auto stored = co_await BookUtils::keptText(chapter);
    if (stored) {
        chapter->content = stored->content;
        chapter->pureContent = stored->pureContent;
        chapter->pureTitle = stored->pureTitle;
        co_return;
    }
    // A reload has removed it. The file still has it.
    const Texts texts = co_await runOnPool(
        [fields = BookFields(*book)] { return textsOf(fields, EpubFile::read(BookProps::file(fields)), Former::own); });
    auto text = std::ranges::find(texts.chapters, chapter->url, &Chapter::url);
    // An older version of the program may have cut the book otherwise.
    if (text == texts.chapters.end())
        text = std::ranges::find(texts.chapters, chapter->title, &Chapter::title);
    if (text != texts.chapters.end())
        chapter->content = (*text)->content;
}

}
