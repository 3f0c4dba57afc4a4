/*
 * Builds small EPUB books as ZIP archives from lists of names and bytes, reads them back and
 * compares entries, author, cover and failure keys with what is expected. Tests of whole books
 * pass their lists to write() and read the archive that it gives; linesOf() flattens the tree of
 * entries, so that one list of strings holds titles, nesting and texts. Tests of a single page
 * leave out the archive and hand the markup to parseEpubPage() and EpubPage::read(). Every write()
 * goes to the same path, so a book must be read before the next one is written.
 */
#include "base/archive.h"
#include "base/string_ext.h"
#include "base/task.h"
#include "books/epub/epub_file.h"
#include "books/epub/epub_page.h"
#include "support/work_timer.h"

#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>

using namespace reader;

namespace {

using Files = QList<std::pair<QString, QByteArray>>;

// Leads to OPS/book.opf, so a test has to store its package under that name. The links in it count
// from OPS/: pic.png there means OPS/pic.png.
constexpr auto kContainer = "<container><rootfiles><rootfile full-path='OPS/book.opf'/></rootfiles></container>";

// The blanks around the author are there to be trimmed: contents() expects the bare name. The
// cover names the item 'pic', which counts just where the items declare one, as kPages does.
QByteArray package(const QByteArray& items, const QByteArray& spine)
{
    return "<?xml version='1.0' encoding='utf-8'?><package xmlns:dc='x'><metadata><dc:creator> 曹雪芹 </dc:creator>"
           "<meta name='cover' content='pic'/></metadata><manifest>"
        + items + "</manifest><spine>" + spine + "</spine></package>";
}

// The title is empty and the style rule is no text. If the rule leaked out, the compared lines
// would have "p {}" in them.
QByteArray page(const QByteArray& body)
{
    return "<?xml version='1.0'?><html><head><title/><style>p {}</style></head><body>" + body + "</body></html>";
}

// Two files: a part with two chapters, and a chapter that goes on in a file that no entry names.
const Files kText {{"META-INF/container.xml", kContainer},
    {"OPS/text/a b.xhtml",
        page("<h1>Part</h1><p>Preface.</p><h2 id='one'>One</h2><p>First &amp; <b>bold</b>.</p><script>x()</script>"
             "<h2 id='two'>Two</h2><p>Second.</p>")},
    {"OPS/text/c.xhtml", page("<h2 id='one'>Three</h2><p>Third.</p>")}, {"OPS/text/d.xhtml", page("<p>Third goes on.</p>")},
    {"OPS/pic.png", "picture"}};
constexpr auto kSpine = "<itemref idref='a'/><itemref idref='c'/><itemref idref='d'/>";
// Links are percent-encoded and names in the archive aren't: text/a%20b.xhtml must be decoded to
// find "OPS/text/a b.xhtml".
constexpr auto kPages
    = "<item id='a' href='text/a%20b.xhtml'/><item id='c' href='text/c.xhtml'/><item id='d' href='text/d.xhtml'/>"
      "<item id='pic' href='pic.png' media-type='image/png'/>";

// The landmarks come first and have a list too, so taking the first nav would give an entry "No".
// Links count from the file they stand in, which contents() stores in OPS/text/, hence no "text/"
// before them.
constexpr auto kNavigation
    = "<html xmlns:epub='x'><body><nav epub:type='landmarks'><ol><li><a href='d.xhtml'>No</a></li></ol></nav>"
      "<nav epub:type='toc'><ol><li><a href='a%20b.xhtml'>Part</a><ol><li><a href='a%20b.xhtml#one'>One</a></li>"
      "<li><a href='a%20b.xhtml#two'>Two</a></li></ol></li><li><a href='c.xhtml#one'>Three</a></li></ol></nav></body></html>";
// The same tree as in kNavigation, so one list of expected lines serves both. These links count
// from OPS/.
constexpr auto kNcx
    = "<?xml version='1.0'?><ncx><navMap><navPoint><navLabel><text>Part</text></navLabel><content src='text/a%20b.xhtml'/>"
      "<navPoint><navLabel><text>One</text></navLabel><content src='text/a%20b.xhtml#one'/></navPoint>"
      "<navPoint><navLabel><text>Two</text></navLabel><content src='text/a%20b.xhtml#two'/></navPoint></navPoint>"
      "<navPoint><navLabel><text>Three</text></navLabel><content src='text/c.xhtml#one'/></navPoint></navMap></ncx>";

// "Title: text", nested by blanks.
QStringList linesOf(const QList<EpubEntry>& entries, const QString& indent = {})
{
    QStringList lines;
    for (const EpubEntry& entry : entries) {
        // Line breaks within a text become '|', which keeps an entry to one string: the heading
        // "Part" and the paragraph "Preface." give "Part: Part|Preface.".
        lines += indent + entry.title + ": " + StringExt::singleWrap(entry.text).replace('\n', '|');
        lines += linesOf(entry.children, indent + ' ');
    }
    return lines;
}

}

// Qt Test calls a slot once for each row that its partner with _data at the end has added. QFETCH
// and QTEST find the columns by name, so the names must agree in both.
class EpubFileTest : public QObject {
    Q_OBJECT

    QTemporaryDir m_folder;

    // Names may have folders in them, because just the archive sees them: the bytes lie in loose
    // files called 0, 1, 2 and so on.
    QString write(const Files& files)
    {
        QList<ZipFile> entries;
        for (const auto& [name, bytes] : files) {
            QFile file(m_folder.filePath(QString::number(entries.size())));
            if (!file.open(QIODevice::WriteOnly) || file.write(bytes) != bytes.size())
                qFatal("can't write");
            // The bytes may still be in the buffer here. The QFile closes at the end of the pass,
            // so all of them are on disk before writeZip() reads them.
            entries.append({file.fileName(), name});
        }
        const QString path = m_folder.filePath("book.epub");
        writeZip(path, entries);
        return path;
    }
    // Gives the message of the Error that reading throws, or an empty string when the book can be
    // read. Exceptions of other types pass through.
    static QString failureOf(const QString& path)
    {
        try {
            EpubFile::read(path);
            return {};
        } catch (const Error& error) {
            return error.message();
        }
    }

private slots:
    void contents_data()
    {
        // An entry's text ends where the next linked one begins: "Part" stops at the heading with
        // the id 'one' and keeps just its preface. The sentence from d.xhtml, which follows in the
        // spine, is added to "Three".
        const QStringList nested {
            "Part: Part|Preface.", " One: One|First & bold.", " Two: Two|Second.", "Three: Three|Third.|Third goes on."};
        QTest::addColumn<QByteArray>("item");
        QTest::addColumn<QByteArray>("list");
        QTest::addColumn<QStringList>("lines");
        QTest::newRow("EPUB 3") << QByteArray("<item id='n' href='text/toc' properties='nav'/>") << QByteArray(kNavigation)
                                << nested;
        // This list is stored in OPS/text/ too, so its links lose their "text/": text/a%20b.xhtml
        // becomes a%20b.xhtml.
        QTest::newRow("EPUB 2") << QByteArray("<item id='n' href='text/toc' media-type='application/x-dtbncx+xml'/>")
                                << QByteArray(kNcx).replace("text/a", "a").replace("text/c", "c") << nested;
        // Without a list each file of the spine is an entry. The first heading gives the title,
        // and d.xhtml, which has none, is called after its file.
        QTest::newRow("none") << QByteArray() << QByteArray()
                              << QStringList {"Part: Part|Preface.|One|First & bold.|Two|Second.", "Three: Three|Third.",
                                     "d: Third goes on."};
    }
    void contents()
    {
        QFETCH(QByteArray, item);
        QFETCH(QByteArray, list);
        QFETCH(QStringList, lines);
        const QString path = write(kText + Files {{"OPS/book.opf", package(kPages + item, kSpine)}, {"OPS/text/toc", list}});
        const EpubFile book = EpubFile::read(path);
        QCOMPARE(linesOf(book.entries), lines);
        QCOMPARE(book.author.value_or(""), "曹雪芹");
        QCOMPARE(book.cover, "picture");
        QCOMPARE(EpubFile::readCover(path), "picture");
        // An entry knows the file in which it begins: "Three" gives c.xhtml although its text runs
        // on into d.xhtml.
        QCOMPARE(book.entries.last().fileName, lines.last().startsWith("d") ? "OPS/text/d.xhtml" : "OPS/text/c.xhtml");
    }

    void texts_data()
    {
        QTest::addColumn<QString>("body");
        QTest::addColumn<QString>("text");
        // Cells are parted by a blank whether or not the markup has a line break between them,
        // rows by a line break.
        QTest::newRow("cells")
            << u"<table><tr><td>表示しない</td>\n<td>表示する</td></tr>\n<tr><td>a</td><td>b</td></tr></table>"_qs
            << u"表示しない 表示する\na b"_qs;
        // The number after the English words is set off by a blank, but the year in the second
        // paragraph stays joined.
        QTest::newRow("numbers of lines") << u"<div>peeped out<span>80</span>\n</div><p>平成<span>30</span></p>"_qs
                                          << u"peeped out 80\n平成30"_qs;
        QTest::newRow("numbers in parts") << u"<p>2010-12-<span>06</span></p><p>19<span>98</span></p><p>A<span>4</span></p>"_qs
                                          << u"2010-12-06\n1998\nA4"_qs;
        // Raised and lowered digits turn into the small characters that Unicode has for them. The
        // "st" of "1st" is just written on.
        QTest::newRow("raised and lowered") << u"A<sup>−1</sup>, H<sub>2</sub>O, 1<sup>st</sup>, see<sup><a>12</a></sup>"_qs
                                            << u"A⁻¹, H₂O, 1st, see¹²"_qs;
        // What isn't turned into small characters gets a caret, with brackets around a sum:
        // 10^6.5, but x^(a+b). A dash before a digit counts as a minus. Both numbers after "word"
        // become small, and the comma between them stays.
        QTest::newRow("raised without small characters")
            << u"10<sup>6.5</sup>, x<sup>a+b</sup>, 10<sup>–3</sup>, word<sup>1, 2</sup>, 2<sup>nd</sup>, the<sup>a+</sup>"_qs
            << u"10^6.5, x^(a+b), 10⁻³, word¹, ², 2nd, thea+"_qs;
        // The number goes without leaving a blank, or the word would be torn in two.
        QTest::newRow("page numbers") << u"the newly-<span epub:type='pagebreak'>209</span>fallen snow"_qs
                                      << u"the newly-fallen snow"_qs;
        // Line breaks between the parts of a formula are no blanks in it. With both scripts the
        // lower one comes first: b₁³.
        QTest::newRow("formula") << u"<math><msup><mi>A</mi>\n<mrow><mo>−</mo>\n<mn>1</mn></mrow></msup><mo>+</mo>"
                                    "<msubsup><mi>b</mi><mn>1</mn><mn>3</mn></msubsup></math>"_qs
                                 << u"A⁻¹+b₁³"_qs;
        const auto formula = [](const char* name, const QString& parts, const QString& text) {
            QTest::newRow(name) << u"<p><math>"_qs + parts + u"</math></p>"_qs << text;
        };
        const QString sum = u"<mrow><mi>a</mi><mo>+</mo><mi>b</mi></mrow>"_qs, two = u"<mn>2</mn>"_qs;
        const QString root = u"<msqrt><mn>3</mn></msqrt>"_qs;
        formula("fraction with a root", u"<mfrac>"_qs + root + two + u"</mfrac>"_qs, u"√3/2"_qs);
        // Blanks keep the fraction apart from its neighbours; without them 2 1/2 would read as
        // 21/2.
        formula("fraction within a product", two + u"<mfrac><mn>1</mn><mn>2</mn></mfrac><mi>x</mi>"_qs, u"2 1/2 x"_qs);
        // Without the brackets a+b/a+b would be another value.
        formula("fraction of sums", u"<mfrac>"_qs + sum + sum + u"</mfrac>"_qs, u"(a+b)/(a+b)"_qs);
        // 1/2a could be read as half of a, so a product below the line gets brackets too.
        formula("product below", u"<mfrac><mn>1</mn><mrow>"_qs + two + u"<mi>a</mi></mrow></mfrac>"_qs, u"1/(2a)"_qs);
        formula("roots", u"<msqrt>"_qs + sum + u"</msqrt><mroot><mi>x</mi><mn>3</mn></mroot>"_qs, u"√(a+b)³√x"_qs);
        // As a base the sum takes a small 2 after its brackets; as an exponent it stays in full
        // size behind a caret.
        formula("powers", u"<msup>"_qs + sum + two + u"</msup><msup><mi>e</mi>"_qs + sum + u"</msup>"_qs, u"(a+b)²e^(a+b)"_qs);
        // U+2061 is the invisible sign for applying a function. It doesn't show in the text, where
        // a blank parts the name from its argument.
        formula("function", u"<msup><mi>sin</mi>"_qs + two + u"</msup><mo>&#x2061;</mo><mi>x</mi>"_qs, u"sin² x"_qs);
        // Limits above and below the sign become small characters after it, and a blank keeps the
        // summand out of the upper one.
        formula("sum with limits",
            u"<munderover><mo>∑</mo><mrow><mi>i</mi><mo>=</mo><mn>1</mn></mrow><mi>n</mi></munderover><mi>i</mi>"_qs,
            u"∑ᵢ₌₁ⁿ i"_qs);
        // Combining characters must come after their letter: U+0305 draws the line over x, U+20D7
        // the arrow over v.
        formula("accents", u"<mover><mi>x</mi><mo>¯</mo></mover><mover><mi>v</mi><mo>→</mo></mover>"_qs, u"x\u0305v\u20D7"_qs);
        formula("matrix",
            u"<mo>(</mo><mtable><mtr><mtd>"_qs + two + u"</mtd><mtd>"_qs + two + u"</mtd></mtr><mtr><mtd>"_qs + sum
                + u"</mtd><mtd>"_qs + two + u"</mtd></mtr></mtable><mo>)</mo>"_qs,
            u"(2 2\na+b 2)"_qs);
        // The annotations say the formula again. If they counted, the text would be a+ba+bc.
        formula("said twice",
            u"<semantics>"_qs + sum + u"<annotation>a+b</annotation><annotation-xml><mi>c</mi></annotation-xml></semantics>"_qs,
            u"a+b"_qs);
        formula("system",
            u"<mo>{</mo><mtable><mtr><mtd><mi>x</mi><mo>=</mo><mn>1</mn></mtd></mtr><mtr><mtd><mi>y</mi><mo>=</mo>"
            "<msub><mi>x</mi><mi>i</mi></msub></mtd></mtr></mtable>"_qs,
            u"{x=1\ny=xᵢ"_qs);
        // The 0 becomes small while π goes behind a caret, and the blank after it keeps f from
        // being read as part of the limit. The brackets and the comma aren't in the markup: they
        // come from mfenced.
        formula("integral",
            u"<msubsup><mo>∫</mo><mn>0</mn><mi>π</mi></msubsup><mi>f</mi><mfenced><mi>x</mi><mi>y</mi></mfenced><mi>dx</mi>"_qs,
            u"∫₀^π f(x,y) dx"_qs);
        formula("limit",
            u"<munder><mi>lim</mi><mrow><mi>x</mi><mo>→</mo><mi>∞</mi></mrow></munder><mfrac><mn>1</mn><mi>x</mi></mfrac>"_qs,
            u"lim_(x→∞) 1/x"_qs);
        // A letter as index doesn't go before the sign as the 3 above does: the root is written as
        // a power.
        formula("index of a root", u"<mroot><mi>x</mi><mi>k</mi></mroot>"_qs, u"x^(1/k)"_qs);
        // Scripts after mprescripts stand before the base, again the lower one first.
        formula("isotope", u"<mmultiscripts><mi>C</mi><mprescripts/><mn>6</mn><mn>14</mn></mmultiscripts>"_qs, u"₆¹⁴C"_qs);
        // A prime and a degree sign are high already, so they follow their base without a caret.
        // The ring operator becomes a degree sign.
        formula("primes and degrees", u"<msup><mi>f</mi><mo>′</mo></msup><mo>=</mo><msup><mn>30</mn><mo>∘</mo></msup>"_qs,
            u"f′=30°"_qs);
        // Expected between two stanzas: a line with nothing but a zero-width space.
        const QString gap = u"\n\u200B\n"_qs;
        // Groups of lines are stanzas, and the line's number, 10, is left out. Plain paragraphs of
        // two lines run on without a gap; one comes where a paragraph of three lines meets another
        // of three, between l and m.
        QTest::newRow("verse")
            << u"<div class='linegroup'><div>a,<span class='lnum'>10</span></div><div>b</div></div>"
               "<div class='linegroup'><div>c</div></div><p>d</p><p>e</p><p>f<br/>g</p><p>h<br/>i</p><p>j<br/>k<br/>l</p><p>m<br/>n<br/>o</p>"_qs
            << u"a,\nb"_qs + gap + u"c\nd\ne\nf\ng\nh\ni\nj\nk\nl"_qs + gap + u"m\nn\no"_qs;
        // Within a poem two lines are enough to make a stanza, outside it they aren't: the gap is
        // between b and c alone.
        QTest::newRow("couplets") << u"<div class='poem'><p>a<br/>b</p><p>c<br/>d</p></div><p>e<br/>f</p>"_qs
                                  << u"a\nb"_qs + gap + u"c\nd\ne\nf"_qs;
        QTest::newRow("verse in the file's lines") << u"<div class='extract-verse'>\n  a\n  b<i>c</i>\n</div>"_qs << u"a\nbc"_qs;
        // Marks are counted through the page, 1 and then 2, whether they are digits or a picture.
        // The notes get the same numbers, even the hidden one. The picture that links to #top,
        // where no note stands, gives no mark, and neither does the link back inside a note.
        QTest::newRow("marks of notes")
            << u"<p>currency.<a epub:type='noteref' href='#a'>1</a> 词<a href='#b'><img alt='注' src='note.png'/></a>。"
               "<a href='#top'><img src='arrow.png'/></a></p><aside id='a'><p>A</p></aside><aside id='b' hidden=''><p>"
               "<a href='#m'><img src='note.png'/></a>B</p></aside><p id='c'>C</p>"_qs
            << u"currency.¹ 词²。\n1. A\n2. B\nC"_qs;
        // Notes with numbers of their own keep them: [7] stays as it is, and the picture takes the
        // 9 from the note that it leads to.
        QTest::newRow("notes with numbers")
            << u"<p>a<a class='noteref' href='#a'>[7]</a>b<a href='#b'><img src='note.png'/></a></p>"
               "<p><a id='a' href='#x'>[7]</a> A</p><p id='b'>9. B</p>"_qs
            << u"a[7]b⁹\n[7] A\n9. B"_qs;
        // The picture's alternative text is the note itself. It moves to the end, and a number
        // takes the picture's place.
        QTest::newRow("notes in pictures") << u"<p>甲<img class='qqreader-footnote' alt='甲是一个人'/>。</p><p>乙</p>"_qs
                                           << u"甲¹。\n乙\n1. 甲是一个人"_qs;
        // A star becomes the number that its note begins with, 42, and stays a star where the note
        // begins with one.
        QTest::newRow("stars for notes with numbers")
            << u"<p>a<a class='noteref' href='#a'>*</a>b<a class='noteref' href='#b'>*</a></p><p id='a'>42. A</p><p id='b'>* B</p>"_qs
            << u"a⁴²b*\n42. A\n* B"_qs;
        // Counting begins at the list's own start, 3, and the item that brings its number isn't
        // given a second one. Lists without an order and those in a nav get no marks.
        QTest::newRow("lists")
            << u"<ol start='3'><li><p>c</p></li><li>4. d</li></ol><ol type='a'><li>x</li></ol><ul><li>y</li></ul>"
               "<nav><ol><li>z</li></ol></nav>"_qs
            << u"3. c\n4. d\na. x\ny\nz"_qs;
        QTest::newRow("hidden")
            << u"<p>a</p><p hidden='hidden'>b</p><nav hidden=''><p>c</p></nav>d<p style='color: red; display: none'>e</p>"_qs
            << u"a\nd"_qs;
        // What a mark leads to is shown although the part around it is hidden.
        QTest::newRow("notes in a hidden part")
            << u"<p>a<a epub:type='noteref' href='#a'>1</a></p><section hidden=''><p id='a'>A</p></section>"_qs << u"a¹\n1. A"_qs;
        // A picture whose alternative text is one character stands for that character, also within
        // a word. A longer one like "star" is dropped.
        QTest::newRow("drawn characters")
            << u"<p><img alt='魍' src='1.png'/>魉，<img alt='T' src='2.png'/>he end<img alt='star' src='3.png'/>.</p>"_qs
            << u"魍魉，The end."_qs;
    }
    void texts()
    {
        QFETCH(QString, body);
        QTEST(EpubPage::read(parseEpubPage(page(body.toUtf8()))).text.trimmed(), "text");
    }

    // No parser takes it, and its text is there all the same.
    void aPageNestedTooDeeply()
    {
        Files files = kText + Files {{"OPS/book.opf", package(kPages, kSpine)}};
        // Index 2 in kText is OPS/text/c.xhtml. The 6000 elements stay open, and there is no
        // heading, so the entry is called after its file.
        files[2].second = "<p>A &amp; B</p>" + QByteArray("<div>").repeated(6000) + "C";
        // value(1) gives an empty string when there are too few entries, which fails the
        // comparison and doesn't stop the program.
        QCOMPARE(linesOf(EpubFile::read(write(files)).entries).value(1), "c: A & B|C");
    }

    // The first entry begins in the middle of its file: an epigraph stands before it, and a preface in a file before.
    void textBeforeTheFirstEntry()
    {
        const QByteArray list = "<html><body><nav><ol><li><a href='text/c.xhtml#one'>One</a></li></ol></nav></body></html>";
        Files files = kText
            + Files {{"OPS/book.opf", package(QByteArray(kPages) + "<item id='n' href='toc' properties='nav'/>", kSpine)},
                {"OPS/toc", list}};
        files[2].second = page("<p>For Ezra Pound</p><h2 id='one'>One</h2><p>April</p>");
        // The first file becomes an entry of its own, titled by its heading. The epigraph shares a
        // file with "One" and so goes to the front of that entry.
        QCOMPARE(linesOf(EpubFile::read(write(files)).entries),
            QStringList({"Part: Part|Preface.|One|First & bold.|Two|Second.", "One: For Ezra Pound|One|April|Third goes on."}));
    }

    // A part without a link of its own, a title with an ampersand, names in another case.
    void looseLinks()
    {
        const QByteArray list
            = "<ncx><navMap><navPoint><navLabel><text>Part</text></navLabel><content src=''/><navPoint><navLabel><text>"
              "<![CDATA[A & B]]></text></navLabel><content src='TEXT/C.xhtml'/></navPoint></navPoint></navMap></ncx>";
        const QByteArray items = "<item id='n' href='toc'/><item id='c' href='text/c.xhtml'/>";
        // The item 'n' has no media type or property: the toc attribute is what points to the
        // list. The spine has no pages, so the list's link has to lead to the chapter.
        const EpubFile book = EpubFile::read(
            write(kText + Files {{"OPS/book.opf", package(items, "").replace("<spine>", "<spine toc='n'>")}, {"OPS/toc", list}}));
        QCOMPARE(linesOf(book.entries), QStringList({"Part: ", " A & B: Three|Third."}));
    }

    // Comics have pictures among their pages, with a page to show instead or without.
    void picturesAsPages()
    {
        // q falls back on r, which is a picture as well, and r on the page c: the chain must be
        // followed to its end. For p there is no page to show instead, and it gives no entry.
        const QByteArray items = "<item id='p' href='pic.png' media-type='image/png'/>"
                                 "<item id='q' href='q.png' media-type='image/png' fallback='r'/>"
                                 "<item id='r' href='r.png' media-type='image/png' fallback='c'/>"
                                 "<item id='c' href='text/c.xhtml' media-type='application/xhtml+xml'/>"
                                 "<item id='d' href='text/d.xhtml' media-type='text/html'/>";
        const EpubFile book = EpubFile::read(write(kText
            + Files {{"OPS/q.png", "picture 2"}, {"OPS/r.png", "picture 3"},
                {"OPS/book.opf", package(items, "<itemref idref='p'/><itemref idref='q'/><itemref idref='d'/>")}}));
        QCOMPARE(linesOf(book.entries), QStringList({"Three: Three|Third.", "d: Third goes on."}));
        // No item has the id 'pic' here, so the cover is the picture that the spine begins with.
        // The other two have different bytes and would be noticed.
        QCOMPARE(book.cover, "picture");
    }

    void lostPages_data()
    {
        QTest::addColumn<QByteArray>("list");
        QTest::addColumn<QStringList>("lines");
        const auto entry = [](const QByteArray& link, const QByteArray& title, const QByteArray& below = {}) {
            return "<li><a href='" + link + "'>" + title + "</a>" + (below.isEmpty() ? below : "<ol>" + below + "</ol>")
                + "</li>";
        };
        // Folders and case are wrong, but the file names are right, and that is enough to find the
        // pages. A break within a title becomes a blank.
        QTest::newRow("in another folder") << entry("old/a%20b.xhtml", "A") + entry("../C.xhtml", "C<br/>c")
                                           << QStringList {"A: Part|Preface.|One|First & bold.|Two|Second.",
                                                  "C c: Three|Third.|Third goes on."};
        // X has no page and goes, but its child has one: C moves up to the level of X.
        QTest::newRow("gone") << entry("text/a%20b.xhtml", "A") + entry("text/x.xhtml", "X", entry("text/c.xhtml", "C"))
                              << QStringList {"A: Part|Preface.|One|First & bold.|Two|Second.", "C: Three|Third.|Third goes on."};
        // Two of three links lead nowhere. Then the list isn't used at all, and the entries are
        // the same as in the row "none" of contents_data().
        QTest::newRow("most gone") << entry("text/x.xhtml", "X") + entry("text/y.xhtml", "Y") + entry("text/c.xhtml", "C")
                                   << QStringList {"Part: Part|Preface.|One|First & bold.|Two|Second.", "Three: Three|Third.",
                                          "d: Third goes on."};
    }
    void lostPages()
    {
        QFETCH(QByteArray, list);
        const EpubFile book = EpubFile::read(write(kText
            + Files {{"OPS/toc", "<html><body><nav><ol>" + list + "</ol></nav></body></html>"},
                {"OPS/book.opf", package(QByteArray(kPages) + "<item id='n' href='toc' properties='nav'/>", kSpine)}}));
        QTEST(linesOf(book.entries), "lines");
    }

    // Textbooks with 25 MB of markup come in files of 1 MB.
    void muchInLittle()
    {
        Files files = kText + Files {{"OPS/book.opf", package(kPages, kSpine)}};
        // 2'500 paragraphs of some 10'000 bytes each, nearly all of them blanks, which pack very
        // small.
        files[2].second = page(("<p style='" + QByteArray(10'000, ' ') + "'>cell</p>").repeated(2'500));
        // Random bytes can hardly be packed, so they give the archive its size. The length divides
        // by 4, so fillRange() sets all the bytes that were left uninitialized, and the fixed seed
        // gives the same picture in each run.
        QByteArray picture(1'000'000, Qt::Uninitialized);
        QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(picture.data()), picture.size() / 4);
        files.append({"OPS/photo.jpg", picture});
        QCOMPARE(failureOf(write(files)), "");
    }

    void covers_data()
    {
        QTest::addColumn<QByteArray>("items");
        QTest::addColumn<QByteArray>("first");
        QTest::newRow("property") << QByteArray("<item href='a.jpg' properties='cover-image'/>") << QByteArray("text");
        QTest::newRow("identifier") << QByteArray("<meta name='cover' content='x'/><item id='x' href='a.jpg'/>")
                                    << QByteArray("text");
        QTest::newRow("file") << QByteArray("<meta name='cover' content='a.jpg'/>") << QByteArray("text");
        // The guide leads to a page, and the picture on it is the cover even with text beside it.
        QTest::newRow("guide") << QByteArray("<guide><reference type='cover' href='1.xhtml'/></guide>")
                               << QByteArray("<svg><image xlink:href='a.jpg'/></svg>text");
        // With no hint at all, a first page that has nothing but a picture gives the cover. In the
        // next row text beside the picture rules that out.
        QTest::newRow("first page") << QByteArray() << QByteArray("<img src='a.jpg'/>");
        QTest::newRow("none") << QByteArray() << QByteArray("<img src='a.jpg'/>text");
    }
    void covers()
    {
        QFETCH(QByteArray, items);
        QFETCH(QByteArray, first);
        const QByteArray list = "<package>" + items
            + "<item id='1' href='1.xhtml'/><item id='2' href='2.xhtml'/><spine><itemref idref='1'/><itemref idref='2'/></spine>"
              "</package>";
        // The second page has text in each row. Without it the row "first page" would be a book of
        // pictures alone, which badFiles() expects to fail.
        const EpubFile book = EpubFile::read(write({{"META-INF/container.xml", kContainer}, {"OPS/book.opf", list},
            {"OPS/1.xhtml", page(first)}, {"OPS/2.xhtml", page("text")}, {"OPS/a.jpg", "picture"}}));
        QCOMPARE(book.cover, QTest::currentDataTag() == QByteArray("none") ? "" : "picture");
    }

    void badFiles()
    {
        QVERIFY(failureOf(m_folder.filePath("none.epub")) != "");
        QCOMPARE(failureOf(write({{"hello.txt", "hello"}})), "import_failure_damaged");
        QCOMPARE(failureOf(write(kText + Files {{"OPS/book.opf", package("", "")}})), "import_failure_noText");
        // A heading and a picture's alternative text don't make a book with text.
        const Files pictures {kText[0], {"OPS/text/c.xhtml", page("<h1>One</h1><img src='../pic.png' alt='1'/>")}, kText.last(),
            {"OPS/book.opf", package(kPages, kSpine)}};
        QCOMPARE(failureOf(write(pictures)), "import_failure_noText");

        // As it stands this book can be read, so the failures below come from what is added to it
        // or cut off.
        const Files whole = kText + Files {{"OPS/book.opf", package(kPages, kSpine)}};
        const QByteArray key = "<encryption><EncryptedData><CipherData><CipherReference URI='%1'/></CipherData></EncryptedData>"
                               "</encryption>";
        const auto encrypted
            = [&](const char* name) { return Files {{"META-INF/encryption.xml", QByteArray(key).replace("%1", name)}}; };
        QCOMPARE(failureOf(write(whole + encrypted("OPS/text/c.xhtml"))), "import_failure_encrypted");
        // Many books hide just their fonts.
        QCOMPARE(failureOf(write(whole + encrypted("OPS/font.otf"))), "");

        QFile file(write(whole));
        // An archive has its directory at the end, so half a file has lost it.
        QVERIFY(file.resize(file.size() / 2));
        QVERIFY(failureOf(file.fileName()) != "");
    }

    void manyEntities()
    {
        // Just the last of the 100'000 entities is used, with a long text after it. The time limit
        // fails if the work grows with the entities times the text.
        QByteArray text = "<!DOCTYPE html [";
        for (int i = 0; i < 100'000; ++i)
            text += "<!ENTITY e" + QByteArray::number(i) + " 'v'>";
        text += "]><p>&e99999;" + QByteArray(2'000'000, 'x');
        const WorkTimer timer;
        QVERIFY(EpubPage::read(parseEpubPage(text)).text.startsWith("vx"));
        QVERIFY(timer.elapsed() < 5000);
    }

    // Entities that stand for ten others each, down to a billion.
    void entities()
    {
        QByteArray text = "<!DOCTYPE html [<!ENTITY a0 'ha'>";
        // Each name stands for ten of the one before: a1 is 20 letters long, and a9 would be two
        // billion. "self" stands for itself, so replacing it would never come to an end.
        for (int i = 1; i < 10; ++i)
            text += "<!ENTITY a" + QByteArray::number(i) + " '" + ("&a" + QByteArray::number(i - 1) + ";").repeated(10) + "'>";
        text += "<!ENTITY self '&self;'>]><html><body><p>before &a0; &a9; &self; after</p></body></html>";
        Files files = kText + Files {{"OPS/book.opf", package(kPages, kSpine)}};
        files[2].second = text;
        const WorkTimer timer;
        const EpubFile book = EpubFile::read(write(files));
        // Entry 1 is the page that was exchanged. The big entity must not be written out, but
        // reading goes on behind it: the last word is still there.
        QVERIFY(book.entries[1].text.size() < 1000);
        QVERIFY(book.entries[1].text.startsWith("before ha "));
        QVERIFY(book.entries[1].text.contains("after"));
        QVERIFY(timer.elapsed() < 5000);
    }
};

// Runs on a QCoreApplication, without a display. The class is declared in a .cpp file, so the
// output of moc has to be included after it.
QTEST_GUILESS_MAIN(EpubFileTest)
#include "epub_file_test.moc"
