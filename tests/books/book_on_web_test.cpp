#include "base/regex.h"
#include "books/book_name_extractor_v2.h"
#include "books/book_on_web.h"
#include "books/book_services.h"
#include "books/novel_sites.h"
#include "books/readability.h"
#include "books/story_ext.h"
#include "script/js_engine.h"
#include "store/library.h"

#include <QScopeGuard>
#include <QTest>

using namespace reader;
using MakeSite = NovelSitePtr (*)();

namespace {

QStringList titlesOf(const QList<ChapterPtr>& chapters)
{
    QStringList titles;
    for (const ChapterPtr& chapter : chapters)
        titles += chapter->title;
    return titles;
}

QString withoutBlanks(const QString& text) { return Regex(u"\\s+"_qs).replace(text, QString()); }

BookPtr openBook(const QString& url)
{
    const Story story = finish(Readability::parseStory(url, url, Readability::hasText));
    const BookPtr book = finish(BookOnWeb::fromStory(story, url));
    finish(BookOnWeb::loadFromWeb(book, [book](const QList<ChapterPtr>& chapters) { book->chapters = chapters; }));
    return book;
}

}

class BookOnWebTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        JsEngine::loadPresetJs();
        openLibrary();
    }

    void novels_data()
    {
        QTest::addColumn<MakeSite>("make");
        QTest::newRow("newest on top, GBK") << &newestOnTop;
        QTest::newRow("many pages") << &manyPages;
        QTest::newRow("tables, traditional") << &tables;
        QTest::newRow("backwards") << &backwards;
        QTest::newRow("English") << &english;
    }
    void novels()
    {
        QFETCH(MakeSite, make);
        const NovelSitePtr site = make();
        const BookPtr book = openBook(site->url(site->opened));
        QCOMPARE(book->name, site->novel().name);
        QCOMPARE(titlesOf(book->chapters), site->novel().titles);
        for (qsizetype i = 0; i < book->chapters.size(); i += 3) {
            const ChapterPtr chapter = book->chapters[i];
            finish(ChapterOnWeb::loadContentFromWeb(chapter, book));
            const QString text = Novel::text(i).join(QString());
            QCOMPARE(withoutBlanks(*chapter->content).replace("「", "“").replace("」", "”"), withoutBlanks(text));
        }
    }
};

QTEST_GUILESS_MAIN(BookOnWebTest)
#include "book_on_web_test.moc"
