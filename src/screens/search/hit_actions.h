// What one can do with a hit of a search. The search rests while the user looks at the book.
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
    explicit HitActions(Searcher& searcher) : m_searcher(&searcher) { }

    Q_INVOKABLE QList<reader::Action> of(const QVariant& hit) const;
    // Shows the book's details.
    Q_INVOKABLE void open(const QVariant& hit) const;

private:
    QPointer<Searcher> m_searcher;
};

}
