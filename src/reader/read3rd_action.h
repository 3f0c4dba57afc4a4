// What the user asks of the reading screen: another page, another chapter, a bookmark, another source.
#pragma once

#include "model/bookmark.h"
#include "model/cache_book.h"
#include "model/fts_result.h"
#include "reader/read3rd_place.h"
#include "reader/reader_part.h"

#include <qqmlregistration.h>

namespace reader {

class Read3rdAction : public ReaderPart {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    // What can be offered for the open book.
    Q_PROPERTY(bool hasLogin READ hasLogin NOTIFY sourceChanged)
    Q_PROPERTY(bool hasWeb READ hasWeb NOTIFY sourceChanged)
    Q_PROPERTY(bool hasInfo READ hasInfo CONSTANT)
    Q_PROPERTY(bool hasBookDuration READ hasBookDuration CONSTANT)
    Q_PROPERTY(bool canChangeSource READ canChangeSource NOTIFY sourceChanged)
    Q_PROPERTY(bool canCache READ canCache NOTIFY sourceChanged)
    Q_PROPERTY(bool fileMissing READ isFileMissing NOTIFY sourceChanged)
    // The job that makes the book readable offline: whether it runs, and how far it is, 0 to 1.
    Q_PROPERTY(bool caching READ isCaching NOTIFY cacheChanged)
    Q_PROPERTY(double cacheProgress READ cacheProgress NOTIFY cacheChanged)

public:
    explicit Read3rdAction(Reader3rdLogic& reader);

    // --- Turning. Chapters that aren't text scroll first: `scrollRequested` asks their view.

    Q_INVOKABLE void toNextPage();
    Q_INVOKABLE void toPrevPage();
    Q_INVOKABLE void toNextChapter();
    Q_INVOKABLE void toPrevChapter();
    // Turns the chapter as a page does: back to the end of the chapter before.
    Q_INVOKABLE void turnChapter(bool backwards);

    // --- Jumps, one at a time: others are dropped meanwhile. A chapter of pictures has places in place of pages.

    PageTask<> toChapterAt(qint64 index, std::optional<qint64> page = {});
    PageTask<bool> toChapterAtProgress(qint64 index, double progress);
    // Turns to a chapter that was chosen in the table of contents.
    void toChapter(const QString& url);

    // --- Bookmarks and hits of a search. The page is found by its words.

    Q_INVOKABLE void toggleBookmark();
    void toBookmark(const Bookmark& bookmark);
    // A hit of the search for these words.
    void toFts(const FtsResult& hit, const QString& query);

    // --- The book

    bool hasLogin() const { return !loginPage().isEmpty(); }
    bool hasWeb() const;
    static bool hasInfo();
    static bool hasBookDuration();
    bool canChangeSource() const;
    bool canCache() const;
    bool isFileMissing() const;
    bool isCaching() const { return m_cacheBook && m_cacheBook->isCaching.value(); }
    double cacheProgress() const { return m_cacheBook ? m_cacheBook->progress.value() : 0; }
    Q_INVOKABLE void changeSource();
    Q_INVOKABLE void toLoginSource();
    Q_INVOKABLE void cache(bool showDialog = true, bool showToast = true);
    Q_INVOKABLE void toggleShelf();
    Q_INVOKABLE void removeBook();
    Q_INVOKABLE void refreshCurrentPage(bool showDialog = true);
    // For a book that came without its file.
    Q_INVOKABLE void chooseFile();
    Q_INVOKABLE void toWeb();
    Q_INVOKABLE void toBookInfo();
    Q_INVOKABLE void toMore();
    // The ways on from the back cover: the book's reading times, or home for another book.
    Q_INVOKABLE void toBookDuration();
    Q_INVOKABLE void toNextBook();
    Q_INVOKABLE void toggleDarkMode();
    Q_INVOKABLE void hideNarrationButtons();

signals:
    void sourceChanged();
    void cacheChanged();
    // The view of the chapter in view has to scroll by one screen; at its end the chapter turns.
    void scrollRequested(bool backwards);

private:
    // The login page of the book's source; empty without one.
    QString loginPage() const;
    void turn(bool backwards);
    PageTask<> jump(qint64 index, std::optional<qint64> page);
    PageTask<> goTo(QString url);
    PageTask<> goToPage(qint64 index, PageFinder find);
    PageTask<> changeSourceTask();
    PageTask<> loginTask();
    PageTask<> webTask();
    // The user may have signed in for what the site refused.
    PageTask<> askAgain();
    // The open book's job, wherever it was started.
    void findCacheBook();
    PageTask<> removeTask();
    PageTask<> refreshTask(bool showDialog);
    PageTask<> chooseFileTask();

    PageTask<> m_jump;
    CacheBookPtr m_cacheBook;
    QPropertyNotifier m_cacheRuns;
    QPropertyNotifier m_cacheGrows;
};

}
