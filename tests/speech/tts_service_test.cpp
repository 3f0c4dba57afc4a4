/*
 * Plays stored books through TtsService from end to end: a TestSite answers the requests for
 * speech and sound, and a FakeScreen collects toasts and answers questions. A test puts a book
 * straight into the database, awaits readBook(), and then lets the event loop turn in QTRY macros
 * until the service shows the expected state, chapter or sentence. The speech handler set up in
 * init() notes what it was asked to say, and the members it reads let a test make the voice slow,
 * broken or unreachable. The length of the tone is what gives a test time to act, so a shorter one
 * can let the voice run past the point that is to be checked.
 */
#include "speech/tts_service.h"

#include "books/book_on_read.h"
#include "books/file_chapters.h"
#include "books/reader_line.h"
#include "model/book_props.h"
#include "script/js_engine.h"
#include "settings/folder.h"
#include "settings/prefs_read_control.h"
#include "speech/background_music.h"
#include "speech/busy_services.h"
#include "speech/http_engine.h"
#include "speech/speech_voices.h"
#include "speech/tts_provider_ext.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/library.h"
#include "store/read_record_dbm.h"
#include "store/replace_rule_dbm.h"
#include "store/role_rule_dbm.h"
#include "store/speech_record_dbm.h"
#include "support/changing_lists.h"
#include "support/fake_screen.h"
#include "support/fake_voice.h"
#include "support/sound.h"
#include "support/test_site.h"

#include <QTest>
#include <QUrlQuery>

using namespace reader;
using Answer = TestSite::Answer;

class TtsServiceTest : public QObject {
    Q_OBJECT

    TestSite m_site;
    // Null until init() has run, which sets it before each test function and each data row.
    FakeScreen* m_screen = nullptr;
    // Held around m_said by the handler that appends to it and by said() that copies it.
    QMutex m_mutex;
    QStringList m_said;
    // Seconds that one spoken piece lasts. Tests that must catch a certain sentence raise it
    // before they start the service.
    double m_length = 0.05;
    // While set, the handler of /say drops the connection without an answer. Atomic, as a test
    // switches it while requests are under way.
    std::atomic<bool> m_isCut = false;
    // Body and status to answer with in place of a tone. With status 200 the body is sent as if it
    // were the sound; another status makes it an error and the body is not used.
    std::optional<std::pair<QByteArray, int>> m_broken;

    // Hands out a copy made under the lock, so the caller can go through it while more requests
    // come in.
    QStringList said()
    {
        const QMutexLocker locker(&m_mutex);
        return m_said;
    }

    // A book whose chapters hold these texts.
    static BookPtr store(BookFields fields, const QStringList& contents)
    {
        // Books stored without an address share this one. A second call without an address
        // therefore changes the same book, which goesOnFromTheEnd() uses to give it one more
        // chapter.
        if (fields.bookUrl.isEmpty())
            fields.bookUrl = "http://a.b/book";
        const auto book = std::make_shared<Book>(fields);
        QList<ChapterPtr> chapters;
        for (const QString& content : contents) {
            ChapterFields chapter;
            chapter.bookUrl = fields.bookUrl;
            // The size before the chapter is appended, so indexes begin at 0 while titles begin at
            // 1: index 2 has an address ending in /2 and the title 第3章 标题3.
            chapter.index = chapters.size();
            chapter.url = u"%1/%2"_qs.arg(fields.bookUrl).arg(chapter.index);
            chapter.title = u"第%1章 标题%1"_qs.arg(chapter.index + 1);
            chapters += std::make_shared<Chapter>(chapter);
            chapters.last()->content = content;
            // The text goes into a table of its own, so it must be set on the chapter before the
            // record is made from it.
            await(Dbm::content().upsert(ChapterContent::of(*chapters.last())));
        }
        await(Dbm::book().add(book));
        await(Dbm::chapter().upsertAll(chapters));
        return book;
    }
    // Four chapters: indexes 0, 2 and 3 hold the texts numbered 1, 2 and 3, and index 1 has
    // nothing that can be spoken. The quotes, &, =, #, +, braces and the emoji have a meaning in
    // addresses or need encoding, so a character lost on the way to the voice shows up in said().
    static BookPtr novel()
    {
        QStringList contents;
        for (int i = 1; i <= 3; ++i)
            contents
                += u"正文%1开始。他第%1次说：\"好\"，it's a & b = c # d + e ,{ 😀！\n……\n他第%1次走到门口，回头看了看。"_qs.arg(
                    i);
        // Moves the later texts up by one: 正文2 is at index 2 and 正文3 at index 3.
        contents.insert(1, "……");
        return store({}, contents);
    }

    // The content of a chapter of such a book is the address of its sound, so each entry of sounds
    // becomes one chapter.
    static BookPtr audioBook(const QString& bookUrl, const QStringList& sounds)
    {
        BookFields fields;
        fields.bookUrl = bookUrl;
        fields.type = BookType::audio;
        return store(fields, sounds);
    }

private slots:
    void initTestCase()
    {
        // Set before a test creates a service. The tests wait for real playing time but need
        // nothing to be audible.
        AudioPlayer::output = "null";
        openLibrary();
        JsEngine::loadPresetJs();
    }
    void init()
    {
        emptyLibrary();
        m_screen = &FakeScreen::install();
        // Sound files left by an earlier test go, so that a sentence has to be requested again and
        // appears in m_said.
        QDir(Folder::voice().directory()).removeRecursively();
        m_said.clear();
        m_length = 0.05;
        m_broken.reset();
        m_isCut = false;
        // The order matters: a dropped or broken answer returns before the text is noted, so
        // m_said holds just the pieces that got a tone.
        m_site.on("/say", [this](const TestSite::Request& request) {
            const QMutexLocker locker(&m_mutex);
            if (m_isCut)
                return Answer("").with(TestSite::Ending::drop);
            if (m_broken)
                return m_broken->second == 200 ? Answer(m_broken->first) : Answer::error(m_broken->second, "No");
            // QUrlQuery leaves a plus sign as it is, though it can stand for a space in a query. A
            // real plus arrives as %2B, which the replacement doesn't touch and FullyDecoded turns
            // back.
            m_said += QUrlQuery(QString::fromUtf8(request.query).replace('+', "%20")).queryItemValue("text", QUrl::FullyDecoded);
            return Answer(toneOf(m_length), "audio/wav");
        });
        TtsVoice voice = TtsVoice::ofApi(TtsApi::http);
        voice.name = "test";
        voice.url = m_site.url("/say?text={{speakText}}");
        // save() has to come first, as choose() takes the voice that it returns. This is the
        // narrator of each test that doesn't choose another.
        await(SpeechVoices::choose(await(SpeechVoices::save(voice, true))));
    }

    // Compares what the voice was asked to say with the text that the reader builds from the same
    // chapters, so both a missing and a repeated sentence fail.
    void saysEveryWordOnce()
    {
        const BookPtr book = novel();
        TtsService service;
        await(service.readBook(book, 0));
        QVERIFY(service.isPlaying());
        // At the end of a book the service is paused, not stopped. Many tests here take this state
        // as the sign that everything was heard.
        QTRY_COMPARE(service.state(), TtsService::State::paused);
        QCOMPARE(m_screen->toasts, QStringList());
        QString wanted;
        for (const ChapterPtr& chapter : await(BookOnRead::api_getChapters(book))) {
            // This chapter is just an ellipsis. Leaving it out of the wanted text demands that its
            // title isn't spoken either.
            if (chapter->index == 1)
                continue;
            await(BookOnRead::api_getChapterContent(book, chapter));
            wanted += ReaderUtils::textOfLines(ReaderUtils::generateLines(chapter->showTitle(), chapter->showContent(), false));
        }
        // Spaces and ellipses are dropped on both sides, because the text is cut into pieces that
        // are joined here without what stood between them. The argument is taken by value since
        // removeIf() changes it.
        const auto plain = [](QString text) { return text.removeIf([](QChar c) { return c.isSpace() || c == u'…'; }); };
        QCOMPARE(plain(said().join("")), plain(wanted));
    }

    // From the very place that the reader shows, though its share of the text falls just before it; later from where the
    // voice was.
    void goesOnWhereItWas()
    {
        // With a second for each piece there is time to end the service in the middle of the
        // chapter.
        m_length = 1;
        const BookPtr book = novel();
        book->durChapterIndex = 2;
        const ChapterPtr chapter = await(BookOnRead::api_getChapters(book))[2];
        await(BookOnRead::api_getChapterContent(book, chapter));
        const QString text
            = ReaderUtils::textOfLines(ReaderUtils::generateLines(chapter->showTitle(), chapter->showContent(), false));
        // The place of the colon behind 次说, inside a sentence. The voice has to begin there and
        // not at the start of the sentence.
        const qsizetype start = text.indexOf("次说") + 2;
        {
            TtsService service;
            // If the share times the length were cut down to a whole number, the tiny amount taken
            // off would give start - 1, which is 说 and not the colon.
            await(service.readBook(book, double(start) / text.size() - 1e-12));
            QTRY_COMPARE(said().value(0).left(2), "：\"");
            QTRY_VERIFY(service.spokenText().contains("走到门口"));
            // Awaiting finish() makes sure that the place and the time heard are stored before the
            // service goes and the database is asked for them.
            await(service.finish());
            QCOMPARE(service.state(), TtsService::State::paused);
        }
        QCOMPARE(await(Dbm::speechRecord().get(book->bookUrl))->chapterIdx, 2);
        QVERIFY(await(Dbm::readRecord().getAll()).first().duration > 0);
        TtsService service;
        // Without a place given, the stored one counts, so the voice begins at the sentence that
        // the first service had reached.
        await(service.readBook(book));
        QTRY_VERIFY(!service.spokenText().isEmpty());
        QVERIFY(service.spokenText().contains("走到门口"));
        QCOMPARE(service.chapterIndex(), 2);
        // spokenStart() counts characters within the current paragraph, not within the chapter.
        QCOMPARE(service.spokenStart(), service.paragraphs()[service.paragraph()].indexOf(service.spokenText()));
    }

    // Rules make another text of the chapter, while it is heard and while nobody listens: the voice goes on at its words.
    void staysAtItsWords()
    {
        // A long tone, so that the voice moves on little while the text is being replaced.
        m_length = 2;
        QString text;
        for (int i = 0; i < 40; ++i)
            text += u"他第%1次走到门口，回头看了看。%2\n"_qs.arg(i).arg(
                i < 20 ? u"请记住本站的最新地址，天天更新。"_qs : QString());
        const BookPtr book = store({}, {text});
        // Waits for a sentence with the words 走到门口, since the advertisement has no number, and
        // takes what stands between 第 and 次: 他第15次走到门口 gives 15. After 30 seconds without one it
        // gives -1.
        const auto heard = [](const TtsService& service) {
            const bool isThere = QTest::qWaitFor([&] { return service.spokenText().contains("走到门口"); }, 30'000);
            return isThere ? service.spokenText().section(u'第', 1).section(u'次', 0, 0).toInt() : -1;
        };
        int last = 0;
        // By its share of the text it would be five lines off.
        const auto goesOn = [&](const TtsService& service) {
            // The new line must be read before last is replaced. Up to three lines further are
            // allowed because the voice speaks on meanwhile; going back even one line fails.
            const int now = heard(service), before = std::exchange(last, now);
            return now >= before && now <= before + 3;
        };
        ReplaceRule rule;
        rule.pattern = "请记住本站的最新地址，天天更新。";
        rule.isRegex = false;
        {
            TtsService service;
            await(service.readBook(book, 0.5));
            last = heard(service);
            // Added while the service speaks. The id is kept so that the same rule can be removed
            // later.
            rule.id = await(Dbm::replaceRule().add(rule));
            // value() gives an empty string while the list is too short, and that wouldn't contain
            // the word either. The check of the length makes sure that a real line is there.
            QTRY_VERIFY(service.paragraphs().value(5).size() > 5 && !service.paragraphs().value(5).contains("最新"));
            QVERIFY2(goesOn(service), qPrintable(service.spokenText()));
            await(service.finish());
        }
        // No service exists now, so the text grows back to its longer form unnoticed, and the next
        // service has to find the words from the stored place.
        await(Dbm::replaceRule().remove(rule.id));
        TtsService service;
        await(service.readBook(book->copyWith()));
        QVERIFY2(goesOn(service), qPrintable(service.spokenText()));
    }

    // The voice goes on there, at its words, or waits there.
    void anotherSource()
    {
        // The voice must stay on one sentence long enough to compare it before and after the
        // change of source.
        m_length = 2;
        QByteArray text, advertisements;
        // The other site puts 40 lines of advertisement before the same text. Equal words
        // therefore stand at another share of its chapter.
        for (int i = 0; i < 40; ++i) {
            text += u"<p>他第%1次走到门口，回头看了看。</p>"_qs.arg(i).toUtf8();
            advertisements += u"<p>请记住本站的第%1个地址，天天更新。</p>"_qs.arg(i).toUtf8();
        }
        ChangingSite left, other;
        left.show("1-5");
        left.site().on("/c/3.html", Answer(text));
        // The announcement in front moves each numbered chapter by one: the third is at index 2 on
        // the left site and at index 3 here.
        other.show("公告 1-5");
        other.site().on("/c/3.html", Answer(advertisements + text));
        // Plays the user's part: the result of the screen is the book that changeSource() takes as
        // chosen. It returns the book as it is after the change, which the next change has to
        // start from.
        const auto goOnWith = [this](const ChangingSite& site, const BookPtr& book) {
            m_screen->result
                = QVariant::fromValue(std::make_shared<Book>(BookFields {.bookUrl = site.bookUrl(), .origin = site.sourceUrl()}));
            return await(BookOnRead::changeSource(book));
        };
        const BookPtr book = left.newBook();
        book->durChapterIndex = 2;
        TtsService service;
        await(service.readBook(book, 0.5));
        QTRY_VERIFY(!service.spokenText().isEmpty());
        const QString words = service.spokenText();
        const BookPtr next = goOnWith(other, book);
        QTRY_COMPARE(service.bookUrl(), other.bookUrl());
        QTRY_COMPARE(service.spokenText(), words);
        QCOMPARE(service.chapterIndex(), 3);

        // From here on the change must keep the pause: the text is loaded, but nothing is spoken
        // until play().
        service.pause();
        // The next one's text is still to come when yet another is chosen.
        ChangingSite slow;
        slow.show("1-5");
        slow.site().on("/c/3.html", Answer(text).after(std::chrono::seconds(30)));
        // The inner call runs first, so the slow site is chosen and then left again for the first
        // one before its text can arrive.
        goOnWith(left, goOnWith(slow, next));
        QTRY_COMPARE(service.bookUrl(), left.bookUrl());
        QTRY_VERIFY(!service.paragraphs().isEmpty());
        QCOMPARE(service.state(), TtsService::State::paused);
        service.play();
        // The words survived two changes while paused, and the index is 2 again as this site has
        // no announcement.
        QTRY_COMPARE(service.spokenText(), words);
        QCOMPARE(service.chapterIndex(), 2);
        service.stop();

        // Another source is chosen because the text doesn't come: the library has an older place.
        left.site().delay = std::chrono::seconds(30);
        const BookPtr again = await(Dbm::book().get(left.bookUrl()));
        // Set on this object alone and not stored, so the place in the library is older than the
        // one the service is given.
        again->durChapterIndex = 4;
        // Not awaited, because the text is 30 seconds away. The service must know its chapter
        // before that.
        start(service.readBook(again, 0), "waiting for a text");
        QTRY_COMPARE(service.chapterIndex(), 4);
        const BookPtr last = goOnWith(other, again);
        QTRY_COMPARE(service.bookUrl(), other.bookUrl());
        // Index 4 here is index 5 there, because of the announcement. Had the stored place been
        // used, the voice would be in an earlier chapter.
        QTRY_COMPARE(service.chapterIndex(), 5);
        QTRY_VERIFY(!service.spokenText().isEmpty());

        // A site without the chapter has been heard to its end.
        ChangingSite shorter;
        shorter.show("1-4");
        const BookPtr ended = goOnWith(shorter, last);
        // The fifth chapter was playing and this site ends with the fourth, so the service rests
        // at its last index, 3, and doesn't play.
        QTRY_VERIFY(service.bookUrl() == shorter.bookUrl() && !service.isPlaying());
        QCOMPARE(service.chapterIndex(), 3);
        goOnWith(other, ended);
        QTRY_COMPARE(service.bookUrl(), other.bookUrl());
        // Back on a site with the fifth chapter, the voice goes on with that one and doesn't
        // repeat the fourth.
        service.play();
        QTRY_COMPARE(service.chapterIndex(), 5);
        service.stop();

        // Nothing has come of the first one yet, not even its chapters.
        ChangingSite silent;
        silent.site().delay = std::chrono::seconds(30);
        const BookPtr wanted = silent.newBook();
        // Shared so that the test can go on while the book is being opened and still ask at the
        // end whether that is done.
        const auto opening = share(service.readBook(wanted));
        goOnWith(shorter, wanted);
        QTRY_COMPARE(service.bookUrl(), shorter.bookUrl());
        QTRY_VERIFY(!service.spokenText().isEmpty());
        // Else it would go on when the service is gone.
        BookOnRead::endLoads({wanted->bookUrl});
        QTRY_VERIFY(opening.isDone());
    }

    // A site has put a prologue before them since the voice began, and numbers its addresses: the voice goes on with the chapters
    // that it has, and the library keeps the place in its own.
    void newChaptersMeanwhile()
    {
        // Stores the list as the site would now give it: a prologue at /0 and the former chapters
        // moved up by one address, so that /2 becomes /3.
        const auto addPrologue = [](const BookPtr& book) {
            QList<ChapterPtr> chapters = await(Dbm::chapter().gets(book->bookUrl));
            // All texts are read before the loop writes. The new address of one chapter is the
            // former address of the next, so reading them one by one would find texts already
            // replaced.
            const auto texts = await(Dbm::content().gets(book->bookUrl));
            QHash<QString, QString> formerUrls;
            for (const ChapterPtr& chapter : chapters) {
                ChapterContent text = texts[chapter->url];
                text.url = u"%1/%2"_qs.arg(book->bookUrl).arg(chapter->index + 1);
                // Maps the new address to the former one; exchange() sets the one and returns the
                // other in a single step. Through this map a place kept under the old address can
                // be found again.
                formerUrls[text.url] = std::exchange(chapter->url, text.url);
                await(Dbm::content().upsert(text));
                // With a gap, as lists have them where an address came twice.
                chapter->index += 4;
            }
            chapters.prepend(std::make_shared<Chapter>(
                ChapterFields {.url = book->bookUrl + "/0", .title = "序章", .bookUrl = book->bookUrl}));
            await(Dbm::chapter().replaceAll(book->bookUrl, chapters, formerUrls));
        };
        m_length = 2;
        const BookPtr book = novel();
        book->durChapterIndex = 2;
        {
            TtsService service;
            await(service.readBook(book, 0));
            QTRY_VERIFY(!service.spokenText().isEmpty());
            addPrologue(book);
            // Before it has the new addresses it would keep its place under the former one.
            QTRY_COMPARE(service.chapter()->url, book->bookUrl + "/3");
            // Words noted after the new addresses have arrived. That they change shows that the
            // voice still moves on, not just that it survived the update.
            const QString words = service.spokenText();
            QTRY_VERIFY(service.spokenText() != words);
            await(service.finish());
            // The service counts in the list it began with, which has no prologue.
            QCOMPARE(service.chapterIndex(), 2);
        }
        // The library counts the prologue: the same chapter is the fourth in its list. It is the
        // place in the list that is kept, not the index field, which is 2 + 4 = 6 by now.
        QCOMPARE(await(Dbm::speechRecord().get(book->bookUrl))->chapterIdx, 3);
        {
            TtsService service;
            await(service.readBook(book->copyWith()));
            // The stored place leads to the same chapter, which the title proves as it didn't
            // change with the address.
            QCOMPARE(service.chapter()->title, "第3章 标题3");
        }

        m_site.on("/tone", Answer(toneOf(60), "audio/wav"));
        const BookPtr heard = audioBook("http://a.b/audio", {m_site.url("/tone"), m_site.url("/tone")});
        TtsService service;
        await(service.readBook(heard, 0));
        QTRY_VERIFY(service.position() > 0);
        addPrologue(heard);
        QTRY_COMPARE(service.chapter()->url, "http://a.b/audio/1");
        service.nextChapter();
        // The chapter with index 1 for the service stands at place 2 of the library's list, behind
        // the prologue. Title and index must belong together there.
        QTRY_COMPARE(await(Dbm::book().get(heard->bookUrl))->durChapterTitle, "第2章 标题2");
        QCOMPARE(await(Dbm::book().get(heard->bookUrl))->durChapterIndex, 2);
    }

    // A newer file has joined them: the voice has a place in these chapters from the first moment on.
    void fewerChapters()
    {
        m_length = 0.4;
        const BookPtr book = novel();
        TtsService service;
        book->durChapterIndex = 3;
        await(service.readBook(book, 0));
        QTRY_VERIFY(service.spokenText().contains("正文3"));
        // The list shrinks from four chapters to its last one, so the former index 3 lies outside
        // the new list.
        const QList<ChapterPtr> before = service.book()->chapters, now = before.last(1);
        ChapterPtr heard;
        // Asks for the chapter while the event is being delivered, which is when an index from the
        // old list would do harm. The subscription must live until the event has come.
        const Subscription edition = Event::bus().on<EditionEvent>([&](const EditionEvent&) { heard = service.chapter(); });
        Event::bus().fire(EditionEvent {book->bookUrl, fieldsOf(now), std::make_shared<const RecutPlaces>(before, now)});
        QTRY_VERIFY(heard);
        QCOMPARE(heard->title, before.last()->title);
    }

    // The page that was read last, when the book was never heard.
    void beginsWithThePageReadLast()
    {
        const BookPtr book = novel();
        const ChapterPtr chapter = await(BookOnRead::api_getChapters(book))[2];
        await(BookOnRead::api_getChapterContent(book, chapter));
        const QString text
            = ReaderUtils::textOfLines(ReaderUtils::generateLines(chapter->showTitle(), chapter->showContent(), false));
        // Stores where the reader is: the address of the chapter and the number of characters
        // before the page.
        await(Dbm::book().read(book, 2, 1, BookProps::Place {chapter->url, text.indexOf("走到门口")}));
        TtsService service;
        // As a list shows it that was loaded before.
        await(service.readBook(book->copyWith()));
        QTRY_COMPARE(said().value(0).left(4), "走到门口");
        // The reader stays there, and knows what was heard.
        QTRY_COMPARE(service.state(), TtsService::State::paused);
        // The voice went on to the end of index 3, but the place of the reader is still the
        // chapter where it was.
        QCOMPARE(await(Dbm::book().get(book->bookUrl))->durChapterIndex, 2);
        QTRY_COMPARE(await(Dbm::chapter().get(book->bookUrl, chapter->url))->isRead, 1);
    }

    // And leaves it alone meanwhile, also when the user begins anew.
    void waitsForABusyVoice()
    {
        // Refuses four requests, each with the demand to wait for one second, and counts those
        // that come too early.
        const BookPtr book = novel();
        std::atomic<int> refusals = 0, intrusions = 0;
        QElapsedTimer peace;
        m_site.on("/busy", [&](const TestSite::Request&) {
            // Less than 900 ms after a refusal counts as too early; this leaves a tenth of the
            // demanded second for inexact timers.
            intrusions += peace.isValid() && peace.elapsed() < 900;
            // Cleared so that a refusal is compared with the next request alone, and a later one
            // isn't measured against it again.
            peace.invalidate();
            if (refusals < 4) {
                peace.start();
                // The count goes up before it is tested, so the answers are 503, 429, 503, 429:
                // both statuses must lead to waiting.
                return Answer::error(++refusals % 2 == 0 ? 429 : 503, "Busy").with("Retry-After", "1");
            }
            return Answer(toneOf(0.05), "audio/wav");
        });
        TtsVoice voice = TtsVoice::ofApi(TtsApi::http);
        voice.name = "busy";
        voice.url = m_site.url("/busy?text={{speakText}}");
        await(SpeechVoices::choose(await(SpeechVoices::save(voice, true))));
        TtsService service;
        await(service.readBook(book, 0));
        QTRY_VERIFY(BusyServices::timeLeft(HttpEngine(), voice).count() > 0);
        // Two jumps while the voice is known to be busy. Each begins anew, and neither may send a
        // request before the time is over.
        service.toChapterAt(1);
        service.toChapterAt(0);
        QTRY_VERIFY(!service.spokenText().isEmpty());
        QVERIFY(service.isPlaying());
        // Exactly four: the sentence was heard once the site gave in.
        QCOMPARE(refusals, 4);
        QCOMPARE(intrusions, 0);
        QTRY_COMPARE(service.state(), TtsService::State::paused);
        QCOMPARE(service.progress(), 1);
    }

    // Two ways to fail: an error status, and a success whose 3000 bytes are no sound, which shows
    // only when they are to be decoded.
    void narratorTakesOver_data()
    {
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<int>("status");
        QTest::newRow("refused") << QByteArray("no") << 403;
        QTest::newRow("damaged") << QByteArray(3000, '\1') << 200;
    }
    void narratorTakesOver()
    {
        QFETCH(QByteArray, body);
        QFETCH(int, status);
        m_site.on("/role", status == 200 ? Answer(body) : Answer::error(status, "No"));
        TtsVoice voice = TtsVoice::ofApi(TtsApi::http);
        voice.name = "晓晓";
        voice.url = m_site.url("/role?text={{speakText}}");
        // The saved voice is needed, not the one built here, because the rule points to it by id.
        voice = await(SpeechVoices::save(voice, true));
        RoleRule rule;
        rule.id = "bao";
        rule.regex = "宝玉";
        rule.customSpeakerId = voice.id;
        await(Dbm::roleRule().add(rule));
        // Two quotations by the same speaker, with narration between and behind them. The narrator
        // has to put in both at their places after the role's voice has failed.
        const BookPtr book = store({}, {"宝玉道：“走罢。”众人听了。宝玉又道：“再会。”众人都笑了。"});
        TtsService service;
        await(service.readBook(book, 0));
        QTRY_COMPARE(service.state(), TtsService::State::paused);
        QCOMPARE(service.progress(), 1);
        // Fetched later than what stands behind them.
        QVERIFY2(said().contains("“走罢。”") && said().contains("“再会。”"), qPrintable(said().join(" ")));
        // Both quotations failed, but the user is told once.
        QCOMPARE(m_screen->toasts.size(), 1);
        // Without this the test would also pass if the rule had never led to the role's voice.
        QVERIFY(m_site.count("/role") > 0);
    }

    // Once said, and no sentence further.
    void stopsWhenTheVoiceFails_data()
    {
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<int>("status");
        QTest::newRow("refused") << QByteArray("no") << 403;
        QTest::newRow("a page") << QByteArray("<html>Pay!</html>") << 200;
        QTest::newRow("damaged") << QByteArray(3000, '\1') << 200;
    }
    // Here the narrator itself fails, so there is no voice to take over: the service pauses at the
    // first sentence.
    void stopsWhenTheVoiceFails()
    {
        QFETCH(QByteArray, body);
        QFETCH(int, status);
        const BookPtr book = novel();
        TtsService service;
        m_broken = {body, status};
        await(service.readBook(book, 0));
        QTRY_COMPARE(service.state(), TtsService::State::paused);
        // Time for a second message or another sentence to show up, if the service were still at
        // work.
        QTest::qWait(200);
        QCOMPARE(m_screen->toasts.size(), 1);
        QCOMPARE(service.progress(), 0);
        m_broken.reset();
        // Long enough to be noticed.
        m_length = 1;
        // After a failure play() tries the same place again, so the title of the first chapter is
        // heard.
        service.play();
        QTRY_VERIFY(service.spokenText().startsWith("第1章"));
    }

    void waitsForTheNetwork()
    {
        // Short pieces, so that those fetched already are soon used up once the network is gone.
        m_length = 0.2;
        const BookPtr book = novel();
        TtsService service;
        await(service.readBook(book, 0));
        QTRY_VERIFY(!service.spokenText().isEmpty());
        m_isCut = true;
        // Lets the voice use up what it has. Only then does it have to wait.
        QTest::qWait(800);
        QTRY_VERIFY(service.isWaiting());
        const QString last = service.spokenText();
        QTest::qWait(300);
        // Waiting for the network counts as playing: no pause and no step to another sentence.
        QVERIFY(service.isPlaying());
        QCOMPARE(service.spokenText(), last);
        m_isCut = false;
        QTRY_VERIFY(service.spokenText() != last);
        QTRY_COMPARE(service.state(), TtsService::State::paused);
        QStringList all = said();
        // A piece may be requested again after the network has come back, so repeated texts are
        // merged. The words occur once in three chapters, and 3 shows that none was skipped.
        all.removeDuplicates();
        QCOMPARE(all.join("").count("次走到"), 3);
    }

    void followsTheUser()
    {
        m_length = 0.5;
        const BookPtr book = novel();
        TtsService service;
        await(service.readBook(book, 0));
        QTRY_VERIFY(!service.spokenText().isEmpty());
        // Nothing of the chapter left is told afterwards.
        QCoreApplication::processEvents();
        QStringList told;
        // Keeps the address in each event, in order. The subscription lasts to the end of the test
        // and also sees the book being deleted.
        const auto events = Event::bus().on<TtsEvent>([&](const TtsEvent& event) { told += event.url; });
        const ChapterPtr next = service.book()->chapters[2];
        service.toChapter(next);
        QCOMPARE(service.chapterIndex(), 2);
        QTRY_VERIFY(told.size() > 3);
        // From the moment of the jump the events name the new chapter, with none left over from
        // the old one.
        QCOMPARE(told.first(4), QStringList(4, next->url));

        // The book that plays goes on; a paused one begins at the place given.
        await(service.readBook(book, 0));
        // The second readBook() asks for the beginning, yet the voice stays in its chapter because
        // it is playing. After pause() the same call does move it, to index 0 as the book says.
        QCOMPARE(service.chapterIndex(), 2);
        service.pause();
        await(service.readBook(book, 0));
        QCOMPARE(service.chapterIndex(), 0);

        service.sleepIn(1);
        // The timer ends in a pause, from which play() can go on below, and leaves no time on the
        // clock.
        QTRY_COMPARE(service.state(), TtsService::State::paused);
        QCOMPARE(service.sleepLeft(), 0);

        service.play();
        QTRY_VERIFY(!service.isWaiting());
        await(Dbm::book().deleteAll({book->bookUrl}));
        QTRY_COMPARE(service.state(), TtsService::State::stopped);
        // An empty address tells listeners that nothing is being read any more.
        QTRY_COMPARE(told.last(), "");
        // Gives a late write the chance to happen. The place and the time heard must stay deleted
        // with the book.
        QTest::qWait(200);
        QVERIFY(!await(Dbm::speechRecord().get(book->bookUrl)));
        QVERIFY(await(Dbm::readRecord().getAll()).isEmpty());
    }

    // As the reader does.
    void showsConvertedNames()
    {
        BookFields fields;
        fields.name = u"红楼梦"_qs;
        const BookPtr book = store(fields, {u"黛玉来了。"_qs});
        PrefsReadControl::openCC.set(u"s2t"_qs);
        // The test macros return from the function when they fail, so the setting is put back by a
        // guard and not by a last line.
        const auto reset = qScopeGuard([] { PrefsReadControl::openCC.set(u"none"_qs); });
        TtsService service;
        await(service.readBook(book, 0));
        QTRY_COMPARE(service.bookName(), u"紅樓夢"_qs);
        QTRY_COMPARE(service.chapterTitle(), u"第1章 標題1"_qs);
        service.pause();
        // A change of the setting must reach the names while the service is paused too.
        PrefsReadControl::openCC.set(u"none"_qs);
        QTRY_COMPARE(service.bookName(), u"红楼梦"_qs);
        QTRY_COMPARE(service.chapterTitle(), u"第1章 标题1"_qs);
    }

    // It was chosen on another desktop, whose backup came here.
    void readsWithAnotherVoiceWhenItsOwnIsGone()
    {
        FakeVoice::install();
        TtsProviderExt::setup();
        TtsVoice gone = TtsVoice::ofApi(TtsApi::system);
        gone.id = "gone";
        gone.name = "Gone";
        // Chosen without save(), so the id leads to no stored voice.
        await(SpeechVoices::choose(gone));
        TtsService service;
        await(service.readBook(novel(), 0));
        QTRY_VERIFY(!FakeVoice::said().isEmpty());
        QVERIFY(service.isPlaying());
        // The change of voice is announced once, and the book is read all the same.
        QCOMPARE(m_screen->toasts.size(), 1);
    }

    // Each press counts, also while the voice is on its way.
    void skipsAddUp()
    {
        m_length = 1;
        // One long chapter, so that several skips of 30 seconds stay within it and progress() can
        // be compared.
        const BookPtr book = store({}, {u"这一句话有十个字。"_qs.repeated(200)});
        TtsService service;
        await(service.readBook(book, 0));
        QTRY_VERIFY(!service.isWaiting());
        service.skip(30);
        QTRY_VERIFY(!service.isWaiting());
        // What a single skip is worth, as a share of the chapter. The three in a row are measured
        // against it.
        const double once = service.progress();
        QVERIFY(once > 0);
        service.seek(0);
        QTRY_VERIFY(!service.isWaiting());
        for (int i = 0; i < 3; ++i)
            service.skip(30);
        QTRY_VERIFY(!service.isWaiting());
        // Three presses should give about three times the way. If just the last one counted, the
        // ratio would be near 1; the limit of 2 leaves room for sentence borders.
        QVERIFY2(service.progress() > 2 * once, qPrintable(QString::number(service.progress() / once)));
    }

    void triesVoices()
    {
        TtsVoice voice = TtsVoice::ofApi(TtsApi::http);
        voice.id = "tried";
        voice.url = m_site.url("/say?text={{speakText}}");
        TtsService service;
        await(service.tryVoice(voice));
        // The text is not translated in this test, so its key is what the voice is asked to say.
        QCOMPARE(said(), QStringList("tts_trialText"));
        m_broken = {"no", 500};
        // Makes the address differ from that of the successful try, so that a sound from there
        // can't answer for this one.
        voice.url += "&a=1";
        QVERIFY(!failureOf(service.tryVoice(voice)).isEmpty());
        QCOMPARE(service.triedVoice(), "");
    }

    void playsAudioBooks()
    {
        m_site.on("/sound", soundOf(60));
        m_site.on("/short", Answer(toneOf(0.5), "audio/wav"));
        m_site.on("/moved", Answer::redirect("/short"));
        BookFields fields;
        fields.type = BookType::audio;
        fields.bookUrl = m_site.url("/book");
        // In seconds: of the 60 in the first chapter just the one from 1 to 2 is left. The second
        // chapter lasts half a second, less than what would be cut off, and is played whole.
        fields.readConfig = "{\"skipBeginning\":1,\"skipEnding\":58}";
        // As its page gives it, and with the site.
        const BookPtr book = store(
            fields, {QString("/sound") + ",{headers:{Referer:'http://a.b, c'}}", m_site.url("/moved"), "file:///etc/hostname"});
        TtsService service;
        QElapsedTimer time;
        time.start();
        await(service.readBook(book));
        QTRY_COMPARE(service.chapterIndex(), 1);
        // The first without its ends, the second whole, and no file.
        QVERIFY2(time.elapsed() > 800 && time.elapsed() < 50'000, QByteArray::number(time.elapsed()));
        // The value contains a comma and a colon, so the options behind the address must be read
        // as a whole and not split at the first comma.
        QCOMPARE(m_site.requests("/sound").first().headers.value("referer"), "http://a.b, c");
        QTRY_COMPARE(service.duration(), 0);
        QTRY_COMPARE(service.state(), TtsService::State::paused);
        // The service has moved to the third chapter, but its file address is refused with one
        // message and has no duration.
        QCOMPARE(service.chapterIndex(), 2);
        QCOMPARE(m_screen->toasts.size(), 1);
        // By this the program's own server knows players, wherever they were sent on from.
        QCOMPARE(m_site.requests("/short").first().headers.value("sec-fetch-dest"), "audio");
        // The book is where it was heard.
        QCOMPARE(service.duration(), 0);
        // The third chapter was reached but not heard, so the library stays at index 1.
        QCOMPARE(await(Dbm::book().get(book->bookUrl))->durChapterIndex, 1);
        QCOMPARE(await(Dbm::chapter().get(book->bookUrl, book->bookUrl + "/1"))->isRead, 1);
    }

    // It may have been stored when nobody was asked yet.
    void asksForItsOwnServer()
    {
        // Turns on the question before a host is reached. The guard sets it back for the tests
        // that follow, also when this one ends early.
        SourceHosts::s_reachAll = false;
        const auto opened = qScopeGuard([] { SourceHosts::s_reachAll = true; });
        m_site.on("/own", Answer(toneOf(15), "audio/wav"));
        BookFields fields;
        fields.bookUrl = m_site.url("/book");
        fields.type = BookType::audio;
        // The source travels within the book itself, as one that was stored earlier would bring
        // it.
        fields.bookSource = toText(Json {{"bookSourceUrl", m_site.url().toStdString()}, {"bookSourceName", "NAS"}});
        const BookPtr book = store(fields, {m_site.url("/own")});
        // First no, then yes, each with a new service: the refusal isn't kept, so the second round
        // asks again and gets its 15 seconds of sound.
        for (const int answer : {0, 1}) {
            m_screen->answer = answer;
            m_screen->questions.clear();
            TtsService service;
            await(service.readBook(book));
            QTRY_COMPARE(m_screen->questions.size(), 1);
            QTRY_COMPARE(service.duration(), answer ? 15 : 0);
            QTRY_COMPARE(service.isPlaying(), answer == 1);
        }
    }

    // Whatever voices the server has, and however long the narrator speaks in their place.
    void asksOnceAboutAServerAtHome()
    {
        // A second server that must not get a single request, as the last line checks.
        TestSite home;
        SourceHosts::s_reachAll = false;
        const auto opened = qScopeGuard([] { SourceHosts::s_reachAll = true; });
        const BookPtr book = store({}, {"宝玉道：“走罢。”黛玉道：“好。”", "宝玉道：“再会。”黛玉道：“再会。”"});
        TtsService service;
        m_screen->answer = 1;
        await(service.readBook(book, 0));
        QTRY_COMPARE(service.state(), TtsService::State::paused);
        // The narrator's server needed one question for both chapters. take() empties the list, so
        // the counts below start from zero.
        QCOMPARE(m_screen->take(m_screen->questions).size(), 1);

        m_screen->answer = 0;
        // Two voices on the same server, one for each speaker, so a question per voice would be
        // noticed.
        for (const QString name : {"宝玉", "黛玉"}) {
            TtsVoice voice = TtsVoice::ofApi(TtsApi::http);
            voice.name = name;
            voice.url = home.url("/" + name + "?text={{speakText}}");
            RoleRule rule;
            rule.id = rule.regex = name;
            rule.customSpeakerId = await(SpeechVoices::save(voice, true)).id;
            await(Dbm::roleRule().add(rule));
        }
        for (int i = 1; i <= 2; ++i) {
            service.toChapterAt(0);
            QTRY_COMPARE(service.state(), TtsService::State::paused);
            QCOMPARE(service.progress(), 1);
            // One question more per run, though each run has four quotations by two voices. The
            // narrator speaks them all, as the progress of 1 shows.
            QCOMPARE(m_screen->questions.size(), i);
        }
        QCOMPARE(home.count(), 0);
    }

    // A playlist is one episode, however many parts it has. Its site wants to know who asks.
    void playsPlaylists()
    {
        // Wraps a handler so that it answers only with the key from the source's headers and with
        // the address of the first chapter as referer. Both the playlist and its parts must be
        // requested that way.
        const auto onlyFromItsPage = [](const TestSite::Handler& answer) {
            return [answer](const TestSite::Request& request) {
                const bool isKnown = request.headers.value("x-key") == "k" && request.headers.value("referer").endsWith("/0");
                return isKnown ? answer(request) : Answer::error(403, "No");
            };
        };
        m_site.on("/sound", onlyFromItsPage(soundOf(30)));
        m_site.on("/short", Answer(toneOf(0.5), "audio/wav"));
        // The parts are given relative to the playlist, and both are 30 seconds long. The service
        // has to show them as one chapter of 60.
        m_site.on("/many.m3u",
            onlyFromItsPage([](const auto&) { return Answer("#EXTM3U\n#EXTINF:30,a\nsound\nsound?2\n", "audio/x-mpegurl"); }));
        m_site.on("/one.m3u", Answer("#EXTM3U\nshort\n", "audio/x-mpegurl"));
        BookFields fields;
        fields.bookUrl = m_site.url("/book");
        fields.type = BookType::audio;
        fields.bookSource = toText(Json {{"bookSourceUrl", m_site.url().toStdString()}, {"bookSourceName", "a"},
            {"header", "{\"X-Key\": \"k\", \"Cookie\": \"id=1\"}"}});
        const BookPtr book = store(fields, {m_site.url("/many.m3u"), m_site.url("/one.m3u"), m_site.url("/short")});
        TtsService service;
        await(service.readBook(book));
        QTRY_COMPARE(service.duration(), 60);
        // The header of the source also holds a cookie, which must not go along to the sound.
        QVERIFY(!m_site.requests("/sound").first().headers.contains("cookie"));
        // In the second part.
        service.seek(0.75);
        // 0.75 of 60 seconds is 45, which is 15 seconds into the second part.
        QTRY_VERIFY(!service.isWaiting() && service.position() >= 45);
        service.seek(0.99);
        // From 59.4 seconds on the rest plays out, and the playlist with a single part leads on to
        // the last chapter.
        QTRY_COMPARE(service.chapterIndex(), 2);
        QTRY_COMPARE(service.state(), TtsService::State::paused);
        QCOMPARE(m_screen->toasts, QStringList());
    }

    void goesOnFromTheEnd()
    {
        m_site.on("/sound", soundOf(60));
        TtsService service;
        const BookPtr book = audioBook({}, {m_site.url("/sound")});
        await(service.readBook(book));
        QTRY_COMPARE(service.duration(), 60);
        service.seek(0.99);
        QTRY_COMPARE(service.state(), TtsService::State::paused);
        QCOMPARE(service.progress(), 1);
        // Counted from the end of the sound: 60 - 30 = 30. The skip also starts the voice again
        // without play(), and two seconds are allowed for what plays until the check.
        service.skip(-30);
        QVERIFY(service.isPlaying());
        QTRY_VERIFY2(!service.isWaiting() && qAbs(service.position() - 30) <= 2, QByteArray::number(service.position()));

        service.seek(0.99);
        QTRY_COMPARE(service.state(), TtsService::State::paused);
        // Stores the same book again, now with a second chapter, as if one had come out after the
        // first was heard.
        audioBook({}, {m_site.url("/sound"), m_site.url("/sound")});
        service.play();
        QTRY_VERIFY(service.isPlaying());
        // The finished chapter isn't repeated: play() goes on with the new one.
        QCOMPARE(service.chapterIndex(), 1);
    }

    // However slow or dead the next one is, each book's place is its own.
    void keepsPlacesApart_data()
    {
        QTest::addColumn<QByteArray>("next");
        QTest::newRow("slow") << QByteArray("/slow");
        QTest::newRow("dead") << QByteArray("/dead");
    }
    void keepsPlacesApart()
    {
        QFETCH(QByteArray, next);
        m_site.on("/sound", soundOf(60));
        m_site.on("/slow", Answer(toneOf(60), "audio/wav").after(std::chrono::seconds(20)));
        const BookPtr first = audioBook("http://a.b/first", {m_site.url("/sound"), m_site.url("/sound")});
        const BookPtr second = audioBook("http://a.b/second", {m_site.url(next), m_site.url(next), m_site.url(next)});
        // The chapter and the progress in rounded tenths, so half a minute of a minute gives 5 and
        // a few seconds more don't change it. A book without a record gives -1 and 0.
        const auto place = [](const BookPtr& book) {
            const auto record = await(Dbm::speechRecord().get(book->bookUrl));
            return record ? std::pair(record->chapterIdx, int(std::lround(record->progress * 10))) : std::pair(qint64(-1), 0);
        };
        const std::pair heard(qint64(1), 5);
        TtsService service;
        first->durChapterIndex = 1;
        await(service.readBook(first, 0.5));
        // Until it is past that place the player may still be on its way there.
        QTRY_VERIFY(service.position() > 30);
        second->durChapterIndex = 2;
        await(service.readBook(second, 0));
        // The service belongs to the second book at once, although no sound of it has come. Its
        // position must be 0 and not what the first had reached.
        QCOMPARE(service.bookUrl(), second->bookUrl);
        QCOMPARE(service.position(), 0);
        // Places are kept every five seconds, and with each pause.
        QTest::qWait(5500);
        await(service.finish());
        QCOMPARE(place(first), heard);
        // The second book was opened but not heard or moved by the user, so nothing is stored for
        // it.
        QCOMPARE(place(second).first, -1);

        // Where the user goes counts, heard or not.
        service.toChapterAt(1);
        await(service.finish());
        // A jump by the user is stored even though the chapter made no sound.
        QCOMPARE(place(second), std::pair(qint64(1), 0));
        await(Dbm::book().deleteAll({second->bookUrl}));
        QTRY_COMPARE(service.state(), TtsService::State::stopped);
        await(service.finish());
        // Deleting the other book and finishing again must not write the state of the service over
        // this place.
        QCOMPARE(place(first), heard);
        QVERIFY(!await(Dbm::readRecord().getAll()).isEmpty());
        await(service.readBook(first->copyWith()));
        QCOMPARE(service.chapterIndex(), 1);
        QTRY_VERIFY(service.position() >= 30);
    }

    void namesMusicThatCannotBePlayed()
    {
        QFile file(Folder::music().directory() + "/rain.mp3");
        // The conditions run in order: the folder must exist before the file can be opened, and
        // the file be open before it is written.
        QVERIFY(QDir().mkpath(Folder::music().directory()) && file.open(QIODevice::WriteOnly) && file.write("no music") > 0);
        // Closing writes the content out before the player opens the file.
        file.close();
        PrefsReadControl::speechBgmMusic.set({"rain.mp3"});
        BackgroundMusic music;
        music.setPlaying(true);
        QTRY_COMPARE(m_screen->toasts.size(), 1);
        // The message must name the file, so that the user knows which entry of the list to
        // remove.
        QVERIFY(m_screen->toasts.first().endsWith("rain.mp3"));
    }
};

// The guiless main runs the tests with a core application, which has the event loop they need but
// no windows. The generated file is included because the Q_OBJECT class is defined in this source
// and not in a header.
QTEST_GUILESS_MAIN(TtsServiceTest)
#include "tts_service_test.moc"
