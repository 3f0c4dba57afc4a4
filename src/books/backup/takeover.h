// Files that take the place of the library's: all of them or none, however the program ends meanwhile.
//
//   Takeover takeover(Takeover::restored());
//   co_await takeover.prepare();              // … fill takeover.filesFolder()
//   co_await takeover.check();
//   co_await ComingLogins::ask(takeover.filesFolder());
//   co_await takeover.run();
#pragma once

#include "base/executors.h"

#include <QString>

namespace reader {

class Takeover {
public:
    // Where files wait that came out of a backup, and from a net disk.
    static QString restored();
    static QString received(qint64 account);

    explicit Takeover(QString folder) : m_folder(std::move(folder)) { }

    QString filesFolder() const { return m_folder + QStringLiteral("/files"); }
    // Empties the folder.
    Task<> prepare() const;
    // Throws when something is broken. What has no place in a library is dropped.
    Task<> check() const;
    // Moves the checked files in while nobody uses the library, and keeps the reading time of this device. Then what is open
    // reloads. Throws when they can't be moved: everything is as it was then.
    Task<> run() const;
    Task<> drop() const;

    // At the start, before anything reads the files: ends what was cut off.
    static void finishAll();
    // Runs work on the files while neither settings nor cookies are written. Then both are read anew.
    static Task<> whileHeld(Work work);
    // Whoever copies, replaces or deletes many of the library's files takes a turn.
    static SerialExecutor& turns();
    // Another number for each library that has come since the program began.
    static int edition();

private:
    QString m_folder;
};

}
