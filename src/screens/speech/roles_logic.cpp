/*
 * Lists the roles that fit the keyword and the book being heard, and lets the user switch, edit,
 * delete and export them. Writes go to the store and don't touch the list: RoleRuleEvent brings
 * the reload that shows them. Pages for one role are opened with the name of the heard book.
 */
#include "screens/speech/roles_logic.h"

#include "base/events.h"
#include "base/user_action.h"
#include "settings/ask_to_delete.h"
#include "settings/prefs_read_control.h"
#include "speech/tts_service.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "store/role_rule_dbm.h"
#include "ui/dialogs/import_dialog.h"
#include "ui/navigation/navigator.h"

namespace reader {

namespace {

const auto editPage = QStringLiteral("/speech/role");

// Rules are matched to books by name, as these came.
QString bookName()
{
    // Null while nothing is heard, which gives an empty name.
    const BookPtr book = TtsService::shared().book();
    return book ? book->name : QString();
}

RouteParameters book() { return {{QStringLiteral("book"), bookName()}}; }

// The voice that is in force: a role has one beside the desktop's voices, and one beside all others.
QString speakerOf(const RoleRule& role)
{
    // The narrator's voice decides: while it is one of the system's, speakerName is shown,
    // otherwise customSpeakerName.
    const auto narrator = TtsVoice::fromJson(Json(PrefsReadControl::speechVoice()));
    return narrator.api == TtsApi::system ? role.speakerName : role.customSpeakerName;
}

}

RolesLogic::RolesLogic()
    : m_roles {{"roleId", &RoleRule::id}, {"name", &RoleRule::name}, {"group", &RoleRule::group}, {"scope", &RoleRule::scope},
          {"speaker", speakerOf}, {"active", &RoleRule::activate}}
    , m_editor(m_roles, [this] {
        // Both actions need a selection; the keys and roles are read when an action is run, not
        // when it is listed.
        const bool any = m_roles.selectedCount() > 0;
        return Actions {{"common_delete", "delete", [this] { return remove(m_roles.selectedKeys()); }, any},
            {"common_export", "upload", [this] { return exportRoles(m_roles.selected()); }, any}};
    })
{
}

Actions RolesLogic::menu()
{
    return {
        {"tts_role_add", "add_circle", add},
        {"common_import", "download", [] { ImportDialog::open({ImportType::role}); }},
    };
}

void RolesLogic::onReady()
{
    follow<RoleRuleEvent>([this](const RoleRuleEvent&) { m_reload.soon(); });
    m_reload.now();
}

void RolesLogic::search(const QString& text)
{
    m_keyword = text;
    m_reload.now();
}

PageTask<> RolesLogic::load()
{
    // Must come before the roles are read below, or the defaults would be missing from the first
    // list.
    co_await Dbm::roleRule().addDefaults();
    const BookPtr book = TtsService::shared().book();
    const QStringList names = book ? co_await Dbm::book().namesOf(*book) : QStringList();
    m_roles.setRecords(co_await Dbm::roleRule().gets(m_keyword, names));
}

void RolesLogic::toggle(const QString& id, bool active)
{
    // Captures nothing and takes its arguments by value, so the write doesn't depend on this page.
    const auto write = [](QString id, bool active) -> Task<> { co_await Dbm::roleRule().toggle(id, active); };
    startForUser(write(id, active), active ? u"common_enable"_qs : u"common_disable"_qs);
}

void RolesLogic::add() { Navigator::shared().open(editPage, {}, book()); }

void RolesLogic::edit(const QString& id)
{
    // An id that is no longer listed has a negative row, and opens nothing.
    if (const int row = m_roles.rowOf(id); row >= 0)
        Navigator::shared().open(editPage, QVariant::fromValue(m_roles.records()[row]), book());
}

Task<> RolesLogic::remove(QStringList ids)
{
    // The page may close while the question is open. The roles are deleted all the same, as the
    // loop uses no member; only the selection needs the page.
    const QPointer self(this);
    if (!co_await askToDelete(ids.size()))
        co_return;
    for (const QString& id : ids)
        co_await Dbm::roleRule().remove(id);
    if (self)
        m_roles.deselect(ids);
}

Task<> RolesLogic::exportRoles(QList<RoleRule> roles)
{
    // Holds its own copy of the roles, so a reload of the list doesn't change what is exported.
    const auto records = [roles] {
        Json list = Json::array();
        for (const RoleRule& role : roles)
            list.push_back(role.toJson());
        return list;
    };
    co_await exportRecords(records, QStringLiteral("import_type_role"), QStringLiteral("tts_role_multi"));
}

}
