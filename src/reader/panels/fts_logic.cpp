#include "reader/panels/fts_logic.h"

#include "books/simple_open_cc.h"
#include "reader/reader3rd_logic.h"
#include "store/chapter_content_dbm.h"
#include "store/dbm.h"

namespace reader {

using namespace std::chrono_literals;

namespace {

// SQLite counts whole characters, texts here count UTF-16 units.
qint64 unitsOf(const QString& text, qint64 characters)
{
    qint64 units = 0;
    for (; characters > 0 && units < text.size(); --characters)
        units += text[units].isHighSurrogate() ? 2 : 1;
    return units;
}

Task<QList<FtsResult>> find(BookPtr book, QString words)
{
    co_await SimpleOpenCC::init();
    QList<FtsResult> results = co_await Dbm::content().search(book->bookUrl, words);
    // A chapter that wasn't opened since the conversion is stored as it came.
    const QString original = co_await runOnPool([=, mode = book->opencc] { return SimpleOpenCC::convertBack(mode, words); });
    if (original != words) {
        QSet<QString> known;
        for (const FtsResult& hit : std::as_const(results))
            known.insert(hit.url);
        QList<FtsResult> more = co_await Dbm::content().search(book->bookUrl, original);
        more.removeIf([&](const FtsResult& hit) { return known.contains(hit.url); });
        results += more;
    }
    // To the library "%" and "_" stand for anything: "100%" is in "1001", too.
    results.removeIf([](const FtsResult& hit) { return hit.pos <= 0 && hit.purePos <= 0; });
    // A stored title may be older than the conversion and the rules.
    QHash<QString, QString> titles;
    for (const ChapterPtr& chapter : std::as_const(book->chapters))
        titles.insert(chapter->url, chapter->showTitle());
    for (FtsResult& hit : results)
        hit.pureTitle = titles.value(hit.url, hit.pureTitle);
    // They come in the order in which the chapters were stored, and one that is read is stored anew.
    QHash<QString, qsizetype> places;
    for (qsizetype i = 0; i < book->chapters.size(); ++i)
        places.insert(book->chapters[i]->url, i);
    std::ranges::stable_sort(
        results, {}, [&](const FtsResult& hit) { return places.value(hit.url, std::numeric_limits<qsizetype>::max()); });
    co_return results;
}

}

FtsLogic::FtsLogic(Reader3rdLogic& reader) : PlaceList(reader)
{
    m_rest.setSingleShot(true);
    m_rest.setInterval(300ms);
    m_rest.callOnTimeout([this] { m_search.now(); });
}

void FtsLogic::searchFor(const QString& text)
{
    setKeyword(text);
    // The marks may have been taken away since.
    m_reader.setFtsKeyword(text);
    m_rest.stop();
    m_search.now();
}

void FtsLogic::search()
{
    m_reader.setFtsKeyword(keyword());
    m_rest.start();
    if (keyword().isEmpty())
        searchFor({});
}

PageTask<> FtsLogic::load()
{
    const QString query = keyword();
    QList<FtsResult> results;
    if (!query.isEmpty()) {
        // One search after another: one that is outdated when its turn comes never runs, and holds up no chapter's text.
        const std::shared_ptr<void> turn = co_await m_queries.turn();
        results = co_await find(m_reader.book(), query);
    }
    m_results = results;
    m_query = query;
    show();
}

void FtsLogic::readdress(const QHash<QString, QString>& urls)
{
    for (FtsResult& hit : m_results)
        hit.url = urls.value(hit.url, hit.url);
    show();
}

void FtsLogic::toFts(const QString& chapter)
{
    if (const int row = m_list.rowOf(chapter); row >= 0)
        m_reader.action.toFts(m_list.records()[row], m_query);
}

qint64 FtsLogic::pageOf(const FtsResult& hit, const QString& query, Chapter& chapter, const ReaderPages& pages) const
{
    if (pages.isEmpty())
        return 0;
    const QList<ReaderLine>& lines = m_reader.content.splitChapter(chapter);
    const QString text = SimpleOpenCC::comparable(ReaderUtils::textOfLines(lines)), words = SimpleOpenCC::comparable(query);
    const auto body = std::ranges::find(lines, TextScope::content, &ReaderLine::scope);
    const qint64 start = body == lines.end() ? 0 : body->range.start;
    qint64 place = text.indexOf(words, start);
    if (place < 0)
        place = text.indexOf(words, start, Qt::CaseInsensitive);
    if (place < 0)
        place = start + unitsOf(text.mid(start), std::max<qint64>(hit.purePos > 0 ? hit.purePos : hit.pos, 1) - 1);
    return pageAt(pages, place);
}

}
