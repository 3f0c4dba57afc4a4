/*
 * Checks the JSON forms of books and chapters, what one book takes over from another, the folding
 * of flat chapter lists into trees, and the addresses resolved from relative ones. Reading is
 * tested as in a table: each row gives an input and the keys that then differ from a blank book.
 * The chapter tests build flat lists in which the tag of a chapter names the url of its parent.
 * Chapter::fold links these into children and sets their levels, and Chapter::expand flattens them
 * again. Both work on shared chapter objects, so a second fold meets what the first one left
 * behind.
 */
#include "model/book.h"

#include <QTest>

using namespace reader;

class BookTest : public QObject {
    Q_OBJECT

    // Written with ' for ".
    static Json json(QByteArray text) { return parseJson(text.replace('\'', '"')).value(); }
    // Keeps the order in which the keys are written, so a comparison notices moved keys as well as
    // missing ones.
    static QByteArray keys(const Json& json)
    {
        QByteArrayList keys;
        for (const auto& [key, value] : json.items())
            keys += QByteArray::fromStdString(key);
        return keys.join(' ');
    }
    static ChapterPtr chapter(const QString& url, const QString& tag = {})
    {
        ChapterFields fields;
        fields.url = url;
        fields.tag = tag;
        return std::make_shared<Chapter>(fields);
    }
    // "a(b(c))d" for a tree.
    static QString tree(const QList<ChapterPtr>& chapters, int level = 0)
    {
        QString text;
        for (const auto& chapter : chapters) {
            // A level that disagrees with the real depth puts "wrong level" into the text, so
            // every comparison of trees checks the levels too.
            text += chapter->level == level ? chapter->url : "wrong level";
            if (!chapter->children.isEmpty())
                text += '(' + tree(chapter->children, level + 1) + ')';
        }
        return text;
    }

private slots:
    void jsonForms()
    {
        const Book book;
        QCOMPARE(keys(book.toJson()),
            "bookUrl firstBookUrl tocUrl origin originName name author kind customTag coverUrl customCoverUrl intro customIntro "
            "charset type group latestChapterTitle latestChapterTime lastCheckTime lastCheckCount totalChapterNum "
            "durChapterTitle "
            "durChapterIndex durChapterPos durChapterTime wordCount canUpdate order originOrder variable readConfig "
            "replaceRuleIds "
            "opencc theme ttsDices usedDice bookSource renamed shelf createTime");
        // The form for sharing leaves out reading progress, shelf state and the custom cover and
        // intro.
        QCOMPARE(keys(book.toShareJson()),
            "bookUrl firstBookUrl tocUrl origin originName name author kind customTag coverUrl intro charset type bookSource");
        QCOMPARE(book.toShortString(), R"({"bookUrl":"","tocUrl":"","name":"","author":"","kind":"","type":0})");
        // Switches of a chapter are written as 0 and 1, unlike renamed and shelf of a book, which
        // are booleans.
        QCOMPARE(Chapter().toString(),
            R"({"url":"","title":"","isVolume":0,"baseUrl":"","bookUrl":"","index":0,"isVip":0,"isPay":0,"isRead":0,"isGain":0,)"
            R"("resourceUrl":"","tag":"","start":0,"end":0,"startFragmentId":"","endFragmentId":"","variable":""})");
    }

    void reads_data()
    {
        QTest::addColumn<QByteArray>("text");
        // What differs from a blank book.
        QTest::addColumn<QByteArray>("expected");
        const auto row = [](const char* name, const char* text, const char* expected) {
            QTest::newRow(name) << QByteArray(text) << QByteArray(expected);
        };
        row("nothing", "{}", "{}");
        row("older key", "{'first_book_url':'f'}", "{'firstBookUrl':'f'}");
        // The current key wins, and the wrong kind under the older key does no harm: reading does
        // not stop there.
        row("both keys", "{'first_book_url':5,'firstBookUrl':'g'}", "{'firstBookUrl':'g'}");
        // Texts with whole numbers are taken. The real number and the word leave their fields as
        // they were, and reading goes on.
        row("numbers", "{'type':'2','group':3,'canUpdate':'0','order':1.5,'lastCheckTime':'soon'}",
            "{'type':2,'group':3,'canUpdate':0}");
        row("real type", "{'type':2.0}", "{}");
        // The number 1 switches on, the text '1' does not, so shelf keeps its blank value.
        row("switches", "{'renamed':1,'shelf':'1'}", "{'renamed':true}");
        // Stops at the name: originName is read before it and stays, author and shelf come later
        // and are lost.
        row("wrong name", "{'originName':'o','name':5,'author':'a','shelf':true}", "{'originName':'o'}");
        // createTime must be a real JSON number, unlike type above. As it is read last, the fields
        // before it are all kept.
        row("wrong last key", "{'name':'n','shelf':true,'createTime':'5'}", "{'name':'n','shelf':true}");
        row("no object", "[5]", "{}");
    }
    void reads()
    {
        QFETCH(QByteArray, text);
        QFETCH(QByteArray, expected);
        const Json blank = Book().toJson();
        Json changes = Json::object();
        const auto book = Book::fromJson(json(text));
        const Json form = book->toJson();
        for (const auto& [key, value] : form.items()) {
            if (value != blank[key])
                changes[key] = value;
        }
        QCOMPARE(toText(changes), toText(json(expected)));
        QCOMPARE(Book::fromJson(Json(toText(json(text))))->toJson(), form);
        QCOMPARE(Book::fromJson(form)->toJson(), form);
        // respondTime is not among the written keys, so the comparisons above cannot notice it.
        QCOMPARE(book->respondTime, -1);
    }

    void sourceInTheOlderLayout()
    {
        auto book = Book::fromJson(
            json("{'customIntro':'{\\'bookSourceUrl\\':\\'u\\'}','respondTime':'7','sourceWeight':2,'theme':'t'}"));
        // A custom intro that holds a source as JSON text is also parsed into source.
        QVERIFY(book->source);
        QCOMPARE(book->source->bookSourceUrl, "u");
        QCOMPARE(book->respondTime, 7);
        QCOMPARE(book->sourceWeight, 2);
        QCOMPARE(book->theme, "t");

        // The first argument is left open, the second sets the name. The copy keeps the text of
        // the intro but neither the parsed source nor the respondTime, which falls back to -1.
        const auto copy = book->copyWith(std::nullopt, "new");
        QCOMPARE(copy->name, "new");
        QCOMPARE(copy->customIntro, book->customIntro);
        QVERIFY(!copy->source);
        QCOMPARE(copy->respondTime, -1);
        QVERIFY(!Book::fromJson(json("{'customIntro':'About a book'}"))->source);
    }

    void takesOverWhatBelongsToThePerson()
    {
        // Every field of the other book differs from the blank one.
        Json other = Book().toJson();
        // Filled by kind, so that each value can be read back. The test rests on 'x', true and 5
        // all differing from the blank values; a new field whose default is one of these would
        // look as if it had been taken over.
        for (auto& [key, value] : other.items())
            value = value.is_string() ? Json("x") : value.is_boolean() ? Json(true) : Json(5);
        Book book;
        book.renewStatusFrom(*Book::fromJson(other));
        QByteArrayList taken;
        const Json form = book.toJson();
        // What now equals the other book was taken over; the rest still has its blank value. The
        // names come out in the order of toJson.
        for (const auto& [key, value] : form.items()) {
            if (value == other[key])
                taken += QByteArray::fromStdString(key);
        }
        QCOMPARE(taken.join(' '),
            "name customTag customCoverUrl customIntro group latestChapterTime lastCheckCount durChapterTitle durChapterIndex "
            "durChapterPos durChapterTime canUpdate order readConfig theme usedDice renamed shelf createTime");
    }

    // Stored by earlier runs: these must never change.
    void textHashes()
    {
        QCOMPARE(textHash(u""), 1);
        QCOMPARE(textHash(u"a"), 170824770);
        QCOMPARE(textHash(u"第一章"), 381054787);
    }

    void foldsChapters()
    {
        // A tag that matches no url does not hide its chapter: b stays at the top, in its old
        // place.
        const QList<ChapterPtr> plain {chapter("a"), chapter("b", "nowhere"), chapter("c")};
        QCOMPARE(Chapter::fold(plain), plain);
        QCOMPARE(tree(plain), "abc");

        // Children may stand before their parents: c waits for b, which itself belongs under a.
        // Siblings keep the order of the list, so b comes before e below a.
        const QList<ChapterPtr> nested {chapter("c", "b"), chapter("a"), chapter("b", "a"), chapter("d"), chapter("e", "a")};
        // The second round folds chapters that already have children; these must not be added
        // twice.
        for (int i = 0; i < 2; ++i)
            QCOMPARE(tree(Chapter::fold(nested)), "a(b(c)e)d");
        QString flat;
        for (const auto& chapter : Chapter::expand(Chapter::fold(nested)))
            flat += chapter->url;
        // Each chapter is followed by everything below it before its next sibling: a, then b with
        // c, then e, then d.
        QCOMPARE(flat, "abced");
    }

    void ringsOfChaptersVanishAndDie()
    {
        std::weak_ptr<Chapter> inRing;
        {
            // Three ways of never reaching the top: a chapter that is its own parent, two that are
            // each other's, and one that hangs below such a pair. Only "top" remains.
            const QList<ChapterPtr> chapters {
                chapter("self", "self"), chapter("a", "b"), chapter("b", "a"), chapter("below", "a"), chapter("top")};
            QCOMPARE(tree(Chapter::fold(chapters)), "top");
            inRing = chapters[1];
        }
        // Children are held by shared pointers, so a and b would keep each other alive for good if
        // fold left them linked. The weak pointer shows that a is gone once the list is.
        QVERIFY(inRing.expired());
    }

    void deepTreesFold()
    {
        // A single chain in which each chapter is the parent of the next. A fold or expand that
        // called itself once per level would go 20,000 calls deep here, which may exhaust the
        // stack.
        QList<ChapterPtr> chapters {chapter("0")};
        for (int i = 1; i < 20'000; ++i)
            chapters += chapter(QString::number(i), QString::number(i - 1));
        const auto top = Chapter::fold(chapters);
        QCOMPARE(top.size(), 1);
        // Levels count from 0 at the top, so the last of 20,000 has 19,999.
        QCOMPARE(chapters.last()->level, 19'999);
        QCOMPARE(Chapter::expand(top), chapters);
    }

    void shownTexts()
    {
        Chapter chapter;
        chapter.title = "raw";
        QCOMPARE(chapter.showContent(), "");
        chapter.content = "text";
        // An empty pure text counts as none, and the raw title and content are shown instead.
        chapter.pureTitle = chapter.pureContent = "";
        QCOMPARE(chapter.showTitle(), "raw");
        QCOMPARE(chapter.showContent(), "text");
        chapter.pureTitle = chapter.pureContent = "pure";
        QCOMPARE(chapter.showTitle(), "pure");
        QCOMPARE(chapter.showContent(), "pure");
    }

    void fullUrls()
    {
        Book book;
        // The origin may carry request options after a comma; they must not get into the address.
        book.origin = "https://example.org/books/,{'method':'POST'}";
        book.bookUrl = " 7/%E4%B9%A6 ";
        // The blanks are trimmed, %E4%B9%A6 is decoded to the character it stands for, and the
        // rest is resolved against the folder books/.
        QCOMPARE(book.fullUrl(), "https://example.org/books/7/书");
        const auto entry = chapter("../8.html");
        entry->bookUrl = book.fullUrl();
        // Resolved against the address of the book: its folder is books/7/, one step up is books/,
        // which gives books/8.html.
        QCOMPARE(entry->fullUrl(), "https://example.org/books/8.html");
    }
};

QTEST_GUILESS_MAIN(BookTest)
#include "book_test.moc"
