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

#include <QJSValue>
#include <qqmlregistration.h>

namespace reader {

class FormLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool saving READ isSaving NOTIFY stateChanged)
    // A function of the page, asked before anything is saved: false when a field is wrong, which it then shows.
    Q_PROPERTY(QJSValue check READ check WRITE setCheck)

public:
    // Something has changed since it was last saved.
    bool isModified() const { return m_edits != m_savedEdits; }
    bool isSaving() const { return m_saving; }
    const QJSValue& check() const { return m_check; }
    void setCheck(const QJSValue& check) { m_check = check; }
    // The user has changed something; not for what code fills in.
    Q_INVOKABLE void touch();
    // Saves, and then closes the page with true.
    Q_INVOKABLE void commit();
    // Saves and stays.
    Q_INVOKABLE void saveOnly();

    // For whoever is about to close the window: false when nothing open has changes. Else the user is asked what becomes of the
    // topmost, and `goOn` called once its page is closed.
    static bool holdsBack(std::function<void()> goOn);

signals:
    void stateChanged();

protected:
    // Writes what was typed; says what is wrong and gives false when it can't. It also runs to its end when the page closes:
    // it takes what it needs before it waits.
    virtual Task<bool> save() = 0;
    // Asked before changes are lost.
    virtual QString leaveQuestion() const;
    bool onBack() override;

private:
    // Asks when there are changes, and calls the function once the page has closed.
    bool holds(std::function<void()> goOn);
    PageTask<bool> run();
    PageTask<> runAndClose();
    PageTask<> leave();

    QJSValue m_check;
    int m_edits = 0;
    int m_savedEdits = 0;
    bool m_saving = false;
    bool m_asking = false;
    std::function<void()> m_afterwards;
};

}
