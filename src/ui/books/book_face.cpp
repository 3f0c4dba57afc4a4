/*
 * Turns one book into the texts, colours and flags that QML binds to. Nothing is cached: each
 * getter computes its value from the current book, so emitting `changed` is enough to make the
 * bindings ask again. A new book, another language and the setting that hides sources all go
 * through that one signal, while the loading state has its own. When the book carries goods, some
 * getters answer from these instead, and the cover and link methods check for them too.
 */
#include "ui/books/book_face.h"

#include "base/string_ext.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "books/stored_book_props.h"
#include "model/book_props.h"
#include "model/source_ext.h"
#include "model/taobaoke_goods.h"
#include "settings/date_time_ext.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "ui/books/book_extra.h"
#include "ui/books/book_panel.h"
#include "ui/text/translator.h"

namespace reader {

namespace {
// All faces without a book share it: nothing may change it.
const BookPtr& noBook()
{
    static const BookPtr book = std::make_shared<Book>();
    return book;
}

QString orText(const QString& text, const char* key) { return text.isEmpty() ? Trans::tr(QString::fromLatin1(key)) : text; }
}

BookFace::BookFace(QObject* parent) : QObject(parent), m_book(noBook())
{
    // The texts come translated from the getters, so bindings must read them again after a switch.
    connect(&Translator::shared(), &Translator::languageChanged, this, &BookFace::changed);
    m_hidesOrigin = PrefsOther::bookHideSource.onChange([this] { emit changed(); });
}

void BookFace::setBook(const QVariant& book)
{
    const auto given = book.value<BookPtr>();
    // First, while the old book is sure to live: lists free theirs on another thread.
    m_loading = {};
    m_book = given ? given : noBook();
    m_loading = m_book->chaptersLoading.addNotifier([this] { emit loadingChanged(); });
    emit changed();
    // The notifier reports later changes only, so the new book's present state has to be announced
    // here.
    emit loadingChanged();
}

QString BookFace::name() const { return isAdvert() ? m_book->goods->name.value_or(QString()) : m_book->name; }

QString BookFace::author() const { return orText(m_book->author, "book_unknownAuthor"); }

QString BookFace::kind() const
{
    constexpr int length = 8;
    return isAdvert() ? m_book->goods->leafCategory.value_or(QString()) : StringExt::ellipsis(m_book->kind, length);
}

QString BookFace::intro() const { return isAdvert() ? m_book->goods->intro() : orText(m_book->intro, "book_noIntro"); }

QStringList BookFace::tags() const
{
    QStringList values;
    for (const auto& tag : BookProps::tags(*m_book))
        values.append(tag.second);
    return values;
}

QString BookFace::latestChapter() const { return orText(m_book->latestChapterTitle, "search_noChapter"); }

QString BookFace::lastCheck() const
{
    // A time below 1 means that there was no check, and gives an empty text instead of a date in
    // 1970.
    return m_book->lastCheckTime < 1 ? QString() : DateTimeExt::ago(QDateTime::fromMSecsSinceEpoch(m_book->lastCheckTime));
}

QString BookFace::unread() const
{
    const auto text = [](const char* key) { return Trans::tr(QString::fromLatin1(key)); };
    // Comes before the counts: such a book has no unread number, whatever its chapters say.
    if (m_book->canUpdate == 0)
        return text("book_haveRead");
    if (m_book->totalChapterNum < 1)
        return text("book_unread");
    // The index counts from 0: with 10 chapters and index 3, 10 - 3 - 1 = 6 are left, and at index
    // 9 none.
    const qint64 left = m_book->totalChapterNum - m_book->durChapterIndex - 1;
    if (left > 0)
        return QString::number(left) + text("book_chapterUnread");
    // A single chapter is the last one before anybody opens it.
    return text(BookProps::isUntouched(*m_book) ? "book_unread" : "book_haveRead");
}

// Compares titles by hash, not chapter numbers: a renamed latest chapter counts as an update too.
bool BookFace::hasUpdate() const { return m_book->lastCheckCount != textHash(m_book->latestChapterTitle); }

QString BookFace::origin() const { return BookOnRead::displayOrigin(*m_book); }

bool BookFace::hidesOrigin() const { return PrefsOther::bookHideSource(); }

QString BookFace::sourceStatus() const
{
    const auto& texts = sourceWeightLongDescriptions();
    const auto text = texts.constFind(m_book->sourceWeight);
    // A weight that the table lacks gets the text for a readable source, just as the colour below
    // falls back to green.
    return Trans::tr(text == texts.cend() ? QStringLiteral("source_weight_long_readable") : *text);
}

QColor BookFace::sourceColor() const
{
    constexpr Color green = Color::fromArgb(0xff4caf50);
    return QColor::fromRgba(sourceWeightColors().value(m_book->sourceWeight, green).toArgb());
}

QString BookFace::coverUrl() const { return isAdvert() ? m_book->goods->cover() : m_book->coverUrl; }

// A cover that the user chose lies among his own pictures.
bool BookFace::coverEmbedded() const
{
    return !isAdvert() && m_book->customCoverUrl.isEmpty() && BookOnRead::coverEmbedded(*m_book);
}

void BookFace::read() const { BookExtra::toReadOrAction(m_book); }

void BookFace::openPanel() const { BookPanel::open(m_book); }

void BookFace::openLink() const
{
    // The goods are taken by value, so the coroutine keeps its own copy if the face gets another
    // book meanwhile.
    if (isAdvert())
        start(TaobaokeGoodsExt::openLink(*m_book->goods), "opening a link");
}

void BookFace::coverFailed(int status) const
{
    constexpr int notFound = 404;
    constexpr int gone = 410;
    // The shared empty book is told apart by its pointer; it must stay out, because the task is
    // there to change the book.
    if ((status == notFound || status == gone) && !isAdvert() && m_book != noBook())
        start(BookUtils::changeToDefaultCoverWhenError(m_book), QStringLiteral("changing a cover"));
}

}
