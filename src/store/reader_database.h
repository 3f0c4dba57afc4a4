// The two files of the library. The first job checks the file, sets a corrupt one aside, and creates or upgrades its
// tables, all on the worker. Objects can be made, and their progress watched, without touching the file.
#pragma once

#include "store/database.h"
#include "store/schema.h"
#include "store/upgrade_state.h"

namespace reader::store {

class ReaderDatabase : public Database {
public:
    static constexpr int schemaVersion = kSchemaVersion;

    // True only while an upgrade runs.
    QBindable<bool> migrating() const { return &std::as_const(m_state->migrating); }
    // Keeps its children after the upgrade.
    const std::shared_ptr<MyProgress>& progress() const { return m_state->progress; }

protected:
    enum class Kind { data, content };
    // The path is asked for when the file is opened.
    ReaderDatabase(Kind kind, std::function<QString()> path)
        : ReaderDatabase(kind, std::move(path), std::make_shared<UpgradeState>())
    {
    }

private:
    ReaderDatabase(Kind kind, std::function<QString()> path, std::shared_ptr<UpgradeState> state);
    static std::unique_ptr<Connection> open(Kind kind, const QString& path, const std::shared_ptr<UpgradeState>& state);

    std::shared_ptr<UpgradeState> m_state;
};

// "reader.sqlite" in the data folder, unless another path is given.
class DataDatabase : public ReaderDatabase {
public:
    DataDatabase();
    explicit DataDatabase(const QString& path) : ReaderDatabase(Kind::data, [path] { return path; }) { }
};

class ContentDatabase : public ReaderDatabase {
public:
    explicit ContentDatabase(const QString& path) : ReaderDatabase(Kind::content, [path] { return path; }) { }
};

}
