// What the book sources find for a keyword. Its tag is the keyword.
#pragma once

#include "screens/search/hit_actions.h"
#include "screens/search/search_run.h"
#include "screens/search/web_search.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class ResultLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString keyword READ tag CONSTANT)
    Q_PROPERTY(reader::SearchRun* run READ run CONSTANT)
    Q_PROPERTY(reader::HitActions* actions READ actions CONSTANT)
    Q_PROPERTY(reader::WebSearch* web READ web CONSTANT)
    // The hits are shown by their covers.
    Q_PROPERTY(bool grid READ isGrid WRITE setGrid NOTIFY gridChanged)

public:
    SearchRun* run() { return &m_run; }
    HitActions* actions() { return &m_actions; }
    WebSearch* web() { return &m_web; }
    bool isGrid() const;
    void setGrid(bool grid);

    // The book, or all that the row stands for.
    Q_INVOKABLE void press(int row);

signals:
    void gridChanged();

protected:
    void onInit() override;
    void onReady() override;

private:
    SearchRun m_run;
    HitActions m_actions {m_run.searcher()};
    WebSearch m_web;
};

}
