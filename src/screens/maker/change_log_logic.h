// The releases of the program, as the maker lists them.
#pragma once

#include "base/reload.h"
#include "model/version_log.h"
#include "screens/maker/maker_list.h"
#include "ui/lists/record_list.h"
#include "ui/navigation/logic.h"
#include "ui/web/open_link.h"

#include <qqmlregistration.h>

namespace reader {

// Loads the maker's list of releases when the page is ready and offers it to QML as rows. m_reload
// runs load(), which fills m_logs; open() then reads the address and title of a row from the same
// records.
class ChangeLogLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    Q_PROPERTY(reader::RecordModel* logs READ logs CONSTANT)

public:
    Reload* reload() { return &m_reload; }
    RecordModel* logs() { return &m_logs; }
    // The index must be that of a listed row.
    Q_INVOKABLE void open(int index) const { openWeb(m_logs.records().at(index).url, m_logs.records().at(index).version); }

protected:
    void onReady() override { m_reload.now(); }

private:
    // The records are set after the wait, so a failed load leaves the old ones.
    PageTask<> load() { m_logs.setRecords(co_await loadMakerList<VersionLog>(NetLink::versionLogs)); }

    // A release without an intro shows its date instead.
    RecordList<VersionLog, &VersionLog::version> m_logs {{"version", &VersionLog::version},
        {"intro", [](const VersionLog& log) { return log.intro.isEmpty() ? log.date : log.intro; }}};
    Reload m_reload {this, &ChangeLogLogic::load, QStringLiteral("loading the releases")};
};

}
