// The downloads, of one status or all, under the dates on which they began.
#pragma once

#include "base/reload.h"
#include "books/download_service.h"
#include "ui/lists/record_list.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class DownloadLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::RecordModel* tasks READ tasks CONSTANT)
    Q_PROPERTY(QVariantList periods MEMBER m_periods NOTIFY changed)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    // The statuses that one can choose; the first one is none in particular. The choice outlasts the page.
    Q_PROPERTY(QStringList tabs READ tabs CONSTANT)
    Q_PROPERTY(int tab READ tab WRITE changeTab NOTIFY changed)

public:
    DownloadLogic();

    RecordModel* tasks() { return &m_tasks; }
    Reload* reload() { return &m_reload; }
    static QStringList tabs();
    int tab() const;
    void changeTab(int tab);

    // Asks for an address.
    Q_INVOKABLE void add();
    // These take the id of the task.
    Q_INVOKABLE void process(const QString& id);
    Q_INVOKABLE void remove(const QString& id);
    Q_INVOKABLE void importDownloaded(const QString& id);
    Q_INVOKABLE void copyToClipboard(const QString& id);
    // By the key of a period.
    Q_INVOKABLE void clearDay(const QString& key);
    Q_INVOKABLE void clear(int range);

signals:
    void changed();

protected:
    void onReady() override;

private:
    PageTask<> load();
    void show();
    DownTaskPtr task(const QString& id) const { return m_tasks.records().value(m_tasks.rowOf(id)); }

    DownloadService& m_service = DownloadService::shared();
    QVariantList m_periods;
    RecordList<DownTaskPtr, &DownTaskFields::id> m_tasks;
    Reload m_reload {this, &DownloadLogic::load, QStringLiteral("loading the downloads")};
};

}
