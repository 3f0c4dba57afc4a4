/*
 * Pins down small helpers for rules: telling XML, JSON and JSON paths apart, finding scripts and
 * addresses, writing escapes and hex, and passing log lines to a Logger. Expected values are
 * written out, odd ones included, so that a change of behaviour shows.
 */
#include "base/logger.h"
#include "base/rule_text.h"

#include <QTest>
#include <QThreadPool>

using namespace reader;

class RuleTextTest : public QObject {
    Q_OBJECT

private slots:
    void tellsKindsApart()
    {
        using namespace StringExtensions;
        QVERIFY(isXml(u"\ufeff <br/> "_qs) && !isXml(u"<"_qs) && !isXml(u""_qs));
        QVERIFY(isJson(u"[1]"_qs) && isJson(u"\ufeff{}\n"_qs) && !isJson(u"{]"_qs) && !isJson(u"{"_qs));
        // The empty text passes, and 128 is the greatest length that does.
        QVERIFY(maybeJsonPath(u"$.data.list[0]"_qs) && maybeJsonPath(u""_qs) && maybeJsonPath(QString(128, u'a')));
        QVERIFY(!maybeJsonPath(u"1.a"_qs) && !maybeJsonPath(QString(129, u'a')) && !maybeJsonPath(u"<a>"_qs));
        QVERIFY(maybeJsonPath(QString(20, u'书')));
        // More than 20 of these characters rule a path out, and the refusal is logged with their
        // number.
        QTest::ignoreMessage(QtInfoMsg, u"maybeJsonPath: %1, matches: 21"_qs.arg(QString(21, u'书')).toUtf8().constData());
        QVERIFY(!maybeJsonPath(QString(21, u'书')));
    }

    void findsScriptsAndAddresses()
    {
        // Group 1 holds a script between tags, group 2 one behind @js:, and both may span lines.
        QCOMPARE(kJsMatcher().match(u"a<JS>b\nc</js>"_qs)->text(1), u"b\nc"_qs);
        QCOMPARE(kJsMatcher().match(u"a@js:b\nc"_qs)->text(2), u"b\nc"_qs);
        QVERIFY(AppPattern::xmlContentTypeRegex().hasMatch(u"application/rss+xml; charset=gbk"_qs));
        QVERIFY(!AppPattern::xmlContentTypeRegex().hasMatch(u"text/html"_qs));
        QVERIFY(AnaRegExps::url().hasMatch(u"https://a.com/b?c=1"_qs));
        QVERIFY(!AnaRegExps::url().hasMatch(u"见 https://a.com"_qs));
    }

    void writesCodes()
    {
        // Unlike the escape of scripts this writes small hex digits, doesn't pad %u416 to four,
        // and leaves no punctuation as it is.
        QCOMPARE(StringExtensions::escape(u"a1 中\t\u00e9\u0416@*_+-./"_qs), u"a1%20%u4e2d%09%e9%u416%40%2a%5f%2b%2d%2e%2f"_qs);
        QCOMPARE(Uint8ListExtensions::toHexString(QByteArray("\x00\xab", 2)), u"00ab"_qs);
        QCOMPARE(Uint8ListExtensions::toHexString({}), QString());
        // The number has to follow an underscore in an address; the other forms give 0.
        QCOMPARE(StringExtensions::getSequenceNumber(u"http://a.com/b_3.html"_qs), 3);
        QCOMPARE(StringExtensions::getSequenceNumber(u"http://a.com/b-12.html"_qs), 0);
        QCOMPARE(StringExtensions::getSequenceNumber(u"http://a.com/b_3"_qs), 3);
        QCOMPARE(StringExtensions::getSequenceNumber(u"b3.html"_qs), 0);
    }

    void passesLogLinesOn()
    {
        const auto logger = Logger::create(u"test"_qs);
        QStringList lines;
        Subscription subscription = logger->listen([&lines](const LogRecord& record) {
            lines += u"%1 %2 %3: %4 %5"_qs.arg(record.levelName)
                         .arg(record.level)
                         .arg(record.loggerName, record.message, record.error.value_or(u"-"_qs));
        });
        const AnaLogHook hook = LoggerExt::hub(logger);
        hook(AnaLogLevel::INFO, u"a"_qs, {});
        // The hook is copied into the job and called from another thread, so its line may arrive
        // later and has to be waited for.
        QThreadPool::globalInstance()->start([hook] { hook(AnaLogLevel::WARNING, u"b"_qs, u"e"_qs); });
        QTRY_COMPARE(lines, (QStringList {u"INFO 800 test: a -"_qs, u"WARNING 900 test: b e"_qs}));
        subscription.cancel();
        hook(AnaLogLevel::INFO, u"c"_qs, {});
        QCOMPARE(lines.size(), 2);
        QCOMPARE(toString(AnaLogLevel::SHOUT), u"AnaLogLevel.SHOUT"_qs);
        // A value outside the enumeration has to give 0.
        QCOMPARE(levelValue(AnaLogLevel(99)), 0);
    }
};

QTEST_GUILESS_MAIN(RuleTextTest)
#include "rule_text_test.moc"
