/*
 * Checks how text is cut into fragments and which speaker the spoken ones get. The table test
 * compares speakers for short passages, while losesNothing() checks positions and lengths on a
 * long mixed text. Both make their rules with rule(), whose ids come back as speakers.
 * SimpleOpenCC is initialised once beforehand, since one row writes the names in another script
 * than the patterns.
 */
#include "speech/text_splitting.h"

#include "books/simple_open_cc.h"
#include "support/outcome.h"

#include <QTest>

using namespace reader;

class TextSplittingTest : public QObject {
    Q_OBJECT

    static RoleRule rule(const QString& id, const QString& pattern, const QString& scope = {})
    {
        // One id serves as name and speaker, and with "custom" before it as the custom speaker, so
        // a result shows at once which rule and which of its two fields it came from.
        RoleRule rule;
        rule.id = id;
        rule.regex = pattern;
        rule.scope = scope;
        rule.speakerId = id;
        rule.customSpeakerId = "custom" + id;
        return rule;
    }

private slots:
    void initTestCase() { await(SimpleOpenCC::init()); }

    void findsSpeakers_data()
    {
        // Speakers are listed in order, one for each spoken fragment: "bao - bao" means three, the
        // middle one without a role. An empty string means that nothing counts as speech, as for
        // merely quoted words.
        QTest::addColumn<QString>("paragraph");
        QTest::addColumn<QString>("speakers");
        const auto row = [](const char* name, const char* paragraph, const char* speakers) {
            QTest::newRow(name) << QString::fromUtf8(paragraph) << QString::fromUtf8(speakers);
        };
        row("before", "宝玉笑道：“好。”", "bao");
        row("behind", "“好。”宝玉说。", "bao");
        row("each their own", "宝玉道：“好。”黛玉道：“不好。”", "bao dai");
        row("nearest", "宝玉听了。黛玉忙道：“好。”", "dai");
        row("spoken to", "宝玉对黛玉道：“好。”", "bao");
        row("goes on", "宝玉道：“好。”又道：“走。”", "bao bao");
        row("somebody without a role", "宝玉道：“去。”晴雯道：“不去。”宝玉道：“罢了。”", "bao - bao");
        row("he and his name alone", "宝玉听了。晴雯道：“好。”宝玉抬头。沉声道：“好。”", "- bao");
        row("spoken of", "宝玉拉着黛玉的手道：“好。”递与黛玉，又问道：“如何？”", "bao bao");
        row("his face", "宝玉的脸色一沉，道：“好。”", "bao");
        row("to somebody else", "宝玉道：“好。”因向黛玉道：“好？”想毕，笑道：“好。”", "bao bao bao");
        row("somebody unknown", "宝玉道：“好。”众人听了，笑道：“走。”宝玉也笑了。", "bao -");
        row("the book's own first", "宝玉看着先生，道：“好。”", "bao");
        row("a general one", "先生道：“好。”", "man");
        row("corner marks", "宝玉道：「好。」", "bao");
        row("upright marks", "宝玉道：﹃好。﹄", "bao");
        row("square marks", "宝玉传音道：【小心！】黛玉一惊。【好。】黛玉说。", "bao dai");
        row("a notice", "【叮！系统发布任务。】", "- -");
        row("a notice among people", "宝玉听见系统道：【叮！任务完成。】黛玉笑了。【奖励：金币】宝玉得了【青龙剑】。", "");
        row("straight marks", "宝玉道：\"好。\"", "bao");
        row("left open", "宝玉道：“好。", "bao");
        row("merely quoted", "宝玉所谓“呆子”者，不是他。", "");
        row("nobody", "“好。”", "-");
        row("the other script", "寶玉說：“好。”先生問：「走？」黛玉嘆了一聲。", "bao man");
    }
    void findsSpeakers()
    {
        QFETCH(QString, paragraph);
        // The first pattern is invalid and the second can backtrack very long; neither may keep
        // the later rules from working. Those with a scope stand last, yet "the book's own first"
        // expects bao although 先生 also matches and its rule comes earlier.
        const QList<RoleRule> rules {rule("broken", "("), rule("endless", "(.+)+(.+)+(.+)+x$"), rule("man", "先生"),
            rule("dai", QString::fromUtf8("黛玉"), "b"), rule("bao", QString::fromUtf8("宝玉"), "b")};
        QStringList speakers;
        for (const TextFragment& fragment : TextSplitting::splitIntoRoleFragments(paragraph, rules, false)) {
            if (fragment.isTalk)
                speakers += fragment.speakerId.isEmpty() ? "-" : fragment.speakerId;
        }
        QTEST(speakers.join(' '), "speakers");
        // The same split with custom speakers: a fragment has none or, for example, "custombao",
        // never the plain id.
        for (const TextFragment& fragment : TextSplitting::splitIntoRoleFragments(paragraph, rules, true))
            QVERIFY(fragment.speakerId.isEmpty() || fragment.speakerId.startsWith("custom"));
    }

    // Each piece is sent alone.
    void losesNothing()
    {
        // 𠮷 takes two UTF-16 units, so 200 of them are 400 units without a mark to cut at. With at
        // most 125 units a piece they need four or more, and a cut at exactly 125 would halve a
        // character.
        const QString text
            = QString::fromUtf8("第一回\n……😀\n宝玉道：“好，😀。”他走了．Then Mr. Smith, 49.5 years old, left!\n\n* * *\n")
            + QString::fromUtf8("𠮷").repeated(200) + QString::fromUtf8("字，").repeated(300) + '\n';
        for (const QList<RoleRule>& rules : {QList<RoleRule>(), {rule("bao", QString::fromUtf8("宝玉"))}}) {
            qsizetype end = 0;
            for (const TextFragment& fragment : TextSplitting::splitIntoRoleFragments(text, rules, false)) {
                QCOMPARE(text.sliced(fragment.start, fragment.end - fragment.start), fragment.text);
                QVERIFY(fragment.start >= end && fragment.text.size() <= 125);
                QVERIFY(!fragment.text.front().isLowSurrogate() && !fragment.text.back().isHighSurrogate());
                // What is left out between two fragments may be marks or spaces, but no letter or
                // digit. Whole code points are tested, as half of a pair wouldn't be recognised as
                // a letter.
                for (const uint left : text.sliced(end, fragment.start - end).toUcs4())
                    QVERIFY(!QChar::isLetterOrNumber(left));
                end = fragment.end;
            }
            // All but the final line break is covered, so the last fragment ends one unit before
            // the text does.
            QCOMPARE(end, text.size() - 1);
        }
    }
};

QTEST_GUILESS_MAIN(TextSplittingTest)
#include "text_splitting_test.moc"
