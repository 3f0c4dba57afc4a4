// The chapters that a site lists now, beside those that the library has: whether they may take their place.
#pragma once

#include "model/book.h"

#include <QHash>

namespace reader {

class TocUpdate {
public:
    // What counts of a list, in the site's order. Of a repeated address the last place counts. Newest chapters that stand only
    // above the first one go on the list, or wait for those between.
    static QList<ChapterPtr> inPlace(const QList<ChapterPtr>& listed);
    // What can be read of it while its last pages are still to come: from the lowest number on, since what stands above may have
    // its place there. Nothing where it may count down.
    static QList<ChapterPtr> begun(QList<ChapterPtr> chapters);

    // Of the book only its place counts, which is one in the former chapters.
    TocUpdate(const BookFields& book, QList<ChapterPtr> before, QList<ChapterPtr> now);

    // Sites answer with a page about maintenance, a login, or their front page. Who has begun to read keeps the chapters.
    bool isOfBook() const;
    // None of the chapters is there any more.
    bool isAnother() const { return !m_before.isEmpty() && m_held.isEmpty(); }
    // Nor does a list take their place that lacks some of them, or has nothing new.
    bool isBetter() const;
    // Whether the pages that failed behind this list had any of the chapters.
    bool holdsEnd() const;
    // The address that each chapter had, by its present one. New ones have none.
    QHash<QString, QString> formerUrls() const;

private:
    bool lacksNoticesOnly() const;

    const qint64 m_place;
    const QList<ChapterPtr> m_before;
    const QList<ChapterPtr> m_now;
    // The places before, by those of now.
    const QHash<qsizetype, qsizetype> m_former;
    const QSet<qsizetype> m_held;
};

}
