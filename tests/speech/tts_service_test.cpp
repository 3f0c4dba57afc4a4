#include "speech/tts_service.h"

#include "books/book_on_txt.h"
#include "books/book_on_read.h"
#include "books/reader_line.h"
#include "script/js_engine.h"
#include "settings/prefs_read_control.h"
#include "speech/speech_voices.h"
#include "store/book_dbm.h"
#include "store/library.h"
#include "store/speech_record_dbm.h"
#include "support/fake_screen.h"
#include "support/sound.h"
#include "support/test_site.h"

#include <QTemporaryDir>
#include <QTest>
#include <QUrlQuery>

using namespace reader;
using Answer = TestSite::Answer;

class TtsServiceTest : public QObject {
    Q_OBJECT

    TestSite m_site;
    FakeScreen* m_screen = nullptr;
    QMutex m_mutex;
    QStringList m_said;
    double m_length = 0.05;

    QStringList said()
    {
        const QMutexLocker locker(&m_mutex);
        return m_said;
    }

    BookPtr novel(const QString& text)
    {
        const QTemporaryDir folder;
        QFile file(folder.filePath("novel.txt"));
        if (!file.open(QIODevice::WriteOnly) || file.write(text.toUtf8()) < 0)
            qFatal("can't write the book");
        file.close();
        const BookPtr book = bookFromTxt(file.fileName());
        book->bookUrl = book->origin = "novel.txt";
        QFile::remove(Folder::book().filePath(book->bookUrl));
        QFile::copy(file.fileName(), Folder::book().filePath(book->bookUrl));
        finish(Dbm::book().add(book));
        return book;
    }

private slots:
    void initTestCase()
    {
        AudioPlayer::output = "null";
        openLibrary();
        JsEngine::loadPresetJs();
    }
    void init()
    {
        emptyLibrary();
        m_screen = &FakeScreen::install();
        QDir(Folder::voice().directory()).removeRecursively();
        m_said.clear();
        m_site.on("/say", [this](const TestSite::Request& request) {
            const QMutexLocker locker(&m_mutex);
            m_said += QUrlQuery(QString::fromUtf8(request.query).replace('+', "%20")).queryItemValue("text", QUrl::FullyDecoded);
            return Answer(toneOf(m_length), "audio/wav");
        });
        TtsVoice voice = TtsVoice::ofApi(TtsApi::http);
        voice.name = "test";
        voice.url = m_site.url("/say?text={{speakText}}");
        finish(SpeechVoices::choose(finish(SpeechVoices::save(voice, true))));
    }

    void saysEveryWordOnce()
    {
        QString text;
        for (int i = 1; i <= 3; ++i)
            text += u"第%1章 标题%1\n　　正文%1开始。他说：\"好\"，it's a & b = c # d + e ,{ 😀！\n　　……\n　　他第%1次走到门口，回头看了看。\n"_qs.arg(i);
        const BookPtr book = novel(text);
        TtsService service;
        QString heard;
        const auto words = Event::bus().on<TtsEvent>([&](const TtsEvent& event) { heard += event.url + ' '; });
        finish(service.readBook(book, 0));
        QVERIFY(service.isPlaying());
        QTRY_VERIFY_WITH_TIMEOUT(service.state() == TtsService::State::paused, 20000);
        QCOMPARE(m_screen->toasts, QStringList());
        QString wanted;
        for (const ChapterPtr& chapter : finish(BookOnRead::api_getChapters(book->copyWith()))) {
            finish(BookOnRead::api_getChapterContent(book, chapter));
            wanted += ReaderUtils::textOfLines(ReaderUtils::generateLines(chapter->showTitle(), chapter->showContent(), false));
        }
        const auto plain = [](QString text) { return text.removeIf([](QChar c) { return c.isSpace() || c == u'…'; }); };
        QCOMPARE(plain(said().join("")), plain(wanted));
    }
};

QTEST_GUILESS_MAIN(TtsServiceTest)
#include "tts_service_test.moc"
