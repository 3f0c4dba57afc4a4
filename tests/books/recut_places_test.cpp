/*
 * Checks that a book's reading place, heard place and bookmarks stay with their text when its
 * chapters are cut anew. Chapters are made from short lists of paragraph numbers, and a place is
 * checked by the number of the paragraph it leads to. places() stores a place under the former
 * chapters, lets RecutPlaces move it, and looks it up in the new ones. The other tests cover a
 * book without former chapters and indexes before the first or behind the last chapter.
 */
#include "books/txt/recut_places.h"

#include <QTest>

using namespace reader;

namespace {

// Each is written nowhere else; a place shows several at once.
QString paragraph(int number)
{
    QString text;
    // The first character differs for numbers less than 8000 apart, since 131 and 8000 share no
    // factor. paragraph(1) begins at 0x5000 + 131 and goes on in steps of 17.
    for (int i = 0; i < 30; ++i)
        text += QChar(0x5000 + (number * 131 + i * 17) % 8000);
    // With these two, each paragraph is 32 characters long.
    return text + u"。\n"_qs;
}

// "一@a:1-9 二@b:10-12,15" has two chapters with these titles, addresses and paragraphs.
QList<ChapterPtr> chaptersOf(const QString& list)
{
    QList<ChapterPtr> chapters;
    qint64 end = 0;
    for (const QString& part : list.split(u' ')) {
        const auto chapter = std::make_shared<Chapter>();
        chapter->title = part.section(u'@', 0, 0);
        chapter->url = part.section(u'@', 1).section(u':', 0, 0);
        QString text;
        for (const QString& range : part.section(u':', 1).split(u',')) {
            // A range without a dash is its own first and last number: 10-12,15 gives 10, 11, 12
            // and 15.
            for (int i = range.section(u'-', 0, 0).toInt(); i <= range.section(u'-', -1).toInt(); ++i)
                text += paragraph(i);
        }
        // Start and end count the content without titles, and the end is exclusive. In the example
        // above the first chapter spans 0 to 9 * 32 = 288, the second 288 to 416.
        chapter->start = end;
        chapter->end = end += text.size();
        chapter->content = text;
        chapters += chapter;
    }
    return chapters;
}

// What stands there, by its number; with the title counted as the reader does.
int paragraphAt(const Chapter& chapter, qint64 start)
{
    const QString text = (chapter.title + '\n' + *chapter.content).mid(start);
    for (int i = 1; i < 200; ++i) {
        if (text.startsWith(paragraph(i).left(10)))
            return i;
    }
    // No paragraph begins exactly there. A place at the title or in the middle of a paragraph
    // gives 0 too.
    return 0;
}

}

class RecutPlacesTest : public QObject {
    Q_OBJECT

private slots:
    // Somebody is at a paragraph, listens there, and has marked it.
    void places_data()
    {
        QTest::addColumn<QString>("before");
        QTest::addColumn<QString>("now");
        QTest::addColumn<int>("at");
        QTest::addColumn<QString>("chapter");
        QTest::addColumn<int>("found");
        // Both titles come twice, so a title alone doesn't tell which volume is meant.
        const QString volumes = u"一@1:1-9 二@2:10-19 一@3:20-29 二@4:30-39"_qs;
        const auto row = [](const char* name, const QString& before, const char* now, int at, const char* chapter, int found) {
            QTest::newRow(name) << before << QString::fromUtf8(now) << at << QString::fromUtf8(chapter) << found;
        };
        // Address 4 now belongs to paragraphs 20 to 29, so 35 has to be followed to address 5.
        row("a prologue", volumes, "序@1:50-60 一@2:1-9 二@3:10-19 一@4:20-29 二@5:30-39", 35, "5", 35);
        row("a volume less", volumes, "一@1:20-29 二@2:30-39", 35, "2", 35);
        row("in halves", volumes, "一上@1:1-4 一下@2:5-9 二上@3:10-14 二下@4:15-19 一上@5:20-24 一下@6:25-29 二@7:30-39", 26, "6",
            26);
        row("joined", volumes, "一@1:1-19 一@3:20-39", 35, "3", 35);
        row("headings for the first time", u"正文@1:1-99"_qs, "一@1:1-30 二@2:31-60 三@3:61-99", 65, "3", 65);
        row("a heading less", volumes, "一@1:1-9 二@2:10-39", 35, "2", 35);
        // 35 itself is cut out, and the place goes to 36, the next one that is left.
        row("the paragraph is missing", volumes, "一@1:1-9 二@2:10-19 一@3:20-29 二@4:30-34,36-39", 35, "4", 36);
        row("moved and cut", volumes, "后@1:20-39 前@2:1-19", 5, "2", 5);
        // Nothing of 10 to 19 is left. Address 2 now holds 三, and the 0 says that the place isn't
        // at the start of a paragraph.
        row("the whole chapter is missing", u"一@1:1-9 二@2:10-19 三@3:20-29"_qs, "一@1:1-9 三@2:20-29", 15, "2", 0);
        row("addresses count places", u"一@1:1-9 二@2:10-19 三@3:20-29"_qs, "序@1:50-51 一@2:1-9 二@3:10-19 三@4:20-29", 15, "3",
            15);
    }

    void places()
    {
        QFETCH(QString, before);
        QFETCH(QString, now);
        QFETCH(int, at);
        const QList<ChapterPtr> former = chaptersOf(before), chapters = chaptersOf(now);
        // Each row must have its paragraph in a former chapter, since the iterator is dereferenced
        // at once.
        const auto in = std::ranges::find_if(former, [&](const auto& each) { return each->content->contains(paragraph(at)); });
        const Chapter& chapter = **in;
        const QString text = chapter.title + '\n' + *chapter.content;
        const BookProps::Place place = placeAt(chapter.url, text, text.indexOf(paragraph(at)));
        PlacesInChapters all;
        all.book.durChapterIndex = in - former.begin();
        all.book.durChapterPos = 3;
        all.book.durChapterTitle = chapter.title;
        BookProps::setPlace(all.book, place);
        BookProps::setHeard(all.book, place);
        // Progress is a share of the chapter, and the casts keep its fraction.
        all.heard = SpeechRecord {.chapterIdx = all.book.durChapterIndex, .progress = double(place.start) / double(place.length)};
        all.bookmarks = {{.chapterIndex = all.book.durChapterIndex, .chapterName = chapter.title, .content = paragraph(at)}};

        RecutPlaces(former, chapters).move(all);
        // Titles may repeat within a row, so chapters are compared by address.
        const auto urlAt = [&](qint64 index) { return chapters[index]->url; };
        QTEST(urlAt(all.book.durChapterIndex), "chapter");
        QTEST(urlAt(all.heard->chapterIdx), "chapter");
        QTEST(urlAt(all.bookmarks.first().chapterIndex), "chapter");
        QCOMPARE(all.book.durChapterTitle, chapters[all.book.durChapterIndex]->title);
        const auto read = BookProps::place(all.book), heard = BookProps::heard(all.book, all.heard->progress);
        QVERIFY(read && heard);
        const Chapter& reached = *chapters[all.book.durChapterIndex];
        const QString shown = reached.title + '\n' + *reached.content;
        // foundIn has to hit the very first character of the paragraph, or paragraphAt gives 0.
        QTEST(paragraphAt(reached, foundIn(shown, *read)), "found");
        QTEST(paragraphAt(reached, foundIn(shown, *heard)), "found");
    }

    // A restored book has no chapters yet, and may be cut otherwise than where it was read.
    void restored()
    {
        const QList<ChapterPtr> former = chaptersOf(u"一@1:1-9 二@2:10-19 三@3:20-29"_qs),
                                now = chaptersOf(u"上@1:1-25 下@2:26-29"_qs);
        const QString text = former[1]->title + '\n' + *former[1]->content;
        BookFields book {.durChapterTitle = former[1]->title, .durChapterIndex = 1};
        BookProps::setPlace(book, placeAt(former[1]->url, text, text.indexOf(paragraph(12))));
        // Index 1 exists in the new list as well, but there it is 下 with 26 to 29. Paragraph 12 is
        // in 上, so the index has to become 0 without any former chapters to compare with.
        RecutPlaces({}, now, true).move(book);
        QCOMPARE(book.durChapterIndex, 0);
        QCOMPARE(paragraphAt(*now[0], foundIn(now[0]->title + '\n' + *now[0]->content, *BookProps::place(book))), 12);
    }

    // What is new comes next. Who never opened the book begins with it.
    void atTheEnds()
    {
        const QList<ChapterPtr> former = chaptersOf(u"一@1:1-9 二@2:10-19"_qs);
        const RecutPlaces places(former, chaptersOf(u"序@0:50-59 一@1:1-9 二@2:10-19 三@3:20-29"_qs));
        // With two former chapters, index 2 is behind the last one and becomes 3, the new 三. The
        // untouched book ends at 0, the new prologue, and doesn't follow 一 to index 1.
        BookFields finished {.durChapterIndex = 2}, untouched, cover {.durChapterIndex = -1};
        for (BookFields* book : {&finished, &untouched, &cover})
            places.move(*book);
        QCOMPARE(finished.durChapterIndex, 3);
        QCOMPARE(untouched.durChapterIndex, 0);
        QCOMPARE(cover.durChapterIndex, -1);
        PlacesInChapters all {.bookmarks = {{.chapterIndex = -1}}};
        places.move(all);
        QCOMPARE(all.bookmarks.first().chapterIndex, -1);
    }
};

QTEST_GUILESS_MAIN(RecutPlacesTest)
#include "recut_places_test.moc"
