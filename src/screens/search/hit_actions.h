// What one can do with a hit of a search. It pauses the search, which goes on when the user is back.
#pragma once

#include "base/page_task.h"
#include "books/searcher.h"

#include <QVariant>

namespace reader {

class HitActions : public QObject {
    Q_OBJECT
    // {key, symbol} each; the key is its text's too.
    Q_PROPERTY(QVariantList actions READ actions CONSTANT)

public:
    explicit HitActions(Searcher& searcher) : m_searcher(&searcher) { }

    static QVariantList actions();
    // Shows the book's details.
    Q_INVOKABLE void open(const QVariant& hit) const;
    Q_INVOKABLE void run(const QString& key, const QVariant& hit);

signals:
    // Its hits have gone from the search.
    void sourceDropped(const QString& origin);

private:
    PageTask<> deleteSource(BookPtr hit);

    QPointer<Searcher> m_searcher;
};

}
