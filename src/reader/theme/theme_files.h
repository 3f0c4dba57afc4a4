// The folder of the themes. What is read, written and deleted there happens on the pool, one after another in the order in which
// it was asked for: no older state wins, and what was deleted doesn't come back.
#pragma once

#include "base/executors.h"
#include "reader/theme/reader_theme.h"

#include <QHash>
#include <QTimer>

namespace reader {

class ThemeFiles {
public:
    static ThemeFiles& shared();

    // Sorted by their ids, with the changes that wait to be written. Of two with one id the first file counts.
    Task<QList<ReaderThemePtr>> read();
    // Writes the theme a second after the last change, into the file from which it was read.
    void save(const ReaderThemePtr& theme);
    // Writes at once what waits; ends when it is there.
    Task<> flush();
    // Deletes each file that holds the theme.
    Task<> remove(QString id);

private:
    ThemeFiles();
    // Ends when the job is done, after those before it.
    Task<> run(std::function<void()> job);

    QHash<QString, ReaderThemePtr> m_waiting;
    QTimer m_rest;
    SerialExecutor m_queue;
};

}
