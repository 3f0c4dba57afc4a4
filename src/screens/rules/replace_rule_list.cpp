/*
 * Shows the replace rules in working order or reversed, with those for the open book on top, and
 * lets the user search, switch, copy, delete and export them. Keyword, order and book are kept in
 * fields, from which load builds the list anew. Out of sight the list ignores rule events and
 * makes up for it with a reload when it is shown again. Tasks that write to the store can outlive
 * the list, so after the write they reach it through a QPointer or not at all.
 */
#include "screens/rules/replace_rule_list.h"

#include "base/events.h"
#include "settings/ask_to_delete.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "store/replace_rule_dbm.h"
#include "ui/navigation/navigator.h"

namespace reader {

namespace {

const QString editPage = QStringLiteral("/mine/ruleEdit");

// A row shows the beginning of a text, on one line.
template <auto text> QString beginning(const ReplaceRule& rule) { return (rule.*text).left(200).simplified(); }

QString target(const ReplaceRule& rule)
{
    // Without the title flag a rule is shown as one for the content, whatever its other flag says.
    if (!rule.scopeTitle)
        return QStringLiteral("mine_replaceRule_scope_content");
    return rule.scopeContent ? QStringLiteral("mine_replaceRule_scope_all") : QStringLiteral("mine_replaceRule_scope_title");
}

Json toJson(const QList<ReplaceRule>& rules)
{
    Json list = Json::array();
    for (const ReplaceRule& rule : rules)
        list.push_back(rule.toJson());
    return list;
}

}

// The subscription is the last field, so the reload and the flag that its handler uses are built
// before it.
ReplaceRuleList::ReplaceRuleList()
    : m_rules {{"ruleId", &ReplaceRule::id}, {"name", beginning<&ReplaceRule::name>}, {"group", beginning<&ReplaceRule::group>},
          {"pattern", beginning<&ReplaceRule::pattern>}, {"replacement", beginning<&ReplaceRule::replacement>},
          {"scope", beginning<&ReplaceRule::scope>}, {"target", target}, {"ruleEnabled", &ReplaceRule::isEnabled},
          {"applies", [this](const ReplaceRule& rule) { return applies(rule); }}}
    , m_changes(Event::bus().on<ReplaceRuleEvent>([this](const ReplaceRuleEvent&) {
        if (m_inSight)
            m_reload.soon();
    }))
{
    m_editor.keepsSelection = true;
}

bool ReplaceRuleList::applies(const ReplaceRule& rule) const { return rule.scoped(m_scopes); }

PageTask<> ReplaceRuleList::load()
{
    // Fetched before the rules are placed: the partition below and the applies role both read
    // m_scopes.
    if (m_book)
        m_scopes = co_await Dbm::book().scopesOf(*m_book);
    QList<ReplaceRule> rules = co_await Dbm::replaceRule().gets(m_keyword);
    // Reversed before the partition, so that the book's rules lead in both orders.
    if (!m_positive)
        std::ranges::reverse(rules);
    if (m_book) {
        // Keeps the order within both parts: if B and D of A, B, C, D work on the book, the list
        // is B, D, A, C, and reversed D, B, C, A. A rule's place is decided when it is first seen
        // and then read from m_isFirst, so later loads don't move it to the other part.
        std::ranges::stable_partition(rules, [this](const ReplaceRule& rule) {
            const auto place = m_isFirst.constFind(rule.id);
            return place != m_isFirst.cend() ? *place : *m_isFirst.insert(rule.id, applies(rule));
        });
    }
    // New rows for each letter of a search would take longer than a frame.
    m_rules.setRecords(rules, true);
}

void ReplaceRuleList::setInSight(bool inSight)
{
    // Only the step from hidden to shown decides the places anew; a repeated true changes nothing.
    if (inSight && !m_inSight) {
        m_isFirst.clear();
        m_reload.now();
    }
    m_inSight = inSight;
}

void ReplaceRuleList::setBook(const BookPtr& book)
{
    m_book = book;
    // The places were decided for the previous book. Out of sight, loading is left to setInSight.
    m_isFirst.clear();
    if (m_inSight)
        m_reload.now();
}

void ReplaceRuleList::search(const QString& text)
{
    m_keyword = text;
    m_reload.now();
}

void ReplaceRuleList::toggleOrder()
{
    m_positive = !m_positive;
    emit orderChanged();
    m_reload.now();
}

void ReplaceRuleList::toggle(qint64 id, bool enabled)
{
    // Captures nothing, because captures die with the lambda while parameters live on in the
    // coroutine. If the list is destroyed during the write, self is null and only the store
    // changes.
    const auto write = [](QPointer<ReplaceRuleList> self, qint64 id, bool enabled) -> Task<> {
        if (co_await Dbm::replaceRule().toggle(id, enabled) > 0 && self)
            self->m_rules.change(id, [enabled](ReplaceRule& rule) { rule.isEnabled = enabled; });
    };
    startForUser(write(this, id, enabled), enabled ? QStringLiteral("common_enable") : QStringLiteral("common_disable"));
}

Actions ReplaceRuleList::actions(qint64 id)
{
    const int row = m_rules.rowOf(id);
    if (row < 0)
        return {};
    // A copy, since the list may be refilled before an action runs.
    const ReplaceRule rule = m_rules.records()[row];
    // A copied rule is opened with the id -1, which the edit page takes for a new one, so saving
    // adds it.
    const auto open = [](const ReplaceRule& rule) { Navigator::shared().open(editPage, QVariant::fromValue(rule)); };
    return {
        {rule.isPinned() ? "common_unpin" : "common_pin", "keep",
            [rule] { return Dbm::replaceRule().pin(rule.id, !rule.isPinned()); }},
        {"common_edit", "edit", [=] { open(rule); }},
        {"common_copy", "content_copy", [=] { open(rule.copyWith(-1)); }},
        {"common_delete", "delete",
            [this, id] {
                // Done before the removal starts, while the list still exists.
                m_rules.deselect({id});
                return Dbm::replaceRule().remove(id);
            }},
    };
}

void ReplaceRuleList::add() { Navigator::shared().open(editPage); }

Actions ReplaceRuleList::bulkActions()
{
    const bool any = m_rules.selectedCount() > 0;
    // Rules that aren't selected don't count. The lambda below keeps this answer, so the action
    // does what its label says.
    const bool enabled = std::ranges::all_of(
        m_rules.records(), [this](const ReplaceRule& rule) { return !m_rules.isSelected(rule) || rule.isEnabled; });
    return {
        {"common_delete", "delete", [this] { return removeSelected(); }, any},
        {enabled ? "common_disable" : "common_enable", enabled ? "comments_disabled" : "comment",
            [this, enabled] { return toggleSelected(!enabled); }, any},
        {"common_export", "upload", [this] { return exportSelected(); }, any},
    };
}

Task<> ReplaceRuleList::removeSelected()
{
    const QPointer self(this);
    // Taken before the question, so that the rules it counted are the ones deleted.
    const QList<qint64> ids = m_rules.selectedKeys();
    if (!co_await askToDelete(ids.size()))
        co_return;
    const auto busy = Screen::shared().busy();
    co_await Dbm::replaceRule().removeIds(ids);
    if (self)
        m_rules.deselect(ids);
    Screen::shared().toast(Trans::tr("common_completed"), ToastKind::success);
}

Task<> ReplaceRuleList::toggleSelected(bool enabled)
{
    const auto busy = Screen::shared().busy();
    // The keys are read before the wait and the list isn't touched after it, so no QPointer is
    // needed.
    co_await Dbm::replaceRule().toggleMulti(m_rules.selectedKeys(), enabled);
    Screen::shared().toast(Trans::tr("common_completed"), ToastKind::success);
}

Task<> ReplaceRuleList::exportSelected()
{
    const auto rules = co_await Dbm::replaceRule().getAllOf(m_rules.selectedKeys());
    co_await exportRecords(
        [rules] { return toJson(rules); }, QStringLiteral("import_type_rule"), QStringLiteral("mine_main_replaceRule"));
}

}
