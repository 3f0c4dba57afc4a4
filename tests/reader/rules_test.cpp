// Rules that the user writes while reading: the advert goes and the headings are found, and the reader stays at its words.
#include "books/book_on_read.h"
#include "books/simple_open_cc.h"
#include "model/book_names.h"
#include "screens/book/book_info_logic.h"
#include "screens/change/change_source_logic.h"
#include "screens/rules/rule_edit_logic.h"
#include "screens/rules/toc_rule_logic.h"
#include "small_pages.h"
#include "store/book_source_dbm.h"
#include "store/bookmark_dbm.h"
#include "store/replace_rule_dbm.h"
#include "store/speech_record_dbm.h"
#include "store/txt_toc_rule_dbm.h"
#include "support/actions.h"

using namespace reader;

namespace {

// Full of signs that mean something in a regular expression. Taken as one without escaping, it
// wouldn't match itself, because of the ^ in its middle.
const QString advert = u"请记住(PS:求收藏*^_^*)本站最新地址：example，天天更新！+1"_qs;

// Fifty lines that each say which they are.
QString linesOf(int part, const QString& between = {})
{
    QString text;
    for (int i = 0; i < 50; ++i)
        text += u"　　院子%1里有%2棵树，夜已经很深了，雨还没有停，街上一个人也没有。%3\n"_qs.arg(part).arg(i).arg(between);
    return text;
}

}

// The tests share one window and one store. Each opens a book of its own, and what it writes to
// the store stays there for the next one unless it removes it.
class RulesTest : public QObject, protected SmallPages {
    Q_OBJECT

private slots:
    void initTestCase() { begin(); }
    void cleanupTestCase() { end(); }
    // Runs after each test, a failed one too, so the next one doesn't start over an open book.
    void cleanup() { m_screen->leave(); }

    void purify()
    {
        open(u"广告"_qs, u"第1章 甲\n"_qs + linesOf(1, advert) + u"第2章 乙\n"_qs + linesOf(2, advert));
        // Far behind where it would be without the adverts.
        for (int i = 0; i < 5; ++i)
            turn();
        // Kept as words and not as a number: each advert that goes moves all that stands behind
        // it.
        const QString words = firstLine();
        // Both ends are offsets in the text of the whole chapter, where the first advert is found,
        // although the page shown is further on. The start lies one character inside the advert,
        // the end just behind its last one.
        m_reader->selection.begin(m_reader->curPage().chUrl, int(chapterText().indexOf(advert) + 1), {});
        m_reader->selection.extendTo(int(chapterText().indexOf(advert) + advert.size()));
        m_reader->selection.onMenuAction(u"read_menu_purify"_qs);
        auto* editor = Logic::find<RuleEditLogic>();
        QVERIFY(editor && editor->isFromSelection());
        editor->setPattern(true);
        // As a regular expression the suggested pattern has to match the selection in full, with
        // its signs escaped. The check for the star below makes sure that there was something to
        // escape.
        QVERIFY(Regex(editor->rule().pattern).matchesWhole(editor->selectedText()));
        QVERIFY(editor->selectedText().contains('*'));
        editor->setPattern(false);
        EditedRule rule = editor->rule();
        rule.pattern = advert;
        // Not a number, so the commit below must store nothing and leave the field as it was
        // typed.
        rule.timeout = "3s";
        editor->setRule(rule);
        editor->commit();
        // That nothing happens can't be polled for, so a fixed time has to pass before the count.
        QTest::qWait(50);
        QCOMPARE(await(Dbm::replaceRule().count()), 0);
        QCOMPARE(editor->rule().timeout, "3s");
        rule.timeout = "3000";
        editor->setRule(rule);
        // A second press while it is written.
        editor->commit();
        editor->commit();
        // A rule that was written closes its editor and leads back to the book. The route is
        // compared without its parameters. The count below shows that two presses made one rule.
        QTRY_COMPARE(Navigator::shared().current().section('?', 0, 0), "/read3rd");
        QCOMPARE(await(Dbm::replaceRule().count()), 1);
        QTRY_VERIFY(!m_reader->content.curChapter()->showContent().contains(advert));
        QTRY_VERIFY2(pageText().contains(words.left(10)), qPrintable(words + u" | "_qs + pageText()));

        m_reader->rules.setInSight(true);
        QTRY_COMPARE(m_reader->rules.rules().size(), 1);
        // Switching the rule off brings the adverts back and moves the text the other way, and the
        // same words must still be on the page.
        m_reader->rules.toggle(m_reader->rules.rules().first().id, false);
        // Only the beginning is looked for, since the whole advert may run on to the next page.
        QTRY_VERIFY(pageText().contains(advert.left(6)));
        // Checked once, without waiting: when the adverts are back, the place must be right as
        // well.
        QVERIFY2(pageText().contains(words.left(10)), qPrintable(words + u" | "_qs + pageText()));
        QTRY_VERIFY(!m_reader->rules.rules().first().isEnabled);

        // Those that work on the book come first. One that is switched off stays where it is until the list opens again.
        ReplaceRule other;
        // A rule for a book of another name. It is switched on but does nothing here, so the list
        // should put it behind the one that works.
        other.pattern = u"别处"_qs;
        other.scope = u"另一本书"_qs;
        other.sortOrder = 5;
        await(Dbm::replaceRule().add(other));
        const auto patterns = [this] {
            QStringList patterns;
            for (const ReplaceRule& rule : m_reader->rules.rules())
                patterns.append(rule.pattern.left(2));
            return patterns.join(' ');
        };
        m_reader->rules.toggle(m_reader->rules.rules().first().id, true);
        // The list is sorted when it comes into sight, so it has to be closed and opened before
        // the new order can be seen.
        m_reader->rules.setInSight(false);
        m_reader->rules.setInSight(true);
        QTRY_COMPARE(patterns(), u"请记 别处"_qs);
        m_reader->rules.toggle(m_reader->rules.rules().first().id, false);
        QTRY_VERIFY(!m_reader->rules.rules().first().isEnabled);
        // Gives a late sorting time to show itself before the order is found unchanged.
        QTest::qWait(100);
        QCOMPARE(patterns(), u"请记 别处"_qs);
        m_reader->rules.setInSight(false);
        m_reader->rules.setInSight(true);
        // After reopening, the rule that is switched off stands last, even behind one for another
        // book.
        QTRY_COMPARE(patterns(), u"别处 请记"_qs);
    }

    // The rules have changed since the book was left, or the script has.
    void whileTheBookIsClosed()
    {
        const BookPtr book = open(u"合上"_qs, u"第1章 甲\n"_qs + linesOf(1, advert) + u"第2章 乙\n"_qs + linesOf(2, advert));
        for (int i = 0; i < 7; ++i)
            turn();
        // Nine characters, as in 院子1里有12棵树, tell one line from all the others. They hold nothing
        // of the advert, so they can be found whether the rule works or not.
        const QString words = pageText().mid(pageText().indexOf(u"院子"_qs), 9);
        ReplaceRule rule;
        rule.pattern = advert;
        rule.isRegex = false;
        // Bound to the book by its name. The renaming below therefore also tests that the scope
        // goes along.
        rule.scope = u"合上"_qs;
        // Read from the store each time, so that the book is opened with the name it has there by
        // then.
        const auto ofBook = [&] { return await(Dbm::book().get(book->bookUrl)); };
        // A failed check in the loop returns at once, and the next test would otherwise be shown
        // the other script.
        const auto restore = qScopeGuard([] { PrefsReadControl::openCC.set(u"none"_qs); });
        // Each with whether the adverts are there then: in the other script the rule doesn't know them.
        const QList<std::pair<std::function<void()>, bool>> changes {
            {[&] { rule.id = await(Dbm::replaceRule().add(rule)); }, false},
            // It follows the book.
            {[&] { await(Dbm::book().rename(ofBook(), u"打开"_qs)); }, false},
            {[] { PrefsReadControl::openCC.set(u"s2t"_qs); }, true},
            {[&] { await(Dbm::replaceRule().toggle(rule.id, false)); }, true},
            {[] { PrefsReadControl::openCC.set(u"none"_qs); }, true},
            {[&] { await(Dbm::replaceRule().toggle(rule.id, true)); }, false},
        };
        // The order counts: the first change gives the rule its id, which the later ones use, and
        // each builds on those before. In the fifth the script is the old one again, but the rule
        // is still off, so the adverts stay until the sixth.
        for (const auto& [change, hasAdverts] : changes) {
            // The book is left first, so that the change finds no reader open that could follow it
            // at once.
            m_screen->leave();
            change();
            openBook(ofBook());
            // Brings both scripts to one form. Without it the words couldn't be found while the
            // page shows the converted text.
            const QString text = SimpleOpenCC::comparable(pageText());
            QVERIFY2(text.contains(words), qPrintable(words + u" | "_qs + text));
            QCOMPARE(SimpleOpenCC::comparable(chapterText()).contains(advert.left(3)), hasAdverts);
        }
        await(Dbm::replaceRule().remove(rule.id));
    }

    void headings()
    {
        // The book's name, then six parts under headings such as ～～春～～. The check below makes sure
        // that they aren't found as chapters without a rule.
        QString text = u"院子\n"_qs;
        for (int part = 1; part <= 6; ++part)
            text += u"～～"_qs + u"春夏秋冬晨昏"[part - 1] + u"～～\n"_qs + linesOf(part);
        const BookPtr book = open(u"院子"_qs, text);
        QVERIFY(m_reader->book()->chapters.size() < 6);
        while (!firstLine().contains(u"院子4里有2"_qs))
            turn();
        const QString words = firstLine();
        m_reader->action.toggleBookmark();
        QTRY_COMPARE(await(Dbm::bookmark().gets(book->bookUrl)).size(), 1);
        // The listener is elsewhere, in the middle of the last part.
        const QList<ChapterPtr> before = m_reader->book()->chapters;
        const ChapterPtr heard = await(BookOnRead::api_getChapterContent(m_reader->book(), before.last()));
        const double progress = double(heard->showContent().indexOf(u"院子6里有25"_qs)) / double(heard->showContent().size());
        await(Dbm::speechRecord().record(book->bookUrl, book->name, before.size() - 1, 0, progress));
        TxtTocRule rule;
        rule.name = u"院子"_qs;
        rule.rule = u"^～～.～～$"_qs;
        rule.id = await(Dbm::txtTocRule().add(rule));

        // Only looked at.
        m_reader->action.changeSource();
        QTRY_VERIFY(Logic::find<TocRuleLogic>());
        Navigator::shared().back();
        // Time for an unwanted change to arrive. The visit below differs from this one only in
        // choose().
        QTest::qWait(200);
        QVERIFY(m_reader->book()->chapters.size() < 6);
        QCOMPARE(m_reader->book()->tocUrl, QString());

        m_reader->action.changeSource();
        QTRY_VERIFY(Logic::find<TocRuleLogic>());
        Logic::find<TocRuleLogic>()->choose(rule.id);
        Navigator::shared().back();
        QTRY_COMPARE(m_reader->book()->chapters.size(), 6);
        // Index 3 is the fourth part, 冬, where the reader and the bookmark were. Both have to get
        // this number.
        QCOMPARE(m_reader->book()->chapters[3]->title, u"～～冬～～"_qs);
        QTRY_COMPARE(m_reader->curPage().chIdx, 3);
        QTRY_VERIFY2(pageText().contains(words.left(12)), qPrintable(words + u" | "_qs + pageText()));
        QCOMPARE(await(Dbm::bookmark().gets(book->bookUrl)).first().chapterIndex, 3);
        const auto record = await(Dbm::speechRecord().get(book->bookUrl));
        QCOMPARE(record->chapterIdx, 5);
        QVERIFY2(std::abs(record->progress - 0.5) < 0.05, qPrintable(QString::number(record->progress)));
    }

    // The reader and the listener stay in their chapters, which have other numbers there. The details below the reader stay
    // those of the book that is read.
    void anotherSource()
    {
        // The prologue puts each chapter of the second site one number higher: the reader goes
        // from 7 to 8, the listener from 1 to 2, and the contents have 121 entries.
        BookSite left(u"甲"_qs), chosen(u"乙"_qs);
        addPrologue(chosen);
        await(Dbm::bookSource().upsertAll({left.source(), chosen.source()}));
        const BookPtr book = bookAt(left);
        // The details are opened first and lie below the reader, so `info` can be asked again
        // after the change.
        Navigator::shared().open(u"/book"_qs, QVariant::fromValue(book), {{"hasExtra", "true"}});
        auto* info = Logic::find<BookInfoLogic>();
        QVERIFY(info);
        m_reader = m_screen->open(book, {{u"index"_qs, u"7"_qs}});
        QTRY_VERIFY(m_reader->curPage().columns);
        // The title is what both sites share, so it shows that the chapter is the same although
        // its number isn't.
        const QString title = m_reader->curPage().chTitle;
        await(Dbm::speechRecord().record(book->bookUrl, book->name, 1, 1000, 0.5));
        m_reader->action.changeSource();
        QTRY_VERIFY(Logic::find<ChangeSourceLogic>());
        auto& change = *Logic::find<ChangeSourceLogic>();
        QTRY_COMPARE(change.run()->hits()->count(), 2);
        // Either site may come first among the hits. If the first is the one in use, the second is
        // pressed.
        change.press(change.isUsed(QVariant::fromValue(change.run()->hits()->books()[0])) ? 1 : 0);
        // The change brings a new logic. The old pointer only serves for comparison here and is
        // replaced before it is used again.
        QTRY_VERIFY(Logic::find<Reader3rdLogic>() != m_reader);
        m_reader = Logic::find<Reader3rdLogic>();
        QTRY_VERIFY(m_reader->book()->bookUrl.startsWith(chosen.site().url()));
        QCOMPARE(info->tag(), m_reader->book()->bookUrl);
        QTRY_COMPARE(info->chapterCount(), 121);
        // Waits until there is a record, which the next line reads without a check.
        QTRY_VERIFY(await(Dbm::speechRecord().get(m_reader->bookUrl())));
        QCOMPARE(await(Dbm::speechRecord().get(m_reader->bookUrl()))->chapterIdx, 2);
        QTRY_VERIFY(m_reader->curPage().columns);
        QCOMPARE(m_reader->curPage().chTitle, title);
        QTRY_COMPARE(await(Dbm::book().get(m_reader->bookUrl()))->durChapterIndex, 8);
    }

    // Renamed before the site's name was kept: the next update brings it, and other sites have the book under that.
    void anotherSourceOfARenamedBook()
    {
        BookSite left(u"甲"_qs), other(u"乙"_qs);
        await(Dbm::bookSource().upsertAll({left.source(), other.source()}));
        // The site knows the book as Dune, while the store has it under the user's name and marked
        // as renamed.
        const QString url = left.site().url() + "/book?n=Dune";
        await(Dbm::book().add(std::make_shared<Book>(BookFields {
            .bookUrl = url, .origin = left.site().url(), .name = u"沙丘"_qs, .author = u"刘慈欣"_qs, .renamed = true})));
        // Fetching the contents is the update that brings the site's name. It goes to the store,
        // so the book is read again below.
        await(BookOnRead::api_getChapters(await(Dbm::book().get(url))));
        const BookPtr book = await(Dbm::book().get(url));
        // The user's name comes first, then the site's.
        QCOMPARE(BookNames::all(*book).join(' '), u"沙丘 Dune"_qs);
        Navigator::shared().open(u"/change"_qs, QVariant::fromValue(book));
        auto* change = Logic::find<ChangeSourceLogic>();
        QVERIFY(change);
        QTRY_COMPARE(change->run()->hits()->count(), 2);
        QCOMPARE(change->run()->hits()->books().first()->name, "Dune");
    }

private:
    // The file is called after `name`, and the book gets its name from there. The scopes of the
    // rules depend on that.
    BookPtr open(const QString& name, const QString& text)
    {
        const BookPtr book = ReadingScreen::importText(name, text);
        openBook(book);
        return book;
    }
    void openBook(const BookPtr& book)
    {
        m_screen->open(book);
        waitForPage();
    }
    QString chapterText() const
    {
        // Joined from the lines as they are laid out, since the selection counts its offsets in
        // this text and not in the raw chapter.
        return ReaderUtils::textOfLines(m_reader->content.splitChapter(*m_reader->content.curChapter()));
    }
};

int main(int argc, char** argv)
{
    // Has to be set before Qt Quick starts, which is why there is a main() of its own. The
    // software backend draws without a graphics card.
    qputenv("QT_QUICK_BACKEND", "software");
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    RulesTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "rules_test.moc"
