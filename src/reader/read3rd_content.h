// The chapters and pages of the reading screen: loads them, lays them out, and keeps the five places around the page in
// view filled.
#pragma once

#include "base/executors.h"
#include "base/subscription.h"
#include "model/book_props.h"
#include "reader/flip/flip_controller.h"
#include "reader/pages/page_data.h"
#include "reader/reader_part.h"

#include <QHash>

namespace reader {

class Read3rdContent : public ReaderPart {
    Q_OBJECT

public:
    explicit Read3rdContent(Reader3rdLogic& reader);

    // --- Chapters

    // Null outside the table of contents.
    ChapterPtr chapterAt(qint64 index) const;
    // The chapter in view; an empty one where there is none.
    ChapterPtr curChapter() const;
    // Loads the chapter and lays it out.
    PageTask<> paginate(qint64 index);
    PageTask<ReaderPages> paginateChapter(ChapterPtr chapter, qint64 index);
    ReaderPages pagesOf(const Chapter& chapter) const { return m_pages.value(chapter.url); }
    const QList<ReaderLine>& splitChapter(Chapter& chapter);

    // The table of contents has changed: the text in view stays, whatever its chapter's number is by now.
    void renumber();
    // Forgets all layouts; with `cleanTiles` the places too.
    void cleanPagination(bool cleanTiles = false);
    PageTask<> cleanChapter(ChapterPtr chapter);
    // Lays everything out anew and stays at the text in view.
    PageTask<> rePaginate();
    void dropRepagination() { ++m_generation; }
    // The texts are about to change: the reader stays at the words in view.
    void rememberWords();
    // A book that is opened again goes on at the same words, also in another layout.
    void recallPlace();
    // The user may be asked about a long chapter again.
    void askAgain() { m_overlengthAskedAt = 0; }
    void dropTocWait();

    // --- The places

    // The page in view, if it is one.
    std::optional<ReaderPageData> getCurData() const;
    // Never fails: covers and placeholders stand in.
    ReaderPageData getPageData(qint64 chapter, qint64 page) const;
    ReaderPageData getPageDataAround(const ReaderPageData& page, bool backwards) const;
    PageTask<> setTiles(bool load = true);
    void onPageChanged();
    // Saves the position, and marks a chapter as read at its end.
    Task<> read(ChapterPtr chapter, qint64 index, qint64 page);

private:
    PageTask<> loadToc(qint64 index);
    PageTask<bool> tryChapter(qint64 index);
    PageTask<ChapterPtr> loadChapter(qint64 index);
    PageTask<> layOutChapter(ChapterPtr chapter, qint64 index);
    PageTask<bool> acceptsLength(qint64 index, qint64 length);
    PageTask<ReaderPages> textPages(ChapterPtr chapter, qint64 index);
    void setErrorTile(qint64 index);
    void syncChapterCount();
    // The page that a placeholder stands for, once its chapter is laid out.
    qint64 wantedPage(const ReaderPages& pages, const Chapter& chapter) const;
    int reachFrom(const ReaderPageData& page, bool backwards) const;
    bool isCover(qint64 index) const;

    FlipController& m_flip;
    QHash<QString, QList<ReaderLine>> m_lines;
    QHash<QString, ReaderPages> m_pages;
    // Pages of the layout before, shown until the chapter is laid out anew.
    QHash<QString, ReaderPages> m_oldPages;
    SerialExecutor m_paginations;
    int m_generation = 0;
    qint64 m_overlengthAskedAt = 0;
    // The long chapter that the user wants to read all the same.
    QString m_acceptedChapter;
    // The chapter whose neighbours were fetched last.
    std::optional<qint64> m_preloadedAt;
    std::optional<Deferred<>> m_tocLoad;
    // The beginning of the text in view, kept over new layouts until the next turn.
    std::optional<BookProps::Place> m_anchor;
    // Its chapter's text from before the words changed; empty when they haven't.
    QString m_oldText;
    std::optional<BookProps::Place> currentPlace() const;
};

}
