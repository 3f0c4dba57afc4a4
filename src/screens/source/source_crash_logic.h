// Warns of the sources whose search the last program didn't survive; the user can switch them off, delete or export them.
// Closed by its button it forgets them, otherwise the next start warns again.
#pragma once

#include "screens/source/source_list.h"
#include "ui/lists/list_editor.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

// Ends when the dialog is closed. Shows nothing for no sources.
Task<> showSourceCrashDialog(QList<SourceFace> sources);

class SourceCrashLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(reader::ListEditor* editor READ editor CONSTANT)

public:
    explicit SourceCrashLogic(const QList<SourceFace>& sources) { m_list.setRecords(sources); }

    SourceList* list() { return &m_list; }
    ListEditor* editor() { return &m_editor; }

    Q_INVOKABLE void toggle(const QString& url, bool enabled) { m_list.toggle(url, enabled); }
    Q_INVOKABLE void remove(const QString& url);
    Q_INVOKABLE void disableAll();
    Q_INVOKABLE void exportAll();
    Q_INVOKABLE void forget();

private:
    QStringList urls() const;

    SourceList m_list;
    ListEditor m_editor {m_list, [] { return Actions(); }};
};

}
