// For tests of what is in view: a novel on small pages that turn at once, and the words that stand there.
#pragma once

#include "reading_screen.h"
#include "support/book_site.h"

namespace reader {

class SmallPages {
protected:
    void begin()
    {
        m_screen = std::make_unique<ReadingScreen>(QSize(400, 600));
        PrefsReadLayout::flip.set(FlipMode::direct);
        PrefsReadControl::cover.set(false);
    }
    void end() { m_screen.reset(); }

    // Whatever has opened the reader.
    void waitForPage()
    {
        const auto isOpen = [this] {
            m_reader = Logic::find<Reader3rdLogic>();
            return m_reader && m_reader->curPage().columns;
        };
        if (!QTest::qWaitFor(isOpen, 30'000))
            qFatal("the book doesn't open");
        settle(m_screen->window());
    }
    void turn()
    {
        const auto before = m_reader->curPage();
        // Faster ones are taken for a held key.
        QTest::qWait(350);
        m_screen->type(Qt::Key_Right);
        const auto isTurned = [&] {
            const auto& page = m_reader->curPage();
            return page.columns && (page.chIdx != before.chIdx || page.pageIdx != before.pageIdx);
        };
        if (!QTest::qWaitFor(isTurned, 30'000))
            qFatal(
                "%s", qPrintable(u"no page after %1/%2 of %3"_qs.arg(before.pageIdx).arg(before.pageTotal).arg(before.chTitle)));
        settle(m_screen->window());
    }
    QString pageText() const { return ReadingScreen::textOf(m_reader->curPage()); }
    QString firstLine() const { return m_reader->curPage().columns->first().first().text; }

    // On the shelf, and read by the site's source.
    static BookPtr bookAt(BookSite& site)
    {
        const QString url = site.site().url();
        const auto book = std::make_shared<Book>(
            BookFields {.bookUrl = url + "/book?n=Dune", .origin = url, .name = "Dune", .author = u"刘慈欣"_qs});
        await(Dbm::book().add(book));
        return book;
    }
    // All of its chapters get other numbers.
    static void addPrologue(BookSite& site)
    {
        QString contents = u"<h1>Dune</h1><li><a href='/chapter?i=0'>序章</a></li>"_qs;
        for (int i = 1; i <= 120; ++i)
            contents += u"<li><a href='/chapter?i=%1'>第%1章 疯狂年代</a></li>"_qs.arg(i);
        site.site().on("/book", TestSite::Answer(contents.toUtf8()));
    }

    std::unique_ptr<ReadingScreen> m_screen;
    Reader3rdLogic* m_reader = nullptr;
};

}
