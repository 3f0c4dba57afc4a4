// Finds the sources of one website, lets the user choose which of them stay, and deletes the others.
#pragma once

#include "base/reload.h"
#include "screens/source/source_list.h"
#include "ui/lists/list_editor.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class MergeSourceLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    // The sources that are selected in the editor stay.
    Q_PROPERTY(reader::ListEditor* editor READ editor CONSTANT)
    // How many sources stand side by side.
    Q_PROPERTY(int columns MEMBER m_columns NOTIFY loaded)
    // The sources of one website stand together in the list. A line has the `first` row that it shows, and their `count`; a
    // website's first line has its `host`, too.
    Q_PROPERTY(QVariantList lines READ lines NOTIFY loaded)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    // How many sources there are, stay and go.
    Q_PROPERTY(QString statistic READ statistic NOTIFY changed)
    // Quick ways to choose the sources.
    Q_PROPERTY(QList<reader::Action> rules READ rules CONSTANT)

public:
    MergeSourceLogic();

    SourceList* list() { return &m_list; }
    ListEditor* editor() { return &m_editor; }
    QVariantList lines() const;
    Reload* reload() { return &m_reload; }
    QString statistic() const;
    Actions rules();
    Q_INVOKABLE void toggle(const QString& url, bool enabled) { m_list.toggle(url, enabled); }
    Q_INVOKABLE void confirm();

signals:
    void changed();
    void loaded();

protected:
    void onReady() override { m_reload.now(); }

private:
    using Sources = QList<SourceFace>;
    // Keeps the best source of each group; of equal ones the first stays.
    void keepBest(const std::function<qint64(const SourceFace&)>& rank);
    void keepEnabled();
    PageTask<> load();
    PageTask<> removeOthers();

    SourceList m_list;
    QList<Sources> m_groups;
    int m_columns = 1;
    ListEditor m_editor {m_list, [] { return Actions(); }};
    Reload m_reload {this, &MergeSourceLogic::load, QStringLiteral("loading the duplicate sources")};
};

}
