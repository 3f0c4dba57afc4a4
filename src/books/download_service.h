// The downloads as the user meets them: adding, stopping and clearing them, and what becomes of a finished file.
#pragma once

#include "books/clear_range.h"
#include "books/file_downloader.h"

#include <QObject>

namespace reader {

class DownloadService : public QObject {
    Q_OBJECT

public:
    static DownloadService& shared();
    DownloadService();

    Task<> loadRecords() { return m_downloader.start(); }
    // The tasks of the chosen status, or all.
    QList<DownTaskPtr> elements() const;
    std::optional<DownStatus> statusFilter() const { return m_statusFilter; }
    void setStatusFilter(std::optional<DownStatus> status);

    // Without a name the file is called as the address ends. What was loaded before comes anew under its old name. False for an
    // address on its way. `isChosen`: the user has given the address; a list behind any other asks before it replaces anything.
    Task<bool> download(QString url, QString fileName = {}, bool isChosen = false);
    // Pauses what runs, resumes what was paused, and begins anew with the rest.
    Task<> processTask(DownTaskPtr task);

    // These delete the files, too.
    Task<> remove(DownTaskPtr task);
    // Removes all tasks that are listed under the same date.
    Task<> clearDay(DownTaskPtr task);
    Task<> clear(ClearRange range);

    // Into the library. A file of an unknown kind can be given another name first. Without `confirm` nothing is asked.
    Task<> importDownloaded(DownTaskPtr task, bool confirm = true);

signals:
    // The list of tasks is another one.
    void changed();
    void taskChanged(const reader::DownTaskPtr& task);

private:
    void update(const DownTaskPtr& task);
    Task<bool> importAndTell(DownTaskPtr task);
    Task<> openPage(DownTaskPtr task);
    Task<> removeRecords(QList<DownTaskPtr> tasks);

    FileDownloader m_downloader;
    // Feeds that pages have named.
    QSet<QString> m_named;
    std::optional<DownStatus> m_statusFilter;
};

namespace DownTaskExt {
// The date under which the task is listed: the day in the first week, then the month, and in the end the year.
QString groupTitle(const DownTask& task, const QDateTime& now = QDateTime::currentDateTime());
// "3 MB/s", "400 kB/s".
QString networkSpeedAsString(const DownTask& task);
}

}
