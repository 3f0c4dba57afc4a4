// What one can do with a hit of a search. It pauses the search, which goes on when the user is back.
#pragma once

#include "books/searcher.h"
#include "ui/actions/action.h"

#include <QVariant>
#include <qqmlregistration.h>

namespace reader {

class HitActions : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    explicit HitActions(Searcher& searcher) : m_searcher(&searcher)
    {
        connect(&searcher, &Searcher::sourceDropped, this, &HitActions::sourceDropped);
    }

    Q_INVOKABLE QList<reader::Action> of(const QVariant& hit);
    // Shows the book's details.
    Q_INVOKABLE void open(const QVariant& hit) const;

signals:
    // Its hits have gone from the search.
    void sourceDropped(const QString& origin);

private:
    QPointer<Searcher> m_searcher;
};

}
