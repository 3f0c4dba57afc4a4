/*
 * Reads and changes the rules in role_rules, which are told apart by a text id. add, upsertAll and
 * mergeAll pass their rules through fillId first, because an id made from the content lets the
 * same rule be recognised when it comes again. update, toggle and remove expect the id of a stored
 * rule. Writes are announced with a RoleRuleEvent, by addDefaults only when it has filled the
 * table.
 */
#include "store/role_rule_dbm.h"

#include "base/string_ext.h"
#include "store/merge.h"
#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

void fillId(RoleRule& rule)
{
    // A rule with the name A, the group B and the regex C gets the MD5 of "A|B|C". An id that is
    // there already stays.
    if (rule.id.isEmpty())
        rule.id = StringExt::md5Code(QStringList {rule.name, rule.group, rule.regex}.join('|'));
}

}

Task<QList<RoleRule>> RoleRuleDbm::gets(QString keyword, QStringList bookNames) const
{
    std::vector<Sql> terms;
    if (!bookNames.isEmpty())
        terms.emplace_back("scope IN ? OR scope = ''", bookNames);
    if (!keyword.isEmpty()) {
        const QString text = u'%' + keyword + u'%';
        terms.emplace_back("name LIKE ? OR \"group\" LIKE ? OR speaker_name LIKE ?", text, text, text);
    }
    // An empty scope sorts lowest, so descending order puts a book's own rules before the general
    // ones. Without book names, the scope doesn't limit the result.
    return m_database->run(
        [=](Connection& c) { return c.select(tables::roleRules, where(allOf(terms)) + orderBy("scope DESC, id")); });
}

Task<qint64> RoleRuleDbm::count() const
{
    return m_database->run([](Connection& c) { return c.countX(tables::roleRules); });
}

Task<qint64> RoleRuleDbm::add(RoleRule rule) const
{
    fillId(rule);
    return m_database->run([=](Connection& c) { return c.insert(tables::roleRules, rule); }, RoleRuleEvent {});
}

Task<> RoleRuleDbm::upsertAll(QList<RoleRule> rules) const
{
    std::ranges::for_each(rules, fillId);
    return m_database->run([=](Connection& c) { c.insertOrReplace(tables::roleRules, rules); }, RoleRuleEvent {});
}

Task<> RoleRuleDbm::mergeAll(QList<RoleRule> rules) const
{
    std::ranges::for_each(rules, fillId);
    // The voice's id and name move together, so that a name doesn't end up beside the id of
    // another voice. An empty stored id means that there is no choice to keep, and the incoming
    // voice stays.
    const auto keep = [](RoleRule& rule, const RoleRule& stored) {
        rule.activate = stored.activate;
        if (!stored.speakerId.isEmpty()) {
            rule.speakerId = stored.speakerId;
            rule.speakerName = stored.speakerName;
        }
        if (!stored.customSpeakerId.isEmpty()) {
            rule.customSpeakerId = stored.customSpeakerId;
            rule.customSpeakerName = stored.customSpeakerName;
        }
    };
    return m_database->run(
        [=](Connection& c) {
            merge(c, tables::roleRules, rules, [](const RoleRule& rule) { return where("id = ?", rule.id); }, keep);
        },
        RoleRuleEvent {});
}

Task<> RoleRuleDbm::addDefaults() const
{
    // Counting and inserting share one job, whose result decides about the event afterwards. A
    // table with even a single rule is left as it is.
    const auto isEmpty = co_await m_database->run([defaults = RoleRule::defaults()](Connection& c) {
        const auto isEmpty = c.countX(tables::roleRules) == 0;
        if (isEmpty)
            c.insert(tables::roleRules, defaults);
        return isEmpty;
    });
    if (isEmpty)
        Event::bus().fire(RoleRuleEvent {});
}

Task<qint64> RoleRuleDbm::update(RoleRule rule) const
{
    // Doesn't call fillId: a rule keeps its id even when its name, group or regex has changed.
    return m_database->run([=](Connection& c) { return c.replace(tables::roleRules, rule); }, RoleRuleEvent {});
}

Task<qint64> RoleRuleDbm::toggle(QString id, bool activate) const
{
    return m_database->execute({"UPDATE role_rules SET activate = ? WHERE id = ?", activate, id}, RoleRuleEvent {});
}

Task<qint64> RoleRuleDbm::remove(QString id) const
{
    return m_database->execute({"DELETE FROM role_rules WHERE id = ?", id}, RoleRuleEvent {});
}

}
