// Brings a file of an older version to the current one, step by step, in one transaction. Runs on the file's worker.
#pragma once

#include "store/migrator.h"
#include "store/schema.h"
#include "store/upgrade_state.h"

namespace reader::store {

class Upgrade {
public:
    Upgrade(Connection& connection, const TableList& tables, UpgradeReport report)
        : m_connection(connection), m_migrator(connection), m_report(std::move(report)), m_tables(tables)
    {
    }
    virtual ~Upgrade() = default;

    // Upgrades from any other version. A newer build's file is taken as it is.
    void run(int from);

    void createMissingTables();

protected:
    // "data" or "content", for the log.
    virtual QString name() const = 0;
    // Each brings the file from the version in its name to the next.
    virtual void from1To2() = 0;
    virtual void from2To3() = 0;
    virtual void from3To4() = 0;
    virtual void from4To5() = 0;
    virtual void from5To6() = 0;
    virtual void from6To7() = 0;
    virtual void migrateRows(int from) { }

    Connection& m_connection;
    Migrator m_migrator;
    UpgradeReport m_report;

private:
    void acceptDowngrade(int from);
    void runSteps(int from);
    void verifySchema();

    const TableList& m_tables;
};

class DataUpgrade : public Upgrade {
public:
    using Upgrade::Upgrade;

protected:
    QString name() const override { return QStringLiteral("data"); }
    void from1To2() override;
    void from2To3() override;
    void from3To4() override;
    void from4To5() override;
    void from5To6() override;
    void from6To7() override;
    // Rewrites the rows of old books.
    void migrateRows(int from) override;
};

class ContentUpgrade : public Upgrade {
public:
    using Upgrade::Upgrade;

protected:
    QString name() const override { return QStringLiteral("content"); }
    void from1To2() override;
    void from2To3() override { m_report.setValue(2, 1); }
    void from3To4() override;
    void from4To5() override { m_report.setValue(4, 1); }
    void from5To6() override { m_report.setValue(5, 1); }
    void from6To7() override { m_report.setValue(6, 1); }
};

}
