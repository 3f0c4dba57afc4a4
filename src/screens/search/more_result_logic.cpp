/*
 * Lists the books handed over by the page that opened it and ties their actions to that page's
 * search, so that a source dropped from it leaves this list too. When no book remains, the page
 * closes.
 */
#include "screens/search/more_result_logic.h"

#include "screens/search/result_logic.h"

namespace reader {

QString MoreResultLogic::title() const { return m_hits.count() > 0 ? m_hits.books().first()->name : QString(); }

void MoreResultLogic::onInit()
{
    m_hits.setHits(argument<QList<BookPtr>>().value_or(QList<BookPtr>()));
    auto* result = find<ResultLogic>(parameter("tag").value_or(QString()));
    // HitActions needs a searcher even without a result page.
    Searcher& searcher = result ? result->run()->searcher() : m_own;
    m_actions = std::make_unique<HitActions>(searcher);
    connect(&searcher, &Searcher::sourceDropped, this, [this](const QString& url) {
        QList<BookPtr> books = m_hits.books();
        books.removeIf([&](const BookPtr& book) { return book->origin == url; });
        m_hits.setHits(books);
        if (books.isEmpty())
            close();
    });
}

}
