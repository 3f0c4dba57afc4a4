// Finds the sources of one website, lets the user choose which of them stay, and deletes the others.
#pragma once

#include "base/reload.h"
#include "screens/source/source_list.h"
#include "ui/lists/list_editor.h"
#include "ui/navigation/logic.h"

namespace reader {

class MergeSourceLogic : public Logic {
    Q_OBJECT
    // The selected ones stay.
    Q_PROPERTY(reader::ListEditor* editor READ editor CONSTANT)
    // The sources of one website stand together in the list: its `host`, the `first` row and their `count`.
    Q_PROPERTY(QVariantList groups READ groups NOTIFY loaded)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    // How many there are, stay and go.
    Q_PROPERTY(QString statistic READ statistic NOTIFY changed)
    // Quick ways to choose.
    Q_PROPERTY(QList<reader::Action> rules READ rules CONSTANT)

public:
    MergeSourceLogic();

    SourceList* list() { return &m_list; }
    ListEditor* editor() { return &m_editor; }
    QVariantList groups() const;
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
    // In each group; of equal ones the first stays.
    void keepBest(const std::function<qint64(const SourceFace&)>& rank);
    void keepEnabled();
    PageTask<> load();
    PageTask<> removeOthers();

    SourceList m_list;
    QList<Sources> m_groups;
    ListEditor m_editor {m_list, [] { return Actions(); }};
    Reload m_reload {this, &MergeSourceLogic::load, QStringLiteral("loading the duplicate sources")};
};

}
