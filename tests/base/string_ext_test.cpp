/*
 * Fixes the behaviour of the text helpers by example: comparing versions, measuring likeness,
 * completing, decoding and storing links, shortening text and marking words in it. Several results
 * differ from what a standard function would give, above all for relative links, so the tables are
 * the place to look before replacing one. The tests share no state, apart from the helper that
 * writes marked pieces as one text.
 */
#include "base/reg_exps.h"
#include "base/string_ext.h"
#include "base/version.h"

#include <QTest>

using namespace reader;

class StringExtTest : public QObject {
    Q_OBJECT

    static QString shown(const QList<StringExt::Piece>& pieces)
    {
        // Matched pieces stand in square brackets and the others in round ones, so both the cuts
        // and the marks can be compared at once.
        QString text;
        for (const auto& [piece, matched] : pieces)
            text += matched ? u'[' + piece + u']' : u'(' + piece + u')';
        return text;
    }

private slots:
    void comparesVersions_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("other");
        QTest::addColumn<int>("result");
        QTest::newRow("numbers, not texts") << u"2.10"_qs << u"2.9"_qs << 1;
        QTest::newRow("fewer parts") << u"1.0"_qs << u"1.0.0"_qs << -1;
        // The parts are equal but the texts are not, and the result is 1 whichever comes first.
        // Two such versions are therefore neither equal nor is one less than the other.
        QTest::newRow("equal parts") << u"1-2"_qs << u"1.2"_qs << 1;
        QTest::newRow("equal parts the other way") << u"1.2"_qs << u"1-2"_qs << 1;
        QTest::newRow("same") << u"beta"_qs << u"beta"_qs << 0;
        // The empty part is skipped, so 3 is compared with 2.
        QTest::newRow("empty parts") << u"1..3"_qs << u"1.2"_qs << 1;
        // The first parts already decide, so the one that is no number is never read.
        QTest::newRow("unread parts") << u"2.beta"_qs << u"1.0"_qs << 1;
    }
    void comparesVersions()
    {
        QFETCH(QString, text);
        QFETCH(QString, other);
        QFETCH(int, result);
        QCOMPARE(StringExt::compareVersion(text, other), result);
        QCOMPARE(Version {text} < Version {other}, result < 0);
        QCOMPARE(Version {text} == Version {other}, result == 0);
    }
    void refusesVersionsWithoutNumbers()
    {
        // Here the first parts are equal, so "beta" has to be read as a number and fails.
        QVERIFY_THROWS_EXCEPTION(std::exception, StringExt::compareVersion(u"1.beta"_qs, u"1.0"_qs));
    }

    void measuresSimilarity()
    {
        QCOMPARE(StringExt::levenshteinDistance(u"kitten"_qs, u"sitting"_qs), 3);
        QCOMPARE(StringExt::levenshteinDistance(u""_qs, u"书名"_qs), 2);
        QCOMPARE(StringExt::matchScore(u"斗破"_qs, u"斗破"_qs), 1.0);
        QCOMPARE(StringExt::matchScore(u"abc"_qs, u"xyz"_qs), 0.0);
        // One of six letters differs, and 5/6 is cut to 83 percent.
        QCOMPARE(StringExt::similar(u"abcdef"_qs, u"abcdeg"_qs), 83);
        QCOMPARE(StringExt::findLongestCommonPrefix(u"/a/1.html"_qs, u"/a/12"_qs), u"/a/1"_qs);
        QCOMPARE(StringExt::findLongestCommonPrefix(u"/a"_qs, u"/ab"_qs), u"/a"_qs);
    }

    void completesLinks_data()
    {
        QTest::addColumn<QString>("link");
        QTest::addColumn<QString>("base");
        QTest::addColumn<QString>("result");
        QTest::newRow("from the root") << u"/b/2"_qs << u"https://a.com:8080/x/y?z"_qs << u"https://a.com:8080/b/2"_qs;
        QTest::newRow("other host") << u"//b.com/2"_qs << u"https://a.com/x"_qs << u"https://b.com/2"_qs;
        QTest::newRow("absolute") << u"HTTP://b.com"_qs << u"https://a.com"_qs << u"HTTP://b.com"_qs;
        // This isn't how browsers resolve links: behind a last part with an extension the link is
        // appended to the whole base, otherwise it goes straight behind the host.
        QTest::newRow("behind a file name") << u"2.html"_qs << u"https://a.com/b/1.html"_qs
                                            << u"https://a.com/b/1.html/2.html"_qs;
        QTest::newRow("behind a folder") << u"2.html"_qs << u"https://a.com/b/c/"_qs << u"https://a.com/2.html"_qs;
        QTest::newRow("behind a hidden name") << u"2.html"_qs << u"https://a.com/b/.c"_qs << u"https://a.com/2.html"_qs;
        // The end of the base and the start of the link are the same, so the shared part is
        // written once.
        QTest::newRow("overlap") << u"b/c/2.html"_qs << u"https://a.com/b/c/"_qs << u"https://a.com/b/c/2.html"_qs;
        QTest::newRow("overlap with the host") << u"a.com/b"_qs << u"https://a.com"_qs << u"https://a.com/b"_qs;
        // The host ends with the m that the link starts with, but a single shared letter mustn't
        // be merged here.
        QTest::newRow("overlap with the host's end") << u"m.html"_qs << u"https://a.com"_qs << u"https://a.com/m.html"_qs;
        // The file scheme is taken off in any case, and the rest is completed like a relative
        // link.
        QTest::newRow("file") << u"File://b/2"_qs << u"https://a.com"_qs << u"https://a.com/b/2"_qs;
        QTest::newRow("empty base") << u"b/2"_qs << u""_qs << u"https://b/2"_qs;
        QTest::newRow("empty link") << u"file://"_qs << u"https://a.com"_qs << u""_qs;
        QTest::newRow("base of another kind") << u"/b"_qs << u"/books/a.epub"_qs << u"/b"_qs;
        // Characters and escapes pass through without being encoded or decoded, as the escapes may
        // belong to another charset.
        QTest::newRow("written as it stands") << u"书 %D6%D0"_qs << u"https://a.com/x"_qs << u"https://a.com/书 %D6%D0"_qs;
    }
    void completesLinks()
    {
        QFETCH(QString, link);
        QFETCH(QString, base);
        QTEST(StringExt::completeLink(link, base), "result");
    }

    void decodesOnlyWhatIsUtf8_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("result");
        // Hex digits of either case are read, and a plus sign stays a plus.
        QTest::newRow("characters") << u"/a%20%E4%b9%a6+书%2F"_qs << u"/a 书+书/"_qs;
        QTest::newRow("outside the first plane") << u"%F0%9F%98%80"_qs << u"\U0001F600"_qs;
        QTest::newRow("byte-order mark") << u"%EF%BB%BFa"_qs << u"\ufeffa"_qs;
        // The bytes D6 D0 aren't UTF-8, so the whole text is left as it was, even its valid %20.
        QTest::newRow("another charset") << u"/%20%D6%D0"_qs << u"/%20%D6%D0"_qs;
        // E4 opens a character of three bytes, and only two are there.
        QTest::newRow("cut character") << u"%E4%B9"_qs << u"%E4%B9"_qs;
        QTest::newRow("cut by a letter") << u"%E4a%B9%A6"_qs << u"%E4a%B9%A6"_qs;
        // These bytes would give U+D800, half a surrogate pair, which UTF-8 doesn't allow.
        QTest::newRow("surrogate") << u"%ED%A0%80"_qs << u"%ED%A0%80"_qs;
        QTest::newRow("no escape") << u"%20%u4e66"_qs << u"%20%u4e66"_qs;
        QTest::newRow("cut escape") << u"%20%2"_qs << u"%20%2"_qs;
    }
    void decodesOnlyWhatIsUtf8()
    {
        QFETCH(QString, text);
        QTEST(StringExt::urlDecoded(text), "result");
    }

    void storesLinks()
    {
        QCOMPARE(StringExt::persistURL(u"http://a.com/b%20c/"_qs), u"http://a.com/b c"_qs);
        // Only one slash is taken from the end.
        QCOMPARE(StringExt::persistURL(u"http://a.com//"_qs), u"http://a.com/"_qs);
        // Scheme and host are put in small letters, and the login and the default port are
        // dropped.
        QCOMPARE(StringExt::baseUrl(u"HTTPS://u:p@A.com:443/B"_qs), u"https://a.com"_qs);
        // Port 80 isn't the default of https and has to stay.
        QCOMPARE(StringExt::baseUrl(u"https://a.com:80?b"_qs), u"https://a.com:80"_qs);
        QCOMPARE(StringExt::baseUrl(u"ftp://a.com/b"_qs), QString());
        QCOMPARE(StringExt::baseUrl(u"http://a.com:x/"_qs), QString());
    }

    void shortensAndRewrites()
    {
        // The line break becomes a space and counts as the third character, before the dots are
        // added.
        QCOMPARE(StringExt::ellipsis(u"ab\ncd"_qs, 3), u"ab ..."_qs);
        // A run of line breaks becomes one space, and the three characters left fit without dots.
        QCOMPARE(StringExt::ellipsis(u"a\r\n\nb"_qs, 5), u"a b"_qs);
        // Counts characters as a reader sees them: the accented e, the face and the joined family
        // make three, though they take up many more units.
        QCOMPARE(StringExt::safeSubstring(u"e\u0301\U0001F600\U0001F468\u200D\U0001F469\u200D\U0001F467x"_qs, 3),
            u"e\u0301\U0001F600\U0001F468\u200D\U0001F469\u200D\U0001F467"_qs);
        QCOMPARE(StringExt::md5Code(u"书"_qs), u"2f3703e4272db9bbc77c91d54977d861"_qs);
        QCOMPARE(StringExt::firstLetterCapitalized(u"éa"_qs), u"Éa"_qs);
        // Each run of blanks and punctuation between or behind words becomes one underscore, while
        // those at the start vanish.
        QCOMPARE(StringExt::clean(u"\ufeff 斗破 · 苍穹！ "_qs), u"斗破_苍穹_"_qs);
        QCOMPARE(StringExt::snakeToCamel(u"book_source_url"_qs), u"bookSourceUrl"_qs);
        // An underscore goes only together with a letter that it turns into a capital; before
        // another underscore, a digit or the end it stays.
        QCOMPARE(StringExt::snakeToCamel(u"a__b_1_"_qs), u"a_B_1_"_qs);
    }

    void marksWords()
    {
        // Words are found regardless of case and taken literally, so "(A" is no broken pattern and
        // marks "(a".
        QCOMPARE(shown(StringExt::splitTextWithHighlightWords(u"Foo(a) fo"_qs, {u"(A"_qs, u"fo"_qs})), u"[Fo](o)[(a]() )[fo]"_qs);
        QCOMPARE(shown(StringExt::splitTextWithPattern(u"a1b"_qs, Regex(u"\\d"_qs))), u"(a)[1](b)"_qs);
        QString joined;
        // An empty word matches everywhere; it may neither loop forever nor lose any of the text.
        for (const auto& [piece, matched] : StringExt::splitTextWithHighlightWords(u"abc"_qs, {u""_qs}))
            joined += piece;
        QCOMPARE(joined, u"abc"_qs);
    }

    void sharesPatterns()
    {
        // The address ends at the space and keeps the character in its query.
        QCOMPARE(RegExps::innerUrl().match(u"见 https://a.com/b?c=书 。"_qs)->text(), u"https://a.com/b?c=书"_qs);
        QVERIFY(RegExps::url().hasMatch(u"a.com"_qs));
        QVERIFY(!RegExps::url().hasMatch(u"《a.com"_qs.prepend(u' ')));
        // The match takes in the closing quote, the full stop behind it, the line break and the
        // wide space that indents the next line.
        QCOMPARE(RegExps::talkNewline().match(u"他说：“走吧！”。\n　走了"_qs)->text(), u"“走吧！”。\n　"_qs);
        // Patterns made this way ignore case, and one that doesn't compile gives no Regex at all.
        QCOMPARE(RegExpExt::from(u"A."_qs)->match(u"xab"_qs)->text(), u"ab"_qs);
        QVERIFY(!RegExpExt::from(u"("_qs));
    }
};

QTEST_GUILESS_MAIN(StringExtTest)
#include "string_ext_test.moc"
