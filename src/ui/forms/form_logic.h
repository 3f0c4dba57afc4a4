// A page on which the user edits something: saves once at a time, and asks before changes are lost.
//
//   class RuleEditLogic : public FormLogic {
//       Q_PROPERTY(QString name MEMBER m_name WRITE setName NOTIFY changed)    // its setter calls touch()
//   protected:
//       Task<bool> save() override { return write(m_rule); }
//   };
#pragma once

#include "base/page_task.h"
#include "ui/navigation/logic.h"

namespace reader {

class FormLogic : public Logic {
    Q_OBJECT
    Q_PROPERTY(bool saving READ isSaving NOTIFY stateChanged)

public:
    // Something has changed since it was last saved.
    bool isModified() const { return m_edits != m_savedEdits; }
    bool isSaving() const { return m_saving; }
    // The user has changed something; not for what code fills in.
    Q_INVOKABLE void touch();
    // Saves, and then closes the page with true.
    Q_INVOKABLE void commit();
    // Saves and stays.
    Q_INVOKABLE void saveOnly();

signals:
    void stateChanged();

protected:
    // Writes what was typed; says what is wrong and gives false when it can't. It also runs to its end when the page closes:
    // it takes what it needs before it waits.
    virtual Task<bool> save() = 0;
    // Asked before changes are lost; empty for not at all.
    virtual QString leaveQuestion() const { return {}; }
    bool onBack() override;

private:
    PageTask<bool> run();
    PageTask<> runAndClose();
    PageTask<> leave();

    int m_edits = 0;
    int m_savedEdits = 0;
    bool m_saving = false;
    bool m_asking = false;
};

}
