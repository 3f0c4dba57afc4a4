/*
 * Resolves links against a page address and takes addresses apart, including ones that are not
 * well formed. Links follow RFC 3986 where they can, but an address may also carry options as JSON
 * after a comma, and those must come through untouched. Where no valid address results, the calls
 * mostly fall back to the text they were given or to an empty one.
 */
#include "base/network_utils.h"

#include <QTest>

using namespace reader;

class NetworkUtilsTest : public QObject {
    Q_OBJECT

private slots:
    void resolvesLinks_data()
    {
        QTest::addColumn<QString>("link");
        QTest::addColumn<QString>("result");
        // The examples of RFC 3986, 5.4.
        for (const auto& [link, result] : std::initializer_list<std::pair<const char*, const char*>> {{"g", "http://a/b/c/g"},
                 {"./g", "http://a/b/c/g"}, {"g/", "http://a/b/c/g/"}, {"/g", "http://a/g"}, {"//g", "http://g"},
                 {"?y", "http://a/b/c/d;p?y"}, {"g?y", "http://a/b/c/g?y"}, {"#s", "http://a/b/c/d;p?q#s"},
                 {"g;x?y#s", "http://a/b/c/g;x?y#s"}, {"", "http://a/b/c/d;p?q"}, {".", "http://a/b/c/"}, {"..", "http://a/b/"},
                 {"../g", "http://a/b/g"}, {"../../g", "http://a/g"}, {"../../../g", "http://a/g"}, {"/./g", "http://a/g"},
                 {"/../g", "http://a/g"}, {"g.", "http://a/b/c/g."}, {"..g", "http://a/b/c/..g"}, {"./g/.", "http://a/b/c/g/"},
                 {"g/../h", "http://a/b/c/h"}, {"g;x=1/../y", "http://a/b/c/y"}, {"g?y/../x", "http://a/b/c/g?y/../x"},
                 {"g#s/../x", "http://a/b/c/g#s/../x"}})
            QTest::newRow(link) << QString::fromLatin1(link) << QString::fromLatin1(result);

        // An absolute link without a fragment is trimmed but not normalised: its capitals and ".."
        // stay.
        QTest::newRow("absolute") << u" HTTP://A/../b \n"_qs << u"HTTP://A/../b"_qs;
        QTest::newRow("absolute with a fragment") << u"http://x/../b#c"_qs << u"http://x/b#c"_qs;
        QTest::newRow("data") << u"data:image/png;base64,a#b"_qs << u"data:image/png;base64,a#b"_qs;
        QTest::newRow("script") << u"javascript:void(0)"_qs << u"javascript:void(0)"_qs;
        QTest::newRow("script without a scheme") << u"javascript"_qs << u""_qs;
        // Neither the raw characters nor the escapes that aren't UTF-8 may be encoded again, since
        // a server may expect just these bytes.
        QTest::newRow("written as it stands") << u"/书 %D6%D0?q=%u4e66"_qs << u"http://a/书 %D6%D0?q=%u4e66"_qs;
        QTest::newRow("colon in a name") << u"12:30.html"_qs << u"http://a/b/c/12:30.html"_qs;
        // Only the part before the comma is resolved; the "..", "#" and "?" within the JSON are
        // left alone.
        QTest::newRow("options") << u"../1, {\"body\":\"x/../y#:?\"}"_qs << u"http://a/b/1, {\"body\":\"x/../y#:?\"}"_qs;
        // "b" is no port number, so the link can't be resolved and comes back as written.
        QTest::newRow("no address") << u"//a:b/c"_qs << u"//a:b/c"_qs;
    }
    void resolvesLinks()
    {
        QFETCH(QString, link);
        // The base carries options too, which must be cut off before the link is joined to it. The
        // last argument turns decoding off, so the escapes in the rows stay visible.
        QTEST(NetworkUtils::getAbsoluteURL(u"http://a/b/c/d;p?q,{\"method\":\"POST\"}"_qs, link, false), "result");
    }

    void decodesWhenAsked()
    {
        // Decoding is the default. It leaves "+" as it is and doesn't turn it into a space.
        QCOMPARE(NetworkUtils::getAbsoluteURL(u"http://a"_qs, u"%E4%B9%A6+"_qs), u"http://a/书+"_qs);
        QCOMPARE(NetworkUtils::getAbsoluteURL(u"http://a"_qs, u"%E4%B9%A6"_qs, false), u"http://a/%E4%B9%A6"_qs);
        // These bytes are not valid UTF-8, so they stay escaped even with decoding on.
        QCOMPARE(NetworkUtils::getAbsoluteURL(u"http://a"_qs, u"%D6%D0"_qs), u"http://a/%D6%D0"_qs);
        // Without a base the link is only trimmed, not decoded.
        QCOMPARE(NetworkUtils::getAbsoluteURL(u""_qs, u" %E4%B9%A6 "_qs), u"%E4%B9%A6"_qs);
        QCOMPARE(NetworkUtils::getAbsoluteURL(u"http://a:b"_qs, u" /c "_qs), u"/c"_qs);
    }

    void takesAddressesApart()
    {
        QCOMPARE(NetworkUtils::getBaseUrl(u"HTTPS://A.com/b/c"_qs), u"HTTPS://A.com"_qs);
        // The cut is made at the first slash after the host. There is none here, so the query
        // stays.
        QCOMPARE(NetworkUtils::getBaseUrl(u"http://a.com:80?b"_qs), u"http://a.com:80?b"_qs);
        QCOMPARE(NetworkUtils::getBaseUrl(u"ftp://a.com/b"_qs), std::nullopt);
        QCOMPARE(NetworkUtils::getBaseUrl(u"http://a/"_qs), std::nullopt);
        QCOMPARE(NetworkUtils::getSubDomain(u"https://u@www.a.com:81/b"_qs), u"www.a.com"_qs);
        // With an unreadable port no host can be taken out, so the result is the base address
        // instead.
        QCOMPARE(NetworkUtils::getSubDomain(u"https://a.com:x/b"_qs), u"https://a.com:x"_qs);
        QCOMPARE(NetworkUtils::getSubDomain(u"a.com/b"_qs), u""_qs);
        QCOMPARE(UriExt::parseX(u"http://[::1]:81/"_qs).host(), u"[::1]"_qs);
        QCOMPARE(UriExt::parseX(u"http://a:x"_qs).toString(), u""_qs);
    }
};

// The tests use Q_OBJECT in a source file, so the generated moc code has to be included at its
// end.
QTEST_GUILESS_MAIN(NetworkUtilsTest)
#include "network_utils_test.moc"
