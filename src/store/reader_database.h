// The two files of the library. The first job checks the file, sets a corrupt one aside, and creates or upgrades its
// tables, all on the worker. Objects can be made, and their progress watched, without touching the file.
#pragma once

#include "store/database.h"

#include <QProperty>

namespace reader {
class MyProgress;
}

namespace reader::store {

// What the screen follows while the file is upgraded. Belongs to the interface thread.
struct UpgradeState {
    UpgradeState();
    QProperty<bool> migrating {false};
    std::shared_ptr<MyProgress> progress;
};

class ReaderDatabase : public Database {
public:
    static constexpr int schemaVersion = 7;

    // True only while an upgrade runs.
    const QProperty<bool>& migrating() const { return m_state->migrating; }
    // Keeps its children after the upgrade.
    const std::shared_ptr<MyProgress>& progress() const { return m_state->progress; }

protected:
    enum class Kind { data, content };
    ReaderDatabase(Kind kind, const QString& path) : ReaderDatabase(kind, path, std::make_shared<UpgradeState>()) { }

private:
    ReaderDatabase(Kind kind, const QString& path, std::shared_ptr<UpgradeState> state);

    std::shared_ptr<UpgradeState> m_state;
};

// "reader.sqlite" in the data folder, or another file of its kind.
class DataDatabase : public ReaderDatabase {
public:
    DataDatabase();
    explicit DataDatabase(const QString& path) : ReaderDatabase(Kind::data, path) { }
};

class ContentDatabase : public ReaderDatabase {
public:
    explicit ContentDatabase(const QString& path) : ReaderDatabase(Kind::content, path) { }
};

}
