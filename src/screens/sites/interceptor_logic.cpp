/*
 * Lists the rules for links and runs the dialog that adds or changes one. A rule is known by its
 * pattern, in the list and in the store alike. No events are followed here, so openDialog() and
 * write() start m_reload themselves when they are done. The dialog's logic works on its own copy
 * of the rule, which reaches the store in save().
 */
#include "screens/sites/interceptor_logic.h"

#include "base/reg_exps.h"
#include "base/user_action.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/interceptor_dbm.h"
#include "ui/navigation/navigator.h"

namespace reader {

PageTask<> InterceptorLogic::load() { m_rules.setRecords(co_await Dbm::interceptor().gets()); }

void InterceptorLogic::add() { start(openDialog({}), QStringLiteral("adding a rule for links")); }

void InterceptorLogic::edit(const QString& pattern)
{
    if (const int row = m_rules.rowOf(pattern); row >= 0)
        start(openDialog(m_rules.records()[row]), QStringLiteral("changing a rule for links"));
}

PageTask<> InterceptorLogic::openDialog(std::optional<Interceptor> rule)
{
    Overlay overlay {QStringLiteral("Screens/InterceptorDialog.qml")};
    overlay.logic = std::make_unique<InterceptorEditLogic>(std::move(rule));
    co_await Navigator::shared().show(Route::Dialog, std::move(overlay));
    m_reload.now();
}

void InterceptorLogic::toggle(const QString& pattern)
{
    const int row = m_rules.rowOf(pattern);
    if (row < 0)
        return;
    // Anything below 1 counts as off, so 0 becomes 1, and 1 becomes 0.
    const qint64 enabled = m_rules.records()[row].enabled < 1 ? 1 : 0;
    startForUser(write(Dbm::interceptor().update({pattern, enabled}, pattern)), u"common_enable"_qs);
}

void InterceptorLogic::remove(const QString& pattern)
{
    startForUser(write(Dbm::interceptor().remove(pattern)), u"common_delete"_qs);
}

PageTask<> InterceptorLogic::write(Task<qint64> task)
{
    // If the task throws, the list isn't loaded again.
    co_await std::move(task);
    m_reload.now();
}

// m_rule is filled from m_before, which therefore has to be declared first. A new rule starts with
// an empty pattern and switched on.
InterceptorEditLogic::InterceptorEditLogic(std::optional<Interceptor> rule)
    : m_before(std::move(rule))
    , m_rule(m_before.value_or(Interceptor {{}, 1}))
{
}

QString InterceptorEditLogic::title() const { return Trans::tr(m_before ? "mine_interceptor_edit" : "mine_interceptor_add"); }

void InterceptorEditLogic::setPattern(const QString& pattern)
{
    m_rule.regex = pattern;
    emit changed();
    touch();
}

void InterceptorEditLogic::setActive(bool active)
{
    m_rule.enabled = active;
    emit changed();
    touch();
}

QString InterceptorEditLogic::problemOf(const QString& pattern)
{
    if (pattern.isEmpty())
        return Trans::tr("form_urlIsRequired");
    return RegExps::url().hasMatch(pattern) ? QString() : Trans::tr("form_invalidUrl");
}

Task<bool> InterceptorEditLogic::save()
{
    // A copy, since the form could change m_rule during the waits. The stored rule is sought by
    // its old pattern, as the user may have changed it; if no row was updated, the rule is added.
    const Interceptor rule = m_rule;
    // The rule may be gone meanwhile.
    if (!m_before || co_await Dbm::interceptor().update(rule, m_before->regex) == 0)
        co_await Dbm::interceptor().add(rule);
    co_return true;
}

}
