// The chapters that a load finds, beside those that the book had: which are new, which have moved, and whether the list may take
// the place of the old one at all. Changes nothing but the marks and numbers of the chapters found.
#pragma once

#include "model/book.h"

#include <QHash>
#include <QSet>

namespace reader {

class TocUpdate {
public:
    // The copy of the book that the load fills, which has the old chapters yet.
    explicit TocUpdate(std::shared_ptr<const Book> draft);

    // What the load gives now. Of a list whose further pages are still to come, only that counts which can be read already.
    void find(const QList<ChapterPtr>& chapters, bool isWhole);
    // No more will come. False when that changes nothing.
    bool complete();
    // Gives the chapters found the marks that the old ones have by now.
    void mark();

    const QList<ChapterPtr>& found() const { return m_found; }
    // There is nothing to compare it with.
    bool isFirst() const { return m_old.isEmpty(); }
    bool isOnline() const { return m_isOnline; }
    // A list that shrank or holds nothing new is none: sites answer with half a list, or with an old one.
    bool isBetter() const;
    // Throws when the load has found no chapters, or those of another page.
    void check() const;
    // Somebody has all of the book, whatever is added to it now.
    bool wasCached() const;

    // The chapters that have another address now: the former ones by the new ones.
    const QHash<QString, QString>& moved() const { return m_moved; }
    // Where the chapter with the address stands in the book by now, under its new address or the former one; -1: nowhere.
    qint64 placeIn(const Book& book, const QString& url) const;

    // For the log.
    QString summary() const;

private:
    bool isMended() const;
    bool hasMoved() const;
    bool isAnotherPage() const;
    void findMoved();
    void matchHeadings(const QSet<QString>& urls, QString (*titleOf)(const Chapter&));
    QList<ChapterPtr> withNewestLast(const QList<ChapterPtr>& chapters);
    QList<ChapterPtr> sureOf(const QList<ChapterPtr>& chapters);
    std::optional<double> numberOf(const Chapter& chapter);

    const std::shared_ptr<const Book> m_draft;
    const QString m_name;
    const QList<ChapterPtr> m_old;
    const bool m_isOnline;
    // As the site lists them so far, and their numbers by their addresses.
    QList<ChapterPtr> m_given;
    bool m_isWhole = false;
    // How many of the newest aren't in their places.
    qsizetype m_above = 0;
    QHash<QString, std::optional<double>> m_numbers;
    QList<ChapterPtr> m_found;
    QHash<QString, ChapterPtr> m_known;
    QHash<QString, QString> m_moved;
    QSet<QString> m_newUrls;
};

}
