// Listens to a novel from the reading screen: where the voice begins, what the pages show of it, and who follows whom.
#include "reader/reading_screen.h"
#include "screens/speech/tts_logic.h"
#include "screens/speech/voice_edit_logic.h"
#include "settings/trans.h"
#include "speech/audio_player.h"
#include "speech/speech_voices.h"
#include "speech/tts_service.h"
#include "store/read_record_dbm.h"
#include "support/changing_lists.h"
#include "support/fake_voice.h"
#include "support/sound.h"
#include "support/test_site.h"
#include "ui/view_window.h"

using namespace reader;

namespace {

// Reads a book with a fake voice while it is open in the reader, and checks how the two move each
// other. Voice and pages meet in the shared TtsService: a test starts it from the reader or
// straight with readBook, then waits for FakeVoice::said, a chapter index or the page in view. Two
// preferences decide whether the pages follow the voice and the voice the reader. The service, the
// preferences, the screen and m_book outlive a test, so init sets the book's place, the
// preferences and the pace anew, and cleanup stops the voice before it closes the pages.
constexpr QSize kSize(500, 700);

// Each sentence has a number of its own.
QString novel()
{
    QString text;
    // Four chapters, with indexes 0 to 3; the reader's index 4 is thus the back cover.
    for (int chapter = 1; chapter <= 4; ++chapter) {
        text += u"第%1章 风起\n"_qs.arg(chapter);
        for (int i = 1; i <= 40; ++i)
            text += u"　　第%1回之%2，却说那人听了，点头不语。半晌方说，你既来了%1之%2，便是有缘。\n"_qs.arg(chapter).arg(i);
    }
    return text;
}

}

class ListeningTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // The tests write books, voices and records. If the home isn't that of the tests, this
        // fails, and Qt then runs none of them.
        QVERIFY(FsEntities::documentsPath().contains(u"/tests/home/"));
        // Comes before the screen and any reading, so that no real voice is asked.
        FakeVoice::install();
        m_screen = std::make_unique<ReadingScreen>(kSize);
        QVERIFY(QTest::qWaitForWindowExposed(&m_screen->window()));
        m_book = ReadingScreen::importText(u"风起"_qs, novel());
        QVERIFY(m_book);
    }
    void init()
    {
        FakeVoice::forget();
        FakeVoice::milliseconds = 300;
        PrefsReadControl::speechSyncFlip.set(false);
        PrefsReadControl::speechSyncChap.set(false);
        // The same object is opened again and again, and would otherwise begin where the last test
        // left it.
        m_book->durChapterIndex = 0;
        m_book->durChapterPos = 0;
    }
    void cleanup()
    {
        // A voice that went on could still turn the pages that are being closed.
        speech().stop();
        // The first route stays, as the screen that the next test opens its book on.
        while (Navigator::shared().routes().size() > 1)
            Navigator::shared().close();
        settle(m_screen->window());
    }
    void cleanupTestCase() { m_screen.reset(); }

    void beginsWithThePageInView()
    {
        Reader3rdLogic& reader = open(1);
        await(reader.action.toChapterAt(1, 2));
        QTRY_COMPARE(reader.curPage().pageIdx, 2);
        const QString page = textOf(reader.curPage());

        reader.speech.open();
        QTRY_VERIFY(!FakeVoice::said().isEmpty());
        // As far as the sentence stands on this page.
        QCOMPARE(FakeVoice::said().first().left(6), page.trimmed().left(6));
        QCOMPARE(speech().chapterIndex(), 1);
        Navigator::shared().close();
        // The line of the words is marked.
        const auto place = [&] { return reader.speech.placeIn(reader.curPage().chUrl, reader.curPage().total).value_or(-1); };
        // Without a place the value is -1, which no page holds. The end belongs to the next page
        // already, so the range leaves it out.
        QTRY_VERIFY(place() >= reader.curPage().start && place() < reader.curPage().end);
        speech().stop();
        QTRY_COMPARE(place(), -1);
    }

    void beginsBesideACover()
    {
        Reader3rdLogic& reader = open(0);
        await(reader.action.toChapterAt(4));
        QTRY_COMPARE(reader.curPage().fabric, BookFabric::backCover);
        reader.speech.open();
        // The cover has no words, so the voice takes the last chapter, index 3.
        QTRY_COMPARE(speech().chapterIndex(), 3);
        QTRY_VERIFY(!FakeVoice::said().isEmpty());
    }

    void pagesFollowTheVoice()
    {
        PrefsReadControl::speechSyncFlip.set(true);
        Reader3rdLogic& reader = open(0);
        // At 0.97 the voice starts in the last sentences, so following it means the last page of
        // the chapter, and the border is near.
        await(speech().readBook(m_book, 0.97));
        QTRY_COMPARE(reader.curPage().pageIdx, reader.curPage().pageTotal - 1);
        // Over the border of the chapters.
        FakeVoice::milliseconds = 30;
        // The quick pace brings the voice over the border soon. Then it is slowed down, so that it
        // doesn't reach the chapter's last page while the reader is there.
        QTRY_COMPARE_WITH_TIMEOUT(reader.curPage().chIdx, 1, 15000);
        FakeVoice::milliseconds = 500;
        // Whoever reads ahead in the chapter is left alone, and joined again when the voice goes back.
        const qint64 ahead = reader.curPage().pageTotal - 1;
        // A turn still under way could end after the jump and move the page again.
        QTRY_VERIFY(!reader.flip.isTurning());
        await(reader.action.toChapterAt(1, ahead));
        // More than two sentences at 500 each: time enough for the voice to pull the reader back,
        // if it did.
        QTest::qWait(1200);
        QCOMPARE(reader.curPage().pageIdx, ahead);
        // First forward to 0.6, still behind the reader, with time for the pages to take note. The
        // step from there to 0.1 is then one backwards, which is what joins them again.
        speech().toChapterAt(1, 0.6);
        QTRY_COMPARE(speech().isWaiting(), false);
        QTest::qWait(1200);
        speech().toChapterAt(1, 0.1);
        QTRY_VERIFY(reader.curPage().pageIdx < ahead / 2);
    }

    void voiceFollowsTheReader()
    {
        PrefsReadControl::speechSyncFlip.set(true);
        PrefsReadControl::speechSyncChap.set(true);
        // It doesn't come to the next chapter before the reader does, however long that takes.
        FakeVoice::milliseconds = 60'000;
        await(speech().readBook(m_book, 0.5));
        QTRY_VERIFY(!FakeVoice::said().isEmpty());
        // Opening the book isn't going anywhere.
        Reader3rdLogic& reader = open(0);
        // The book opens at its beginning while the voice is at 0.5. Had opening counted as going
        // there, the progress would have fallen to 0 by now.
        QTest::qWait(600);
        QCOMPARE(speech().chapterIndex(), 0);
        QVERIFY(speech().progress() > 0.4);
        QTRY_VERIFY(!reader.flip.isTurning());
        FakeVoice::milliseconds = 300;
        // This is a move within the open book, unlike the opening before, so the voice has to come
        // along.
        await(reader.action.toChapterAt(2));
        QTRY_COMPARE(speech().chapterIndex(), 2);
        // Nothing pulls the reader back, nor the voice with it.
        for (int i = 0; i < 20; ++i) {
            QTest::qWait(80);
            QCOMPARE(speech().chapterIndex(), 2);
            QCOMPARE(reader.curPage().chIdx, 2);
        }
        // Nor is it going anywhere when another one was open, even in the middle of a turn.
        reader.openAt(ReadingScreen::importText(u"雨落"_qs, novel()), 1, {});
        auto& other = *Logic::find<Reader3rdLogic>();
        // The other book must stand there before its page can be turned.
        QTRY_VERIFY(other.curPage().columns);
        settle(m_screen->window());
        other.flip.next();
        // The turn has to be under way when the first book comes back, at chapter 0. The voice
        // stays in chapter 2, since changing books is no move either.
        QTRY_VERIFY(other.flip.isTurning());
        other.openAt(m_book, 0, {});
        QTest::qWait(600);
        QCOMPARE(speech().chapterIndex(), 2);
    }

    // A prologue has taken the first chapter's address, and so on. The pages know of it a moment before the voice does.
    void staysInItsChapter()
    {
        PrefsReadControl::speechSyncFlip.set(true);
        PrefsReadControl::speechSyncChap.set(true);
        // One sentence outlasts the whole test, so a second one in said() would mean that the
        // voice had begun anew.
        FakeVoice::milliseconds = 60'000;
        ChangingSite site;
        site.show("1-12@p+0");
        Reader3rdLogic* reader = m_screen->open(site.newBook());
        QTRY_VERIFY(reader->hasChapters() && !reader->book()->chaptersTask);
        await(reader->action.toChapterAt(4));
        // What is still asked for while the site changes would be another chapter's text.
        const QList<ChapterPtr> near = reader->book()->chapters.mid(2, 5);
        // Waits for the texts of the chapter at 4 and of two on either side.
        QTRY_VERIFY(std::ranges::all_of(near, [](const ChapterPtr& chapter) { return chapter->isGain > 0; }));
        QTRY_VERIFY(reader->curPage().chIdx == 4 && reader->curPage().columns);
        reader->speech.open();
        QTRY_VERIFY(!FakeVoice::said().isEmpty());
        Navigator::shared().close();
        site.show("序章@p1 1-12@p+1");
        // Makes the last check as old as can be before asking for the chapters again.
        reader->book()->lastCheckTime = 0;
        await(BookOnRead::api_upgradeChapters(reader->book()));
        // The fifth chapter had index 4 and has 5 behind the prologue. The reader stays with the
        // chapter and not with the number.
        QTRY_COMPARE(reader->curPage().chIdx, 5);
        QTRY_COMPARE(speech().chapter()->url, reader->curPage().chUrl);
        QTRY_VERIFY(reader->curPage().columns);
        QCOMPARE(speech().chapterTitle(), reader->curPage().chTitle);
        // The voice has taken over the new address and title without saying its sentence again.
        QCOMPARE(FakeVoice::said().size(), 1);
    }

    // The site gives its chapters other addresses: first the one that the voice is in is missing, and later the next one.
    void refreshesMovedChapters()
    {
        ChangingSite site;
        site.show("1-12");
        const BookPtr book = site.newBook();
        // The library gets the old addresses first, and the site moves afterwards, so the voice
        // starts from a list that is out of date.
        await(BookOnRead::api_getChapters(book));
        site.move("1-12", "1-12@n*");
        // The voice doesn't wait so long for a text.
        QByteArray list;
        for (const ListedChapter& chapter : listedChapters("1-12@n*"))
            list += ("<li><a href='" + chapter.path + "'>" + chapter.title + "</a></li>").toUtf8();
        site.site().on("/book/1.html", TestSite::Answer("<h1>Name</h1>" + list).after(std::chrono::seconds(6)));
        book->durChapterIndex = 5;
        // Isn't awaited: the list takes six seconds, and the test has to see the voice stop in the
        // meantime.
        start(speech().readBook(book, 0.), "reading a chapter that has moved");
        QTRY_VERIFY(speech().chapterIndex() == 5 && !speech().isPlaying());
        Navigator::shared().open("/speech");
        QTRY_VERIFY(Logic::find<TtsLogic>());
        Logic::find<TtsLogic>()->refreshChapter();
        // The limit leaves room for the six seconds of the list and for the text after it.
        QTRY_VERIFY_WITH_TIMEOUT(speech().spokenText().contains(ChangingSite::textOf("6")), 15'000);

        site.move("1-12@n*", "1-12@q*");
        // What comes next has moved now. The voice stops somewhere before the last chapter, whose
        // index is 11.
        QTRY_VERIFY(!speech().isPlaying() && speech().chapterIndex() < 11);
        Logic::find<TtsLogic>()->refreshChapter();
        // The comma calls play() on every try before the index is looked at, so a voice that has
        // stopped is set going again until it is in the last chapter.
        QTRY_VERIFY((speech().play(), speech().chapterIndex() == 11));
    }

    // Like the test before, but the list answers without delay and nobody refreshes: pressing play
    // has to be enough to find the chapter's new address.
    void playsMovedChapter()
    {
        ChangingSite site;
        site.show("1-12");
        const BookPtr book = site.newBook();
        await(BookOnRead::api_getChapters(book));
        site.move("1-12", "1-12@n*");
        book->durChapterIndex = 5;
        start(speech().readBook(book, 0.), "reading a chapter that has moved");
        QTRY_VERIFY(speech().chapterIndex() == 5 && !speech().isPlaying());
        // Here too play() is called on each try, and the words of chapter 6, at index 5, must
        // come.
        QTRY_VERIFY((speech().play(), speech().spokenText().contains(ChangingSite::textOf("6"))));
    }

    // Its chapter has another number in the library since a prologue came.
    void leadsToItsWords()
    {
        const BookPtr book = ReadingScreen::importText(u"序幕"_qs, novel());
        await(speech().readBook(book, 0.));
        speech().toChapterAt(2);
        QTRY_VERIFY(!FakeVoice::said().isEmpty());
        QList<ChapterPtr> chapters = await(Dbm::chapter().gets(book->bookUrl));
        chapters.prepend(
            std::make_shared<Chapter>(ChapterFields {.url = "prologue", .title = u"序章"_qs, .bookUrl = book->bookUrl}));
        // The index has to be the place in the list. The voice's chapter moves from 2 to 3, while
        // the service has been told nothing.
        for (qsizetype i = 0; i < chapters.size(); ++i)
            chapters[i]->index = i;
        await(Dbm::chapter().replaceAll(book->bookUrl, chapters, {}));

        Navigator::shared().open(u"/speech"_qs);
        Logic::find<TtsLogic>()->toWords();
        QTRY_VERIFY(Logic::find<Reader3rdLogic>() && Logic::find<Reader3rdLogic>()->curPage().columns);
        // The old number, 2, would lead to the chapter before it, so the title is what is
        // compared.
        QCOMPARE(Logic::find<Reader3rdLogic>()->curPage().chTitle, speech().chapterTitle());
    }

    // Time counts once: as listened to.
    void readingRests()
    {
        open(0);
        QTest::qWait(500);
        await(speech().readBook(m_book, 0.));
        QTRY_VERIFY(!FakeVoice::said().isEmpty());
        // Lets the time read before the voice began get into the records, so that it doesn't count
        // as added later.
        QTest::qWait(200);
        const qint64 before = timeRead();
        QTest::qWait(1500);
        m_screen->leave();
        QTest::qWait(200);
        // Reader and voice were both open for 1500 more. Less than 300 added means that this time
        // wasn't counted as reading.
        QVERIFY2(timeRead() - before < 300, qPrintable(QString::number(timeRead() - before)));
    }

    // Also the minute in which another book takes its place.
    void readingCounts()
    {
        const BookPtr next = ReadingScreen::importText(u"云起"_qs, novel());
        Reader3rdLogic& reader = open(0);
        const qint64 before = timeRead();
        QTest::qWait(1500);
        reader.setBook(next);
        // The reader isn't closed: putting in the next book has to write down the 1500 spent on
        // the first. The limit of 1000 allows for some delay.
        QTRY_VERIFY2(timeRead() - before > 1000, qPrintable(QString::number(timeRead() - before)));
    }

    void oneRecordAnHour()
    {
        const BookPtr book = ReadingScreen::importText(u"整点"_qs, novel());
        // Where it is the full hour just now.
        const QByteArray zone = qgetenv("TZ");
        // tzset makes the C library read the variable again. An empty value stands for none, so
        // then the variable is removed.
        const auto move = [](const QByteArray& to) {
            to.isEmpty() ? qunsetenv("TZ") : qputenv("TZ", to);
            tzset();
        };
        // A check that fails returns at once, and the other tests mustn't run in this zone.
        const auto restore = qScopeGuard([&] { move(zone); });
        // A positive offset lies west of Greenwich and is taken off: at 14:37 UTC the zone is 37
        // minutes behind, and the clock shows 14:00.
        move("FULL+0:" + QByteArray::number(QDateTime::currentDateTimeUtc().time().minute()));
        QCOMPARE(QTime::currentTime().minute(), 0);
        const auto records = [&] {
            const QList<ReadRecord> all = await(Dbm::readRecord().getAll());
            return std::ranges::count(all, book->bookUrl, &ReadRecord::bookUrl);
        };
        for (int visit = 0; visit < 3; ++visit) {
            m_screen->open(book);
            QTest::qWait(500);
            // There is one record while the book is open, on the first visit as on the third, so
            // later visits add to it instead of making their own.
            QTRY_COMPARE(records(), 1);
            Logic::find<Reader3rdLogic>()->system.updateStatus(true);
            m_screen->leave();
            QTest::qWait(100);
        }
        QCOMPARE(records(), 1);
    }

    // Where a voice is typed and where it reads. It speaks once the user has agreed.
    void asksForServersAtHome()
    {
        AudioPlayer::output = "null";
        // Two servers, because agreeing to one isn't agreeing to the other: the question must come
        // for both.
        TestSite tried, chosen;
        SourceHosts::s_reachAll = false;
        TtsVoice voice = TtsVoice::ofApi(TtsApi::http);
        voice.name = u"小站"_qs;
        // The site must have had no request while the question is open, and gets its first once
        // the button is pressed.
        const auto agree = [&](TestSite& site) {
            const auto button = [&] { return ViewWindow::find(m_screen->contentItem(), "text", Trans::tr("common_confirm")); };
            QTRY_VERIFY(button());
            QCOMPARE(site.count(), 0);
            m_screen->click(ViewWindow::centre(button()));
            QTRY_VERIFY(site.count() > 0);
        };
        for (TestSite* site : {&tried, &chosen})
            site->on("/say", TestSite::Answer(toneOf(0.2), "audio/wav"));

        voice.url = tried.url("/say?t={{speakText}}");
        Navigator::shared().open(u"/speech/voice/edit"_qs, QVariant::fromValue(voice));
        auto& form = *Logic::find<VoiceEditLogic>();
        form.tryVoice();
        agree(tried);
        QTRY_VERIFY(!form.isTrying());
        Navigator::shared().close();

        voice.url = chosen.url("/say?t={{speakText}}");
        // Goes on with the voice that save returns, since its id is needed to remove it.
        voice = await(SpeechVoices::save(voice, true));
        await(SpeechVoices::choose(voice));
        open(0).speech.open();
        agree(chosen);
        QTRY_VERIFY(speech().progress() > 0 && speech().isPlaying());
        // A saved voice outlasts the test, so it is taken out again.
        await(SpeechVoices::remove({voice.id}));
    }

private:
    static TtsService& speech() { return TtsService::shared(); }
    static qint64 timeRead()
    {
        qint64 duration = 0;
        for (const ReadRecord& record : await(Dbm::readRecord().getAll())) {
            // Only records of type 0 are added up, so what is listened to under another type
            // doesn't show here.
            if (record.type == 0)
                duration += record.duration;
        }
        return duration;
    }
    static QString textOf(const ReaderPageData& page)
    {
        QString text;
        // The page must have its columns already; open() waits for them.
        for (const TextColumn& column : *page.columns)
            text += ReaderUtils::textOfLines(column);
        return text;
    }
    Reader3rdLogic& open(int chapter)
    {
        m_screen->open(m_book, {{u"index"_qs, QString::number(chapter)}, {u"progress"_qs, u"0"_qs}});
        auto& reader = *Logic::find<Reader3rdLogic>();
        // QTRY_VERIFY leaves its function with a plain return, which a function that returns a
        // reference can't have, so it stands in a lambda. After a failure the lines below still
        // run.
        [&] { QTRY_VERIFY(reader.curPage().columns); }();
        settle(m_screen->window());
        return reader;
    }

    std::unique_ptr<ReadingScreen> m_screen;
    BookPtr m_book;
};

QTEST_MAIN(ListeningTest)
#include "listening_test.moc"
