/*
 * Brings a database to kSchemaVersion: missing tables are created, the numbered steps run in
 * order, then rows are rewritten and the columns compared with the model. All of that shares one
 * transaction, with foreign keys off around it. A file with a higher version takes another path,
 * which restores columns and lowers the stored version without running steps.
 */
#include "store/upgrade.h"

namespace reader::store {

void Upgrade::createMissingTables()
{
    for (const auto* table : m_tables)
        m_connection.execute(Sql(table->createStatement()));
}

void Upgrade::run(int from)
{
    if (from > kSchemaVersion)
        return acceptDowngrade(from);

    m_report.begin();
    m_report.riseTo(0, 1);
    // Runs on success and on failure alike. The exception is caught here because one that left the
    // guard's destructor would end the program.
    const auto finish = qScopeGuard([this] {
        try {
            m_connection.execute("PRAGMA foreign_keys = ON");
        } catch (const std::exception& error) {
            qWarning().noquote() << "--> restore foreign_keys failed: " + QByteArray(error.what());
        }
        m_report.end();
    });
    m_connection.execute("PRAGMA foreign_keys = OFF");
    m_connection.transaction([&] {
        createMissingTables();
        m_report.setValue(0, 1);
        runSteps(from);
        migrateRows(from);
        verifySchema();
    });
}

void Upgrade::acceptDowngrade(int from)
{
    qInfo().noquote() << QStringLiteral("--> [db] accept downgrade %1 -> %2, skip migration steps").arg(from).arg(kSchemaVersion);
    createMissingTables();
    for (const auto* table : m_tables) {
        // A table that fails is logged, and the others still get their turn.
        try {
            m_migrator.restoreColumns(*table);
        } catch (const std::exception& error) {
            qWarning().noquote() << "restoreColumns error: " + table->name + ": " + error.what();
        }
    }
    verifySchema();
    m_connection.execute(Sql("PRAGMA user_version = " + QByteArray::number(kSchemaVersion)));
}

void Upgrade::runSteps(int from)
{
    struct Step {
        const char* name;
        void (Upgrade::*run)();
    };
    static constexpr Step steps[] = {{"from1To2", &Upgrade::from1To2}, {"from2To3", &Upgrade::from2To3},
        {"from3To4", &Upgrade::from3To4}, {"from4To5", &Upgrade::from4To5}, {"from5To6", &Upgrade::from5To6},
        {"from6To7", &Upgrade::from6To7}};

    for (int version = from; version < kSchemaVersion; ++version) {
        if (version < 1)
            throw Error(QStringLiteral("Unknown migration from %1").arg(version));
        // Entry 0 leads from version 1 to 2, so a file at 3 starts with steps[2], from3To4, and is
        // then marked as 4. Raising kSchemaVersion needs a new entry here, or the index runs past
        // the end.
        const auto& step = steps[version - 1];
        const auto line = QStringLiteral("--> [%1] %2 : ").arg(name(), QString::fromLatin1(step.name));
        qInfo().noquote() << line + "begin";
        (this->*step.run)();
        qInfo().noquote() << line + "end";
        m_connection.execute(Sql("PRAGMA user_version = " + QByteArray::number(version + 1)));
    }
}

// Differences are only logged; they don't undo the upgrade.
void Upgrade::verifySchema()
{
    QByteArrayList missing;
    for (const auto* table : m_tables) {
        for (const auto& column : table->columns) {
            if (!m_migrator.columnExists(*table, column.name))
                missing.append(table->name + '.' + column.name);
        }
    }
    if (!missing.isEmpty())
        qWarning().noquote() << "--> 数据库迁移后结构与模型不一致: " + missing.join(", ");
}

}
