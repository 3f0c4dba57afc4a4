// The rules that find the chapter titles of plain-text books.
#pragma once

#include "model/txt_toc_rule.h"
#include "store/database.h"

namespace reader {

class TxtTocRuleDbm {
public:
    explicit TxtTocRuleDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    Task<QList<TxtTocRule>> gets() const;
    Task<std::optional<TxtTocRule>> getBy(qint64 id) const;
    Task<QList<TxtTocRule>> getAllOf(QList<qint64> ids) const;
    Task<qint64> count() const;

    // The new rule's id.
    Task<qint64> add(TxtTocRule rule) const;
    // A rule that finds what a stored one finds stays out: the user may have renamed that one, or switched it on.
    Task<> upsertAll(QList<TxtTocRule> rules) const;
    // Under the ids that they had, by which books know them. Another rule that has one of these gets a new id.
    Task<> restoreAll(QList<TxtTocRule> rules) const;

    // These return how many rules changed.
    Task<qint64> update(TxtTocRule rule) const;
    Task<qint64> remove(qint64 id) const;
    Task<qint64> removeIds(QList<qint64> ids) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}
