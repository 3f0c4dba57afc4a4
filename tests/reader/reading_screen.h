// The reading screen in a window, over a library of its own, with hands that drag, turn the wheel and type.
#pragma once

#include "books/import/file_import.h"
#include "model/chapter_content.h"
#include "reader/reader3rd_logic.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"
#include "settings/prefs_system.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"
#include "support/program.h"
#include "support/read_question.h"
#include "support/settle.h"
#include "ui/navigation/navigator.h"
#include "ui/window/reader_app.h"

#include <QTemporaryDir>
#include <QTest>

namespace reader {

// The static helpers put a book into the store and wait until it is there; open() then shows it
// the way the program does, and the hands send their events to the one window.
class ReadingScreen {
public:
    explicit ReadingScreen(QSize size = {1024, 768})
    {
        startProgram();
        // Neither the guide to the tap areas nor an offer lies over the page.
        PrefsReadControl::areaShown.set();
        PrefsReadControl::reader3rdCheck.set(QDateTime::currentMSecsSinceEpoch());
        // Made after the settings above, so the app finds them in place when it starts.
        m_app = std::make_unique<ReaderApp>();
        window().resize(size);
        window().show();
    }

    QQuickView& window() { return m_app->window(); }
    QQuickItem* contentItem() { return window().contentItem(); }

    // From a file, as the user imports it.
    static BookPtr import(const QString& path)
    {
        // The import isn't asked which book it made. The new one is told by its address, which
        // wasn't in the store before.
        QSet<QString> known;
        for (const BookPtr& book : await(Dbm::book().gets()))
            known.insert(book->bookUrl);
        await(FileImport::dealFiles({path}, false, false));
        for (const BookPtr& book : await(Dbm::book().gets())) {
            if (!known.contains(book->bookUrl))
                return book;
        }
        // No address is new, as when the file gave no book or one that was stored already.
        return nullptr;
    }

    // A novel of that name and text.
    static BookPtr importText(const QString& name, const QString& text)
    {
        // The folder is deleted on return. That is early enough, because import() waits until the
        // file has been dealt with.
        const QTemporaryDir folder;
        QFile file(folder.filePath(name + ".txt"));
        if (!file.open(QIODevice::WriteOnly) || file.write(text.toUtf8()) < 0)
            qFatal("the novel can't be written");
        // Closing writes out what is still buffered, so the import reads the whole text.
        file.close();
        return import(file.fileName());
    }

    // Of a site that can't be reached: only the stored texts are there.
    static BookPtr stored(const QString& url, const QStringList& texts)
    {
        BookFields fields;
        fields.bookUrl = url;
        fields.origin = u"https://127.0.0.1:1"_qs;
        fields.name = u"怪书"_qs;
        fields.totalChapterNum = texts.size();
        fields.shelf = true;
        fields.lastCheckTime = QDateTime::currentMSecsSinceEpoch();
        QList<ChapterPtr> chapters;
        QList<ChapterContent> contents;
        for (qsizetype i = 0; i < texts.size(); ++i) {
            const auto chapter = std::make_shared<Chapter>();
            chapter->bookUrl = url;
            // The index makes each address unique, as in url/0 and url/1. Titles count from one,
            // so index 0 is called 第1章.
            chapter->url = url + '/' + QString::number(i);
            chapter->title = u"第%1章"_qs.arg(i + 1);
            chapter->index = i;
            chapters.append(chapter);
            chapter->content = texts[i];
            // An empty text stands for a chapter that is listed but not stored, which the reader
            // would have to fetch.
            if (!texts[i].isEmpty())
                contents.append(ChapterContent::formChapter(*chapter));
        }
        const auto book = std::make_shared<Book>(fields);
        await(Dbm::book().add(book));
        await(Dbm::chapter().upsertAll(chapters));
        await(Dbm::content().upsertAll(contents));
        return book;
    }

    // Returns without waiting for the layout: a caller that needs text waits until the current
    // page has columns.
    Reader3rdLogic* open(const BookPtr& book, const RouteParameters& parameters = {})
    {
        Navigator::shared().open(QStringLiteral("/read3rd"), QVariant::fromValue(book), parameters);
        return Logic::find<Reader3rdLogic>();
    }
    void leave()
    {
        Navigator::shared().close();
        settle(window());
    }

    // All of it, line after line.
    static QString textOf(const ReaderPageData& page)
    {
        QString text;
        // A page that isn't laid out has no columns and gives an empty text. The loop keeps the
        // temporary list alive to its end.
        for (const auto& column : page.columns ? *page.columns : QList<TextColumn>()) {
            for (const ReaderLine& line : column)
                text += line.text;
        }
        return text;
    }

    void click(const QPoint& point)
    {
        readQuestion();
        QTest::mouseClick(&window(), Qt::LeftButton, {}, point);
    }
    // In steps, as a hand moves, over that time. Without `release` the page stays between two.
    void drag(const QPoint& from, const QPoint& to, int milliseconds = 120, bool release = true)
    {
        QTest::mousePress(&window(), Qt::LeftButton, {}, from);
        // With the default of 120 ms each step takes 15. The eighth lands exactly on `to`, as the
        // whole distance is multiplied before it is divided.
        constexpr int steps = 8;
        for (int i = 1; i <= steps; ++i) {
            QTest::qWait(milliseconds / steps);
            QTest::mouseMove(&window(), from + (to - from) * i / steps);
        }
        if (release)
            this->release(to);
    }
    // Also ends a drag that was begun with `release` false, whose button is still down.
    void release(const QPoint& point) { QTest::mouseRelease(&window(), Qt::LeftButton, {}, point); }
    void turnWheel(int angle)
    {
        // An angle without a pixel distance or a phase, as a plain mouse wheel reports it.
        const QPointF centre(window().width() / 2.0, window().height() / 2.0);
        QWheelEvent event(centre, window().mapToGlobal(centre), {}, {0, angle}, {}, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(&window(), &event);
    }
    // Two fingers on a touchpad, which go on for a while after the first page.
    void swipe(const QPoint& step)
    {
        const QPointF centre(window().width() / 2.0, window().height() / 2.0);
        // The clock is made up and only runs forward. A swipe begins a second after the last one
        // ended and its 30 events lie 12 ms apart, so the first swipe is stamped 1012 to 1360.
        m_time += 1000;
        for (int i = 0; i < 30; ++i) {
            // Angles count in eighths of a degree, and the pixels are set to an eighth of them: a
            // step of 120 goes with 15 pixels.
            QWheelEvent event(centre, window().mapToGlobal(centre), step / 8, step, {}, {}, Qt::NoScrollPhase, false);
            event.setTimestamp(m_time += 12);
            QCoreApplication::sendEvent(&window(), &event);
            QTest::qWait(12);
        }
    }
    void type(Qt::Key key) { QTest::keyClick(&window(), key); }

private:
    std::unique_ptr<ReaderApp> m_app;
    quint64 m_time = 0;
};

}
