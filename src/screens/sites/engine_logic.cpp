/*
 * Lists the search engines and passes the user's changes on to the store. The changes don't touch
 * m_engines: a SiteEvent of the engine type starts m_reload, which runs load() again. Loading also
 * brings the stored default in line with the engine that getDefault() gives.
 */
#include "screens/sites/engine_logic.h"

#include "base/events.h"
#include "base/user_action.h"
#include "screens/sites/site_edit_logic.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/engine_dbm.h"

namespace reader {

namespace {

Task<> resetIfWanted()
{
    if (co_await Screen::shared().confirm(Trans::tr("common_confirm"), u"　　"_qs + Trans::tr("mine_engine_confirm")))
        co_await Dbm::engine().reset();
}

}

void EngineLogic::onReady()
{
    m_reload.now();
    follow<SiteEvent>([this](const SiteEvent& event) {
        if (event.type == SiteType::engine)
            m_reload.now();
    });
}

PageTask<> EngineLogic::load()
{
    const auto engines = co_await Dbm::engine().gets();
    // The engine that searches will use.
    const Site chosen = co_await Dbm::engine().getDefault(PrefsOther::defaultEngine());
    setDefault(chosen.id);
    m_engines.setRecords(engines);
}

void EngineLogic::setDefault(const QString& id)
{
    // load() comes through here each time, so without this check every reload would write the
    // setting again.
    if (id != PrefsOther::defaultEngine())
        PrefsOther::defaultEngine.set(id);
}

void EngineLogic::add() { SiteEditLogic::open(SiteEditLogic::Kind::engine); }

void EngineLogic::edit(const QString& id)
{
    // An id that is no longer listed opens nothing.
    if (const int row = m_engines.rowOf(id); row >= 0)
        SiteEditLogic::open(SiteEditLogic::Kind::engine, m_engines.records()[row]);
}

void EngineLogic::remove(const QString& id) { startForUser(Dbm::engine().remove(id), u"common_delete"_qs); }

void EngineLogic::reset() { startForUser(Dbm::engine().reset(), u"common_reset"_qs); }

void EngineLogic::askForReset() { startForUser(resetIfWanted(), u"common_reset"_qs); }

}
