// Which sources a search asks when it is limited to chosen ones: single sources, and whole groups.
#pragma once

#include "base/reload.h"
#include "screens/source/source_list.h"
#include "settings/prefs_other.h"
#include "ui/groups/common_group_logic.h"
#include "ui/lists/list_editor.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class ChooseSourceLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    // The sources that are selected in the editor are the chosen ones.
    Q_PROPERTY(reader::ListEditor* editor READ editor CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    Q_PROPERTY(reader::CommonGroupLogic* groups READ groups CONSTANT)
    Q_PROPERTY(bool onlySelected MEMBER m_onlySelected WRITE setOnlySelected NOTIFY onlySelectedChanged)

public:
    SourceList* list() { return &m_list; }
    ListEditor* editor() { return &m_editor; }
    CommonGroupLogic* groups() { return &m_groups; }
    Reload* reload() { return &m_reload; }
    void setOnlySelected(bool only);
    Q_INVOKABLE void search(const QString& text);
    Q_INVOKABLE void toggle(const QString& url, bool enabled) { m_list.toggle(url, enabled); }
    // Stores the choice and closes the page.
    Q_INVOKABLE void confirm();

signals:
    void onlySelectedChanged();

protected:
    void onInit() override;
    void onReady() override { m_reload.now(); }

private:
    PageTask<> load();

    SourceList m_list;
    ListEditor m_editor {m_list, [] { return Actions(); }};
    CommonGroupLogic m_groups {CommonGroupAdapter::sources(), PrefsOther::selectedSourceGroups()};
    QString m_keyword;
    bool m_onlySelected = false;
    Reload m_reload {this, &ChooseSourceLogic::load, QStringLiteral("loading the sources")};
};

}
