// The rules that give the roles of read-aloud their voices.
#pragma once

#include "model/role_rule.h"
#include "store/database.h"

namespace reader {

class RoleRuleDbm {
public:
    explicit RoleRuleDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    // With the names of a book its own rules, and after them those for every book.
    Task<QList<RoleRule>> gets(QString keyword = {}, QStringList bookNames = {}) const;
    Task<qint64> count() const;

    // The new row's id. A rule without an id gets one from its name, group and pattern; fails when there is one already.
    Task<qint64> add(RoleRule rule) const;
    // In place of those with the same ids.
    Task<> upsertAll(QList<RoleRule> rules) const;
    // Adds rules from somebody's list: stored ones keep the voices that the user has given them, and whether they are on.
    Task<> mergeAll(QList<RoleRule> rules) const;
    // Fills an empty table with the presets.
    Task<> addDefaults() const;

    // These return how many rules changed.
    Task<qint64> update(RoleRule rule) const;
    Task<qint64> toggle(QString id, bool activate) const;
    Task<qint64> remove(QString id) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}
