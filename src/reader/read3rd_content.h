// The chapters and pages of the reading screen: loads them, lays them out, and keeps the five places around the page in
// view filled. What stands there never changes under a page that moves.
#pragma once

#include "base/reload.h"
#include "reader/read3rd_frame.h"
#include "reader/read3rd_place.h"

#include <QHash>
#include <QSet>

namespace reader {

class Read3rdContent : public QObject {
    Q_OBJECT

public:
    Read3rdContent(const Logic& screen, const BookPtr& book, FlipController& flip, const Read3rdTheme& theme,
        const Read3rdFrame& frame, Read3rdPlace& place);
    // What it waits for ends with the screen.
    bool hasEnded() const { return m_screen.hasEnded(); }

    // --- Chapters

    // Null outside the table of contents.
    ChapterPtr chapterAt(qint64 index) const;
    // Chapters get other numbers when the table of contents changes, also in the middle of a turn.
    qint64 indexOf(const QString& url, qint64 known) const;
    // The same for a chapter that was kept across a wait: it may have got another address, too.
    qint64 indexOf(const Chapter& chapter, qint64 known);
    // The chapter in view; an empty one where there is none.
    ChapterPtr curChapter() const;
    // Ends when the chapter can be shown, or that would take too long.
    PageTask<> prepareChapter(qint64 index);
    // The chapter's pages, laid out now if need be.
    PageTask<ReaderPages> paginateChapter(ChapterPtr chapter, qint64 index);
    ReaderPages pagesOf(const Chapter& chapter) const { return m_pages.value(chapter.url); }
    // The pages of the layout before, until the chapter is laid out anew.
    ReaderPages shownPages(const QString& chapter) const;
    const QList<ReaderLine>& splitChapter(Chapter& chapter);
    QString textOf(Chapter& chapter) { return ReaderUtils::textOfLines(splitChapter(chapter)); }

    PageTask<> cleanChapter(ChapterPtr chapter);
    // Lays everything out anew and stays at the text in view.
    void rePaginate();
    // What couldn't be loaded is tried again, and the user may be asked about a long chapter again.
    void retry();
    // The book has other chapters now, or others in between.
    void onToc();
    // The book has other chapters now, with other texts: the reader goes on at the place.
    void showAnew(const BookProps::Place& place);
    void dropTocWait();
    // The user's answer to `lengthAsked`.
    void answerLength(const QString& chapter, bool isAccepted);

    // --- The places

    // The page in view, if it is one.
    std::optional<ReaderPageData> getCurData() const { return m_flip.tileAt(0); }
    // The page that was shown last.
    const ReaderPageData& curPage() const { return m_curPage; }
    // The last page of a chapter marks it as read.
    void setCurPage(const ReaderPageData& page);
    // Never fails: covers and placeholders stand in.
    ReaderPageData getPageData(qint64 chapter, qint64 page) const;
    ReaderPageData getPageDataAround(const ReaderPageData& page, bool backwards) const;
    // Fills the places, and loads what is missing there.
    void setTiles();
    // Saves the position.
    Task<> read();
    // Saves the position, unless it is stored already.
    void save();

signals:
    void pageChanged();
    // Chapters have got other addresses, which are found by the former ones.
    void readdressed(const QHash<QString, QString>& urls);
    // A chapter has its pages, or the one in view isn't waited for any longer.
    void waitEnded();
    // Whether to read so long a chapter.
    void lengthAsked(const QString& chapter, qint64 length);

private:
    // A place of the flip controller, and what belongs there.
    using Tile = std::pair<int, ReaderPageData>;
    // The page, and two on each side, in the order in which they are wanted.
    QList<Tile> tilesAround(const ReaderPageData& page) const;
    ReaderPageData currentPage() const;
    int reachFrom(const ReaderPageData& page, bool backwards) const;
    void showTiles();
    void onPageChanged();

    std::optional<qint64> missingChapter() const;
    PageTask<> loadMissing();
    PageTask<> loadToc(qint64 index);
    PageTask<> loadChapter(ChapterPtr chapter, qint64 index);
    // The user wasn't asked yet whether to read it.
    bool isTooLong(const Chapter& chapter) const;
    PageTask<ReaderPages> textPages(ChapterPtr chapter, qint64 index);
    void syncChapterCount();
    // Whether the pages have to be laid out anew.
    bool takeAddresses();
    void followAddresses();
    bool isAwaited() const;
    void forgetFarChapters();

    const Logic& m_screen;
    const BookPtr& m_book;
    FlipController& m_flip;
    const Read3rdTheme& m_theme;
    const Read3rdFrame& m_frame;
    Read3rdPlace& m_place;
    ReaderPageData m_curPage {.state = ReaderPageState::loading};
    // The chapters as they were when the pages were laid out.
    QList<ChapterPtr> m_chapters;
    QHash<QString, QList<ReaderLine>> m_lines;
    QHash<QString, ReaderPages> m_pages;
    QHash<QString, ReaderPages> m_oldPages;
    int m_generation = 0;
    Reload m_loading {this, &Read3rdContent::loadMissing, QStringLiteral("loading chapters")};
    std::optional<qint64> m_loadingChapter;
    // Chapters by their addresses: those that couldn't be loaded are left alone until the reader comes by again, and long
    // ones until the user wants to read them.
    QSet<QString> m_failed;
    QSet<QString> m_accepted;
    std::optional<QString> m_asked;
    // The chapter whose neighbours were fetched last.
    std::optional<qint64> m_preloadedAt;
    std::optional<Deferred<>> m_tocLoad;
};

}
