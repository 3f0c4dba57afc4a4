// The editions of one book that a search has found, each from a source of its own.
#pragma once

#include "screens/search/hit_actions.h"
#include "screens/search/hit_list.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class MoreResultLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(reader::RecordModel* hits READ hits CONSTANT)
    Q_PROPERTY(reader::HitActions* actions READ actions CONSTANT)

public:
    QString title() const;
    HitList* hits() { return &m_hits; }
    HitActions* actions() { return m_actions.get(); }
    Q_INVOKABLE void press(int row) const { m_actions->open(QVariant::fromValue(m_hits.books().value(row))); }

protected:
    void onInit() override;

private:
    HitList m_hits;
    // Of the search behind the page it came from; one of its own when there is none.
    Searcher m_own;
    std::unique_ptr<HitActions> m_actions;
};

}
