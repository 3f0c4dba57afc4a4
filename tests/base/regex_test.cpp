/*
 * Holds the Regex class against the RegExp of QuickJS: both sides run the same pattern, flags and
 * subject, write their matches as one text in the same format, and the texts must be equal. The
 * tables for that comparison therefore list only patterns, with no expected results. The remaining
 * tests state their results themselves, for case folding beyond ASCII, surrogate pairs, limits on
 * runaway patterns, replacing, splitting and use from many threads.
 */
#include "base/regex.h"

#include <QTest>
#include <QThreadPool>

#include <quickjs.h>

using namespace reader;

// The pattern engine of a script engine, against which ours is held.
class Referee {
public:
    Referee()
    {
        // Evaluates to a function that lists the matches as index, colon and groups, with a dash
        // for a group that took no part: (a)(b)? on "ac" gives "0:a,a,-". Since escape writes a
        // comma as %2C and a space as %20, the separators can't be confused with matched text.
        const char code[] = "(p, f, s) => { let re; try { re = new RegExp(p, f + 'g') } catch { return 'invalid' }"
                            " return Array.from(s.matchAll(re), m => m.index + ':' +"
                            " Array.from(m, g => g === undefined ? '-' : escape(g)).join()).join(' ') }";
        // The length leaves out the closing zero byte of the array.
        m_function = JS_Eval(m_context, code, sizeof code - 1, "", JS_EVAL_TYPE_GLOBAL);
    }
    ~Referee()
    {
        // Values have to go before their context, and the context before its runtime.
        JS_FreeValue(m_context, m_function);
        JS_FreeContext(m_context);
        JS_FreeRuntime(m_runtime);
    }
    Q_DISABLE_COPY(Referee)

    QString answer(const QString& pattern, const QString& flags, const QString& subject)
    {
        // JS_Call only borrows its arguments, so they are still ours to free below.
        JSValue arguments[] = {text(pattern), text(flags), text(subject)};
        const JSValue result = JS_Call(m_context, m_function, JS_UNDEFINED, 3, arguments);
        const char* utf8 = JS_ToCString(m_context, result);
        // A null here means that the result couldn't be turned into a string, which no answer of
        // ours equals.
        const QString answer = utf8 ? QString::fromUtf8(utf8) : u"exception"_qs;
        JS_FreeCString(m_context, utf8);
        JS_FreeValue(m_context, result);
        for (const JSValue& value : arguments)
            JS_FreeValue(m_context, value);
        return answer;
    }

private:
    // Written unit by unit, so that halves of surrogate pairs survive.
    JSValue text(const QString& text)
    {
        QByteArray code = "'";
        for (const QChar c : text)
            code += "\\u" + QByteArray::number(c.unicode(), 16).rightJustified(4, '0');
        code += "'";
        return JS_Eval(m_context, code.constData(), size_t(code.size()), "", JS_EVAL_TYPE_GLOBAL);
    }

    // Members are initialised in the order they are declared, so the runtime has to stand before
    // the context made from it.
    JSRuntime* m_runtime = JS_NewRuntime();
    JSContext* m_context = JS_NewContext(m_runtime);
    JSValue m_function;
};

class RegexTest : public QObject {
    Q_OBJECT

    static QString escaped(const QString& text)
    {
        // Follows the escape function of scripts, with which the referee writes its groups: 第
        // becomes %u7B2C, é becomes %E9 and a space %20. Any difference in case or padding would
        // look like a wrong match.
        QString result;
        for (const QChar c : text) {
            const ushort unit = c.unicode();
            if (unit > 255)
                result += u"%u"_qs + QString::number(unit, 16).toUpper().rightJustified(4, u'0');
            else if ((unit < 128 && c.isLetterOrNumber()) || QStringView(u"@*_+-./").contains(c))
                result += c;
            else
                result += u'%' + QString::number(unit, 16).toUpper().rightJustified(2, u'0');
        }
        return result;
    }

    // Gives the matches in the referee's format, including the word for a pattern that doesn't
    // compile. No match gives an empty text, which differs from one empty match, "0:".
    static QString answer(const QString& pattern, const QString& flags, const QString& subject)
    {
        Regex::Flags set;
        set.setFlag(Regex::IgnoreCase, flags.contains(u'i'));
        set.setFlag(Regex::Multiline, flags.contains(u'm'));
        set.setFlag(Regex::DotAll, flags.contains(u's'));
        set.setFlag(Regex::Unicode, flags.contains(u'u'));
        const Regex regex(pattern, set);
        if (!regex.isValid())
            return u"invalid"_qs;
        QStringList matches;
        for (const Regex::Match& match : regex.matchAll(subject)) {
            QStringList groups;
            // The end is included because group 0 is the whole match and groupCount leaves it out.
            for (int group = 0; group <= match.groupCount(); ++group)
                groups += match.hasGroup(group) ? escaped(match.text(group)) : u"-"_qs;
            matches += QString::number(match.start()) + u':' + groups.join(u',');
        }
        return matches.join(u' ');
    }

private slots:
    void readsPatternsAsScriptsDo_data()
    {
        // Each row is a list of patterns, valid and invalid alike, since refusing the same ones is
        // part of the agreement. Many are syntax of other engines, such as \A, a++ or (?>a), which
        // scripts read differently or reject.
        QTest::addColumn<QStringList>("patterns");
        QTest::newRow("characters") << QStringList {u"a"_qs, u"."_qs, u"\\."_qs, u"[^]"_qs, u"[]"_qs, u"a|"_qs, u""_qs, u"]"_qs,
            u"}"_qs, u"{"_qs, u"a{"_qs, u"a{,2}"_qs, u"a{1"_qs, u"#"_qs, u" "_qs, u"第"_qs, u"\U0001F600"_qs, u"[\U0001F600]"_qs,
            u"\\ud83d"_qs, u"-"_qs, u"/"_qs, u"\""_qs};
        QTest::newRow("escapes") << QStringList {u"\\s+"_qs, u"\\S+"_qs, u"\\w+"_qs, u"\\W+"_qs, u"\\d+"_qs, u"\\D+"_qs,
            u"\\b"_qs, u"\\B"_qs, u"\\ba"_qs, u"\\n"_qs, u"\\t"_qs, u"\\x41"_qs, u"\\x4"_qs, u"\\u7b2c"_qs, u"\\u{2}"_qs,
            u"\\u7b"_qs, u"\\cJ"_qs, u"\\c"_qs, u"\\c1"_qs, u"[\\c1]"_qs, u"\\0"_qs, u"\\12"_qs, u"\\101"_qs, u"\\8"_qs,
            u"\\400"_qs, u"\\h"_qs, u"\\A"_qs, u"\\Z"_qs, u"\\z"_qs, u"\\K"_qs, u"\\Qa+\\E"_qs, u"\\R"_qs, u"\\X"_qs, u"\\G"_qs,
            u"\\N"_qs, u"\\pL"_qs, u"\\k"_qs, u"\\k<a>"_qs, u"\\-"_qs, u"\\第"_qs, u"\\e"_qs, u"\\a"_qs};
        QTest::newRow("classes") << QStringList {u"[a-c]+"_qs, u"[^a-c]+"_qs, u"[\\w-]"_qs, u"[\\w-a]"_qs, u"[a-\\d]"_qs,
            u"[-a]"_qs, u"[a-]"_qs, u"[]a]"_qs, u"[^]a]"_qs, u"[\\]]"_qs, u"[[:alpha:]]"_qs, u"[\\b]"_qs, u"[\\B]"_qs,
            u"[\\s\\S]"_qs, u"[\\W\\d]+"_qs, u"[c-a]"_qs, u"[a"_qs, u"[a&&b]"_qs, u"[]*a"_qs, u"[〇零一二]+"_qs,
            u"[\\u4e00-\\u9fa5]+"_qs, u"[^\\S\\n]+"_qs, u"[\\12a]"_qs};
        QTest::newRow("quantifiers") << QStringList {u"a*"_qs, u"a+?"_qs, u"a{2}"_qs, u"a{1,2}?"_qs, u"a{2,}"_qs, u"a{2,1}"_qs,
            u"a++"_qs, u"a**"_qs, u"a*+"_qs, u"a???"_qs, u"*a"_qs, u"(*)"_qs, u"(*FAIL)"_qs, u"{1}"_qs, u"^*"_qs, u"\\b+"_qs,
            u"a{0}"_qs, u"(a{0,70000}b)"_qs, u"(?=a)*a"_qs, u"(?!a){2}."_qs, u"(?<=a)*"_qs, u"a{1}{2}"_qs};
        QTest::newRow("edges") << QStringList {
            u"^"_qs, u"$"_qs, u"^a"_qs, u"a$"_qs, u"^.*$"_qs, u"^\\s*$"_qs, u"a^b"_qs, u"(?:^|,)a"_qs};
        QTest::newRow("groups") << QStringList {u"(a)(b)?"_qs, u"(a"_qs, u"a)"_qs, u"()"_qs, u"(?:a)"_qs, u"(?i)a"_qs,
            u"(?>a)"_qs, u"(?#a)"_qs, u"(?|a)"_qs, u"(?P<n>a)"_qs, u"(?<n>a)\\k<n>"_qs, u"(?<n>a)\\k<m>"_qs, u"(?<n>a)(?<n>b)"_qs,
            u"(?<1>a)"_qs, u"(?<名>a)"_qs, u"(?<n>a)\\k"_qs, u"\\k<n>(?<n>a)"_qs, u"(a)\\1"_qs, u"(\\1\\w)+c"_qs, u"\\1(a)"_qs,
            u"(a)\\2"_qs, u"(a)\\10"_qs, u"(.)\\1"_qs, u"(?:(a)|b)*"_qs, u"(z)((a+)?(b+)?(c))*"_qs, u"(?:(a)?b)*"_qs, u"(a*)*"_qs,
            u"(?=(a+))a*b\\1"_qs, u"(?=(a+))"_qs, u"(.*?)a(?!(a+)b\\2c)\\2(.*)"_qs, u"(a)|(b)"_qs, u"((a)|(ab))((c)|(bc))"_qs,
            u"(?:a|ab)(?:c|bcd)(d*)"_qs, u"<(\\w+)>.*?</\\1>"_qs};
        QTest::newRow("look-behinds") << QStringList {u"(?<=a)b"_qs, u"(?<!a)b"_qs, u"(?<=a+)b"_qs, u"(?<!a.*)b"_qs,
            u"(?<=^|\\n).+"_qs, u"(?<=(\\d+)(\\d+))$"_qs, u"(?<=\\1(a))b"_qs, u"(?<=(a)\\1)b"_qs, u"(?<=ab|c)."_qs,
            u"(?<=([a-c]){2})."_qs, u"(?<=第\\d+)章"_qs, u"(?<a"_qs, u"(?<=[a-c]{2})."_qs};
    }
    void readsPatternsAsScriptsDo()
    {
        Referee referee;
        // Chosen so that the patterns have something to hit: the empty text, all kinds of line
        // ends, wide and zero-width spaces, a lone half of a surrogate pair, and letters such as
        // U+017F and U+212A whose case folding leads into ASCII.
        const QStringList subjects {u""_qs, u"a"_qs, u"aabbcab aaabcd"_qs, u"AbC aKS"_qs, u"a\r\nb\u2028 a\u2029\tb\n"_qs,
            u"第12章 开始，第一二〇节\u3000\u00a0\ufeffx"_qs, u"zaacbbbcac 1053 <b>x</b><i>y</b>"_qs,
            u"a{,2} a-b [a] #{1 ]}\\c1 \"k<a>/"_qs, u"\U0001F600x\xd83d\x01\n\x11\\\x08 Q8 400 u7b x4 hAZzKERXGNpLe"_qs,
            u"uu \u00e9 \u0020\u0100\u0130\u017f\u212a"_qs};
        QFETCH(QStringList, patterns);
        for (const QString& pattern : std::as_const(patterns)) {
            for (const QString& flags : {u""_qs, u"i"_qs, u"m"_qs, u"ims"_qs}) {
                for (const QString& subject : subjects) {
                    const QString expected = referee.answer(pattern, flags, subject);
                    const QString actual = answer(pattern, flags, subject);
                    // Stands on both sides of the comparison, so that a failure shows which
                    // pattern, flags and subject disagreed.
                    const QString place = u"/%1/%2 on %3: "_qs.arg(pattern, flags, escaped(subject));
                    QCOMPARE(place + actual, place + expected);
                }
            }
        }
    }

    // Long texts take another way.
    void findsLineEdgesInLongTexts()
    {
        Referee referee;
        // Six units repeated 3000 times make 18000.
        const QString lines = u"a\n\n b\n"_qs.repeated(3000);
        // The endings add a two-unit line break at the very end, and a line separator with text
        // after it.
        for (const QString& subject : {lines, lines + u"\r\n"_qs, lines + u"\u2028b"_qs}) {
            // Only the pattern is reported on failure, as the answers themselves run to thousands
            // of matches.
            for (const QString& pattern : {u"^"_qs, u"$"_qs, u"^.*$"_qs, u"^\\s*$"_qs, u"^b|a$"_qs, u"(?<=^a*)\n"_qs})
                QVERIFY2(answer(pattern, u"m"_qs, subject) == referee.answer(pattern, u"m"_qs, subject), qPrintable(pattern));
        }
    }

    // The referee folds only ASCII in classes.
    void ignoresCaseEverywhere()
    {
        QCOMPARE(answer(u"[а-я]+"_qs, u"i"_qs, u"ДОМ"_qs), u"0:"_qs + escaped(u"ДОМ"_qs));
        // The class excludes é, and ignoring case has to exclude É as well, so nothing may match.
        QCOMPARE(answer(u"[^é]"_qs, u"i"_qs, u"É"_qs), QString());
        // The group takes É and the back reference then accepts é, so the whole is two letters and
        // the group one.
        QCOMPARE(answer(u"(é)\\1"_qs, u"i"_qs, u"Éé"_qs), u"0:%C9%E9,%C9"_qs);
        // No letter outside ASCII counts as one inside.
        QCOMPARE(answer(u"[a-z]|k"_qs, u"i"_qs, u"\u017f\u212a"_qs), QString());
    }

    void countsSurrogatePairsAsOneWithTheUnicodeFlag()
    {
        // Without the flag the character counts as two units, and one dot can't cover both.
        QCOMPARE(answer(u"^.$"_qs, u""_qs, u"\U0001F600"_qs), QString());
        QCOMPARE(answer(u"^.$"_qs, u"u"_qs, u"\U0001F600"_qs), u"0:%uD83D%uDE00"_qs);
        // The comma between the whole match and its group is escaped along with the rest and has
        // to be turned back into a separator.
        QCOMPARE(answer(u"[\\s\\p{P}]第(?<n>.)"_qs, u"u"_qs, u"。第一"_qs),
            u"0:"_qs + escaped(u"。第一,一"_qs).replace(u"%2C"_qs, u","_qs));
        // The first alternative already matches "a", so the engine must go back and try the second
        // to cover the whole text.
        QVERIFY(Regex(u"a|ab"_qs, Regex::Unicode | Regex::Multiline).matchesWhole(u"ab"_qs));
        // With Multiline a line end would satisfy $, but the whole text still has to be covered.
        QVERIFY(!Regex(u"a"_qs, Regex::Unicode | Regex::Multiline).matchesWhole(u"a\nb"_qs));
    }

    void endsRunawayPatterns_data()
    {
        QTest::addColumn<QString>("pattern");
        QTest::addColumn<QString>("subject");
        const QString as(50, u'a');
        // Fifty letters can be split among the rounds of the outer loop in 2^49 ways, and the
        // final ! makes each of them fail.
        QTest::newRow("nested loops") << u"(a+)+$"_qs << as + u'!';
        QTest::newRow("equal alternatives") << u"(?:a|a)*$"_qs << as + u'!';
        // The subject does contain a b, so the pattern can't be dismissed just because a needed
        // letter is absent.
        QTest::newRow("many options") << u"a?"_qs.repeated(40) + u"a"_qs.repeated(40) + u'b' << as + u"!b"_qs;
        QTest::newRow("equal groups") << u"(?:a|a)"_qs.repeated(40) + u'b' << as + u"!b"_qs;
        // There is no x, so each of a million starting places runs to the end of the text before
        // it fails.
        QTest::newRow("slow at every place") << u"(?:.|\\n)*x"_qs << QString(1000000, u'a');
        // A dot doesn't cross the line break, so the b stays out of reach however the stars share
        // out the letters.
        QTest::newRow("several stars") << u".*.*.*=.*b"_qs << QString(5000, u'a') + u"=\nb"_qs;
        QTest::newRow("look-behind") << u"(?<=b*)(a+)+$"_qs << as + u'!';
    }
    void endsRunawayPatterns()
    {
        QFETCH(QString, pattern);
        QFETCH(QString, subject);
        const Regex regex(pattern);
        QVERIFY2(regex.isValid(), qPrintable(regex.error()));
        bool limitReached = false;
        QVERIFY(!regex.match(subject, 0, &limitReached));
        QVERIFY(limitReached);
        // Running into the limit counts as finding nothing, so the subject comes back unchanged.
        QCOMPARE(regex.replace(subject, [](const Regex::Match&) { return QString(); }), subject);
        // The flag is still true from above, so this also shows that a call which stays within the
        // limit clears it.
        regex.match(u"b"_qs, 0, &limitReached);
        QVERIFY(!limitReached);
    }

    void matchesLongTexts()
    {
        const QString text = QString(500000, u'a') + u"\nx"_qs;
        // Half a million rounds of one loop must not be taken for a runaway pattern, nor use up
        // the stack.
        QCOMPARE(Regex(u"(?:a|\\n)*x"_qs).match(text)->length(), text.size());
        QCOMPARE(Regex(u"[^]*?x"_qs).match(text)->length(), text.size());
    }

    void findsReplacesAndSplits()
    {
        const Regex pair(u"(?<key>\\w+)=(?<value>\\w*)"_qs);
        // From place 1 the key "a" is already passed, so the first match is "b=" with an empty
        // value.
        QCOMPARE(pair.match(u"a=1&b="_qs, 1)->text(1), u"b"_qs);
        // The start lies beyond the end of a text of three units and has to give no match.
        QVERIFY(!pair.match(u"a=1"_qs, 4));
        QCOMPARE(pair.replace(u"a=1&b="_qs, [](const Regex::Match& m) { return m.text(2) + m.text(1); }), u"1a&b"_qs);
        // A replacement given as text is put in as it stands; only a function can use the groups.
        QCOMPARE(pair.replace(u"a=1&b="_qs, u"$1"_qs), u"$1&$1"_qs);
        // Empty matches count too: before a, after the x and at the end, next to the x itself.
        QCOMPARE(Regex(u"x*"_qs).replace(u"axb"_qs, u"-"_qs), u"-a--b-"_qs);

        bool limitReached = false;
        // The limit is only reported when more is left: three matches with room for three don't
        // set the flag, with room for two they do.
        QCOMPARE(Regex(u"x"_qs).matchAll(u"xxx"_qs, &limitReached, 3).size(), 3);
        QVERIFY(!limitReached);
        QCOMPARE(Regex(u"x"_qs).matchAll(u"xxx"_qs, &limitReached, 2).size(), 2);
        QVERIFY(limitReached);

        // Separators at the ends and next to each other leave empty pieces, which are kept.
        QCOMPARE(Regex(u","_qs).split(u",a,,b,"_qs), (QStringList {u""_qs, u"a"_qs, u""_qs, u"b"_qs, u""_qs}));
        // An empty match divides a from b, but adds no empty pieces at the ends.
        QCOMPARE(Regex(u",*"_qs).split(u"ab,c"_qs), (QStringList {u"a"_qs, u"b"_qs, u"c"_qs}));

        QVERIFY(Regex(u"a|ab"_qs).matchesWhole(u"ab"_qs));
        QVERIFY(!Regex(u"a"_qs, Regex::Multiline).matchesWhole(u"a\nb"_qs));

        const QString syntax = u"a.b*c(d)[e]{f}^g$h|i\\j+k?l/m-n"_qs;
        QVERIFY(Regex(Regex::escape(syntax)).matchesWhole(syntax));

        QVERIFY(!Regex(u"("_qs).hasMatch(u"("_qs));
        // A Regex made without a pattern matches nothing, unlike one made from an empty pattern.
        QVERIFY(!Regex().hasMatch(u""_qs));
        // Nesting this deep has to be refused as invalid instead of overflowing the stack.
        QVERIFY(!Regex(u"("_qs.repeated(100000) + u")"_qs.repeated(100000)).isValid());
    }

    void servesManyThreads()
    {
        std::atomic<int> found = 0;
        QThreadPool pool;
        for (int job = 0; job < 64; ++job) {
            pool.start([&found, job] {
                // Four different patterns among 64 jobs, so that several threads compile and use
                // the same one at a time.
                const Regex regex(u"第(\\d+)章|(?<=%1+)x"_qs.arg(job % 4));
                for (int i = 0; i < 100; ++i)
                    found += int(regex.match(u"  第%1章"_qs.arg(i))->text(1).toInt() == i);
            });
        }
        pool.waitForDone();
        // 64 jobs with 100 matches each; one wrong number would lower the sum.
        QCOMPARE(found.load(), 6400);
    }
};

QTEST_GUILESS_MAIN(RegexTest)
#include "regex_test.moc"
