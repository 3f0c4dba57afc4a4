// Editions of one book: closes with the one that the user picked.
#pragma once

#include "screens/search/hit_list.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

// Shows the editions passed as the page's argument and closes with the one in the pressed row. A
// missing argument gives an empty list and an empty title.
class MoreBookLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(reader::RecordModel* hits READ hits CONSTANT)

public:
    QString title() const { return m_hits.count() > 0 ? m_hits.books().first()->name : QString(); }
    HitList* hits() { return &m_hits; }
    // A row outside the list gives a null BookPtr, which ChangeSourceLogic::choose takes as no
    // choice.
    Q_INVOKABLE void press(int row) { close(QVariant::fromValue(m_hits.books().value(row))); }

protected:
    void onInit() override { m_hits.setHits(argument<QList<BookPtr>>().value_or(QList<BookPtr>())); }

private:
    HitList m_hits;
};

}
