/*
 * Edits one WebDAV account in a dialog and can try the connection before it is saved. The form
 * works on its own copy, m_account, which QML replaces as a whole through setAccount(); saving and
 * testing both use the trimmed copy from typed(), so what was tested is what gets stored.
 */
#include "screens/backup/web_dav_edit_logic.h"

#include "base/screen.h"
#include "books/backup/net_synchro.h"
#include "books/backup/web_dav_sync.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/web_dav_item_dbm.h"
#include "ui/navigation/navigator.h"

namespace reader {

namespace {

bool hasAddress(const WebDavItem& account)
{
    if (account.url.isEmpty())
        Screen::shared().toast(Trans::tr("form_urlIsRequired"), ToastKind::error);
    return !account.url.isEmpty();
}

}

void WebDavEditLogic::open(const WebDavItem& account)
{
    Overlay overlay {QStringLiteral("Screens/WebDavDialog.qml")};
    // The overlay owns the form's logic and is moved to the navigator, so nothing here may keep a
    // pointer to it.
    overlay.logic = std::make_unique<WebDavEditLogic>(account);
    Navigator::shared().show(Route::Dialog, std::move(overlay));
}

QString WebDavEditLogic::title() const { return Trans::tr(m_account.id < 0 ? "common_add" : "common_edit") + u" WebDAV"_qs; }

void WebDavEditLogic::setAccount(const EditedAccount& account)
{
    m_account = account;
    emit changed();
    touch();
}

WebDavItem WebDavEditLogic::typed() const
{
    // Only the address and the user name are trimmed below; a password may well begin or end with
    // a space and stays as typed.
    WebDavItem account = m_account;
    account.url = account.url.trimmed();
    account.username = account.username.trimmed();
    return account;
}

Task<bool> WebDavEditLogic::save()
{
    const WebDavItem account = typed();
    if (!hasAddress(account))
        co_return false;
    // A negative id marks an account that has no row yet, the same test that title() makes.
    if (account.id < 0)
        co_await Dbm::webdavItem().add(account);
    else
        co_await Dbm::webdavItem().update(account);
    co_return true;
}

void WebDavEditLogic::test()
{
    if (!m_testing && hasAddress(typed()))
        start(testAccount(), QStringLiteral("testing a net disk"));
}

PageTask<> WebDavEditLogic::testAccount()
{
    m_testing = true;
    emit changed();
    // Prepared for success and overwritten in the catch block. It is asked after that block
    // because C++ allows no co_await inside a handler.
    Question question {.title = Trans::tr("common_success"), .answers = {{Trans::tr("common_confirm")}}};
    try {
        // The destructor cancels m_test, so closing the dialog signals the end to a ping that is
        // still waiting.
        const auto client = std::make_shared<WebDavClient>(clientOf(typed(), m_test));
        co_await client->ping(false);
    } catch (...) {
        question.title = Trans::tr("backup_netdisk_testFail");
        question.text = NetSynchro::reasonOf(std::current_exception());
    }
    m_testing = false;
    emit changed();
    co_await Screen::shared().ask(question);
}

}
