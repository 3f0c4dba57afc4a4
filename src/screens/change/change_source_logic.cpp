/*
 * Lets the user move a book to another source. onInit takes the book and sets how hits are
 * arranged, onReady starts the search, and press closes the page with the chosen edition. Where a
 * row stands for several editions, a second page asks which one.
 */
#include "screens/change/change_source_logic.h"

#include "base/string_ext.h"
#include "books/simple_open_cc.h"
#include "model/book_names.h"
#include "ui/navigation/navigator.h"

namespace reader {

bool ChangeSourceLogic::isUsed(const QVariant& hit) const
{
    // Several sources may read one site, and a web page that was made a book has none yet.
    const auto book = hit.value<BookPtr>();
    return book->bookUrl == m_book->bookUrl && book->origin == m_book->origin;
}

bool ChangeSourceLogic::wasTried(const QVariant& hit) const
{
    const QString url = hit.value<BookPtr>()->bookUrl;
    // The present address is left out, so that the current source doesn't also show as a former
    // one.
    return url != m_book->bookUrl && m_book->triedUrls->contains(url);
}

void ChangeSourceLogic::press(int row)
{
    const QList<BookPtr> books = m_run.hits()->booksAt(row);
    if (books.size() == 1)
        return close(QVariant::fromValue(books.first()));
    if (!books.isEmpty())
        start(choose(books), QStringLiteral("choosing an edition"));
}

PageTask<> ChangeSourceLogic::choose(QList<BookPtr> books)
{
    const QVariant chosen = co_await Navigator::shared().open(QStringLiteral("/changeMore"), QVariant::fromValue(books));
    // Coming back without a choice gives null, and this page then stays open.
    if (chosen.value<BookPtr>())
        close(chosen);
}

void ChangeSourceLogic::onInit()
{
    if (const auto book = argument<BookPtr>().value_or(nullptr))
        m_book = book;
    // Books of the same name by somebody else come last. Some sites write in the other script.
    const auto writerOf = [](const BookPtr& book) { return SimpleOpenCC::inOneScript(StringExt::clean(book->author)); };
    // The author is worked out here once and kept in the lambda, so m_book must be set before this
    // line.
    m_run.arrange = [writerOf, author = writerOf(m_book)](QList<BookPtr>& books) {
        QList<BookPtr> others;
        books.removeIf([&](const BookPtr& book) {
            const bool isOther = writerOf(book) != author;
            if (isOther)
                others.append(book);
            return isOther;
        });
        // Both parts keep their order: with x and y by others, x, a, y, b becomes a, b, x, y.
        books += others;
    };
}

void ChangeSourceLogic::onReady() { m_run.begin(BookNames::toSearch(*m_book), {.types = {m_book->type}}, m_book->author); }

}
