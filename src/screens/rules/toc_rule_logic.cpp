/*
 * Shows the stored rules and keeps at most one of them as the choice, while the user edits,
 * copies, deletes or exports them. Opening settles the choice first, from the ruleId parameter or
 * else from the preference; then the list is loaded, and loaded again after a rule event. The
 * choice is a bare id in m_chosen, apart from the records, so a reload leaves it alone.
 */
#include "screens/rules/toc_rule_logic.h"

#include "base/events.h"
#include "settings/ask_to_delete.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/txt_toc_rule_dbm.h"
#include "ui/dialogs/import_dialog.h"
#include "ui/navigation/navigator.h"

namespace reader {

namespace {

const QString editPage = QStringLiteral("/mine/txtTocRuleEdit");

// Begins as an array so that an empty list of rules still gives an array.
Json toJson(const QList<TxtTocRule>& rules)
{
    Json list = Json::array();
    for (const TxtTocRule& rule : rules)
        list.push_back(rule.toJson());
    return list;
}

}

// The pattern in a row is a one-line excerpt: its first 200 characters, with line breaks and runs
// of blanks turned into single blanks.
TocRuleLogic::TocRuleLogic()
    : m_rules {{"ruleId", &TxtTocRule::id}, {"name", &TxtTocRule::name},
          {"pattern", [](const TxtTocRule& rule) { return rule.rule.left(200).simplified(); }}}
{
    m_editor.keepsSelection = true;
}

Actions TocRuleLogic::menu()
{
    return {
        {"mine_txtTocRule_add", "add_circle", [] { Navigator::shared().open(editPage); }},
        {"common_import", "download", [] { ImportDialog::open({ImportType::txtTocRule}); }},
    };
}

void TocRuleLogic::onInit()
{
    bool isNumber = false;
    m_chosen = parameter(QStringLiteral("ruleId")).value_or(QString()).toLongLong(&isNumber);
    // A missing parameter, text that is no number and a negative id all mean the preferred rule.
    // "7" picks rule 7, "-1" falls back to the preference.
    m_isDefault = !isNumber || m_chosen < 0;
    if (m_isDefault)
        m_chosen = PrefsOther::txtRuleId();
}

void TocRuleLogic::onReady()
{
    m_reload.now();
    follow<TxtTocRuleEvent>([this](const TxtTocRuleEvent&) { m_reload.soon(); });
}

bool TocRuleLogic::onBack()
{
    close(m_chosen);
    return true;
}

PageTask<> TocRuleLogic::load() { m_rules.setRecords(co_await Dbm::txtTocRule().gets()); }

void TocRuleLogic::choose(qint64 id)
{
    m_chosen = id == m_chosen ? -1 : id;
    // A choice made for the caller stays out of the preference and only goes back through close().
    if (m_isDefault)
        PrefsOther::txtRuleId.set(m_chosen);
    emit chosenChanged();
}

Actions TocRuleLogic::actions(qint64 id)
{
    const int row = m_rules.rowOf(id);
    if (row < 0)
        return {};
    // The actions run later, when a reload may have replaced the records, so they hold a copy and
    // not a reference.
    const TxtTocRule rule = m_rules.records()[row];
    const auto edit = [](const TxtTocRule& rule) { Navigator::shared().open(editPage, QVariant::fromValue(rule)); };
    return {
        {"common_edit", "edit", [=] { edit(rule); }},
        {"common_copy", "content_copy", [=] { edit(rule.copyWith(-1)); }},
        {"common_delete", "delete",
            [this, id] {
                m_rules.deselect({id});
                return Dbm::txtTocRule().remove(id);
            }},
    };
}

Actions TocRuleLogic::bulkActions()
{
    const bool any = m_rules.selectedCount() > 0;
    return {
        {"common_delete", "delete", [this] { return removeSelected(); }, any},
        {"common_export", "upload", [this] { return exportSelected(); }, any},
    };
}

Task<> TocRuleLogic::removeSelected()
{
    const QPointer self(this);
    // Taken before the question, so that the rules removed are the ones it counted, even if the
    // selection changes meanwhile.
    const QList<qint64> ids = m_rules.selectedKeys();
    if (!co_await askToDelete(ids.size()))
        co_return;
    const auto busy = Screen::shared().busy();
    co_await Dbm::txtTocRule().removeIds(ids);
    // The page may have closed during the waits; the removal goes on without it, but its selection
    // must not be touched then.
    if (self)
        m_rules.deselect(ids);
    Screen::shared().toast(Trans::tr("common_completed"), ToastKind::success);
}

Task<> TocRuleLogic::exportSelected()
{
    // Nothing after this wait uses the page: the function that builds the JSON carries its own
    // copy of the rules.
    const auto rules = co_await Dbm::txtTocRule().getAllOf(m_rules.selectedKeys());
    co_await exportRecords(
        [rules] { return toJson(rules); }, QStringLiteral("import_type_txtTocRule"), QStringLiteral("mine_main_txtTocRule"));
}

}
