/*
 * Gathers what a search needs and hands it to the result page as route parameters. Three loaders
 * work independently of each other: one finds library books, one reads the remembered words, one
 * counts the sources. Setters and events change or announce a value and start the loader that
 * depends on it. The counts then decide the scope text and whether the wish for chosen sources is
 * passed on.
 */
#include "screens/search/search_logic.h"

#include "base/events.h"
#include "base/user_action.h"
#include "books/searcher.h"
#include "settings/ask_to_delete.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "store/search_keyword_dbm.h"
#include "ui/navigation/navigator.h"

namespace reader {

namespace {

QStringList wordsOf(const QList<SearchKeyword>& keywords)
{
    QStringList words;
    for (const SearchKeyword& keyword : keywords)
        words.append(keyword.word);
    return words;
}

}

void SearchLogic::onInit() { m_keyword = parameter("keyword").value_or(QString()); }

void SearchLogic::onReady()
{
    for (Reload* load : {&m_finds, &m_loadsWords, &m_counts})
        load->now();
    follow<ShelfEvent>([this](const ShelfEvent&) { m_finds.soon(); });
    follow<SourceEvent>([this](const SourceEvent&) { m_counts.soon(); });
    follow<DataChangeEvent>([this](const DataChangeEvent& event) {
        // The word lists follow the database through this event; search(), forget() and
        // forgetAll() don't change them directly.
        if (event.entityTypes.contains(u"search_keyword"_qs))
            m_loadsWords.now();
    });
    // setOnlyShelf() only writes the preference. The signal and the new lookup come from here, so
    // a change made elsewhere has the same effect.
    keep(PrefsOther::onlySearchShelf.onChange([this] {
        emit onlyShelfChanged();
        m_finds.now();
    }));
}

void SearchLogic::setKeyword(const QString& keyword)
{
    if (keyword == m_keyword)
        return;
    m_keyword = keyword;
    emit keywordChanged();
    // Every typed letter may come through here, hence soon() and not now().
    m_finds.soon();
}

bool SearchLogic::isOnlyShelf() const { return PrefsOther::onlySearchShelf(); }
void SearchLogic::setOnlyShelf(bool only) { PrefsOther::onlySearchShelf.set(only); }

void SearchLogic::setSpecify(bool specify)
{
    m_specify = specify;
    emit scopeChanged();
    // Without a chosen source the restriction has nothing to work with, so the page for choosing
    // opens at once.
    if (specify && m_chosenCount == 0)
        chooseSources();
}

// Having no source at all is told before having none chosen. With 12 active sources and 3 chosen,
// the text ends in (3) if m_specify is set, else in (12).
QString SearchLogic::scope() const
{
    if (m_sourceCount == 0)
        return Trans::tr("search_tips_none");
    if (m_specify && m_chosenCount == 0)
        return Trans::tr("search_tips_noSpecify");
    return Trans::tr(m_specify ? "search_tips_specifySources" : "search_tips_allSources")
        + u" (%1)"_qs.arg(m_specify ? m_chosenCount : m_sourceCount);
}

void SearchLogic::toggleType(qint64 type)
{
    // removeAll() returns how many it took out, so 0 means that the type was off. Toggling 2 in
    // {1, 2} leaves {1}; toggling it again brings it back.
    if (m_types.removeAll(type) == 0)
        m_types.append(type);
    emit scopeChanged();
    m_counts.now();
}

void SearchLogic::chooseSources() { start(openSources(), QStringLiteral("choosing sources")); }

PageTask<> SearchLogic::openSources()
{
    co_await Navigator::shared().open(QStringLiteral("/source/choose"));
    m_counts.now();
}

void SearchLogic::search(const QString& keyword)
{
    const QString word = keyword.trimmed();
    if (word.isEmpty())
        return;
    // The word is a parameter and not a capture: a coroutine keeps its parameters, while captures
    // would die with the temporary lambda at the first wait. The result page opens without waiting
    // for the write.
    start(
        [](QString word) -> Task<> { co_await Dbm::searchKeyword().add(word); }(word), QStringLiteral("noting a searched word"));
    QStringList types;
    for (const qint64 type : m_types)
        types.append(QString::number(type));
    RouteParameters parameters {{"keyword", word}};
    // Sent only if a chosen source counts for the current types; without it the result page takes
    // specify as false.
    if (m_specify && m_chosenCount > 0)
        parameters.emplaceBack("specify", "true");
    if (!types.isEmpty())
        parameters.emplaceBack("types", types.join(u','));
    Navigator::shared().open(QStringLiteral("/result"), {}, parameters);
}

void SearchLogic::forget(const QString& word)
{
    startForUser([](QString word) -> Task<> { co_await Dbm::searchKeyword().remove(word); }(word), u"common_delete"_qs);
}

void SearchLogic::forgetAll()
{
    // Captures nothing, so the coroutine can outlive both this lambda and the page.
    const auto askAndRemove = []() -> Task<> {
        if (co_await askToDelete(co_await Dbm::searchKeyword().count()))
            co_await Dbm::searchKeyword().removeAll();
    };
    startForUser(askAndRemove(), u"common_delete"_qs);
}

BookFetch SearchLogic::fetchOf(const QString& keyword)
{
    BookFetch fetch;
    fetch.name = keyword;
    if (PrefsOther::onlySearchShelf())
        fetch.shelf = true;
    return fetch;
}

PageTask<> SearchLogic::findBooks()
{
    const QString keyword = m_keyword.trimmed();
    QList<BookPtr> books;
    if (!keyword.isEmpty())
        books = co_await Dbm::book().gets(fetchOf(keyword));
    // A blank keyword skips the query but still gets here, which clears the books of the last one.
    m_books.setBooks(books);
}

PageTask<> SearchLogic::loadWords()
{
    const auto recents = co_await Dbm::searchKeyword().getRecents();
    const auto hots = co_await Dbm::searchKeyword().getHots();
    // Assigned only after both waits, so that the two lists change together under one signal.
    m_recents = wordsOf(recents);
    m_hots = wordsOf(hots);
    emit wordsChanged();
}

PageTask<> SearchLogic::countSources()
{
    const qint64 all = co_await Searcher::activeCount(m_types);
    const qint64 chosen = co_await Searcher::specifiedCount(m_types);
    // No wait lies between the two counts, so scope() can't pair a new total with an old choice.
    m_sourceCount = all;
    m_chosenCount = chosen;
    emit scopeChanged();
}

}
