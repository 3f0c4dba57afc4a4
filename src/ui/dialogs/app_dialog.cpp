/*
 * Takes a dialog from the question whether it is due to the link that it leads to. showAppDialog()
 * makes the checks, hands an AppDialogLogic to the navigator and waits for the dialog to close.
 * Meanwhile the logic runs the clock, words the buttons and closes with true or false, which
 * becomes the result. Links are followed in tasks of their own that work on copies, so they don't
 * need the dialog any more.
 */
#include "ui/dialogs/app_dialog.h"

#include "base/screen.h"
#include "model/taobaoke_goods.h"
#include "net/nm.h"
#include "settings/net_link.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/dialog_record_dbm.h"
#include "ui/books/book_extra.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/navigator.h"
#include "ui/web/browser.h"
#include "ui/web/open_link.h"
#include "ui/window/my_window.h"

#include <QCoreApplication>
#include <QDateTime>

namespace reader {

using namespace std::chrono_literals;

namespace {

const QString webPage = QStringLiteral("/web");

// The ids of the dialogs in view. One that was shown stays a little longer: a second call may be on its way.
class Showing {
public:
    explicit Showing(QString id) : m_id(std::move(id)) { ids().append(m_id); }
    // Runs on every way out of the coroutine, early returns included. A forced dialog can put the
    // same id in twice, so only one is removed.
    ~Showing() { ids().removeOne(m_id); }
    Q_DISABLE_COPY_MOVE(Showing)
    static bool has(const QString& id) { return ids().contains(id); }

private:
    static QStringList& ids()
    {
        static QStringList ids;
        return ids;
    }
    QString m_id;
};

bool isWeb(const DialogOptions& options)
{
    // Types 0, 1 and 3 do without a web page; unknown ones are treated as one.
    return options.messageType < 0 || options.messageType == 2 || options.messageType > 3;
}

// Takes the record by value, because the task may go on after the caller's options are gone.
Task<> note(DialogRecord record, qint64 shownAt)
{
    record.recordClose(shownAt);
    co_await Dbm::dialogRecord().update(record);
}

// A forced update ends the program once the user has seen where to get it.
Task<> followLink(QString link, bool isForced)
{
    // No link counts as not opened, so a forced update without one still gives a message before
    // the program ends.
    const bool isOpen = !link.isEmpty() && co_await openLinkUrl(link);
    if (!isForced)
        co_return;
    if (!isOpen) {
        const Question question {
            Trans::tr("update_title"), Trans::tr("common_couldNotLaunch") + ": " + link, {{Trans::tr("common_iSee")}}};
        co_await Screen::shared().ask(question);
    } else if (GetNavigationExt::isRoute(webPage)) {
        // If the link has opened as a page of the program itself, the exit waits until that page
        // is closed.
        const Deferred<QVariant> closed = Navigator::shared().page()->result();
        co_await closed;
    }
    MyWindow::exit();
}

}

Task<QList<DialogOptions>> verifyDialogOptions(QList<DialogOptions> options)
{
    QStringList ids;
    for (const DialogOptions& each : options)
        ids.append(each.id);
    const auto records = co_await Dbm::dialogRecord().getByIds(ids);
    co_return filterDialogOptionsByRecords(options, records);
}

Task<bool> showAppDialog(DialogOptions options, DialogCheck check, BookPtr advert)
{
    // `none` skips the checks of the id, the record and the update type. A web page without an
    // engine is still refused.
    const bool isForced = check == DialogCheck::none;
    if (!isForced && Showing::has(options.id))
        co_return false;
    // Must come before the first co_await: a second call that arrives during the wait then finds
    // the id.
    const Showing showing(options.id);
    if (check == DialogCheck::due) {
        const auto due = co_await verifyDialogOptions({options});
        if (due.isEmpty())
            co_return false;
        options = due.first();
    }
    if (options.type == 2) {
        options.currentVersion = QCoreApplication::applicationVersion();
        options.generateUpdateType();
        // When forced, a type of 0 is shown as well; the logic then leaves only the confirm
        // button.
        if (!isForced && options.updateType == 0)
            co_return false;
    }
    // The order matters: the engine is only awaited when a web page is needed and no advert takes
    // its place.
    if (isWeb(options) && !advert && !co_await Browser::engine())
        co_return false;

    const qint64 shownAt = QDateTime::currentMSecsSinceEpoch();
    // The program may end before the dialog does.
    if (options.record)
        start(note(*options.record, shownAt), QStringLiteral("noting a dialog"));
    Overlay overlay {QStringLiteral("Ui/AppDialog.qml")};
    overlay.logic = std::make_unique<AppDialogLogic>(options, advert);
    const Deferred<QVariant> closed = Navigator::shared().show(Route::Dialog, std::move(overlay));
    const QVariant result = co_await closed;
    // With the same start as the first note, so that both belong to one showing.
    if (options.record)
        start(note(*options.record, shownAt), QStringLiteral("noting a dialog"));
    // `showing` keeps the id until this is over; the caller waits as long for the result.
    co_await sleepFor(500ms);
    // A dialog that closes without a value counts as false.
    co_return result.toBool();
}

AppDialogLogic::AppDialogLogic(DialogOptions options, BookPtr advert) : m_options(std::move(options)), m_advert(std::move(advert))
{
    if (m_options.type == 2) {
        m_options.message = m_options.updateText();
        if (m_options.updateType == 0) {
            m_options.showCancelButton = false;
            m_options.confirmButtonText = Trans::tr("common_iSee");
        }
    }
    if (isWeb(m_options) && !m_advert) {
        // The message serves as the page only where there is no address.
        const QString html = m_options.messageUrl.isEmpty() ? m_options.message : QString();
        m_page = std::make_unique<InAppWebView>(InAppWebView::Start {m_options.messageUrl, m_options.title, html});
    }
    m_clock.setInterval(1s);
    // When m_seconds reaches a skip of 3, the dialog stays for one more tick and then closes with
    // false.
    m_clock.callOnTimeout(this, [this] {
        // The last number stands for a second, too.
        if (m_options.fullscreen && m_options.skip > 0 && m_seconds >= m_options.skip)
            return close(false);
        ++m_seconds;
        emit ticked();
    });
}

void AppDialogLogic::onReady()
{
    m_clock.start();
    // Either the page or the message is loaded, depending on whether the constructor made a page.
    if (m_page)
        m_page->open();
    else
        m_reload.now();
}

void AppDialogLogic::onClose()
{
    m_clock.stop();
    if (m_page)
        m_page->close();
}

PageTask<> AppDialogLogic::load()
{
    constexpr int longest = 100'000;
    m_message = m_options.message;
    // With an image or an advert the address isn't fetched, and the message stays as the options
    // give it.
    if (!m_options.messageUrl.isEmpty() && image().isEmpty() && !m_advert) {
        const Json body = co_await NM::get(m_options.messageUrl);
        // If no text can be taken out of the answer, all of it is shown as text. Only what was
        // fetched is cut to the limit.
        m_message = textOf(body).value_or(toText(body)).left(longest);
    }
    emit messageChanged();
}

QString AppDialogLogic::title() const
{
    if (!m_options.title.isEmpty())
        return m_options.title;
    return m_options.type == 2 ? Trans::tr("update_title") : Trans::tr("common_prompt");
}

// `usual` is the key of the translation that stands in for an empty text. With 5 seconds left "OK"
// becomes "OK(5S)"; at 0 the bare label remains.
QString AppDialogLogic::counted(const QString& text, const char* usual, qint64 seconds) const
{
    const QString label = text.isEmpty() ? Trans::tr(usual) : text;
    return left(seconds) > 0 ? label + u"(%1S)"_qs.arg(left(seconds)) : label;
}

QString AppDialogLogic::confirmText() const
{
    return m_options.showConfirmButton ? counted(m_options.confirmButtonText, "common_confirm", m_options.confirmButtonSkip)
                                       : QString();
}

QString AppDialogLogic::cancelText() const
{
    // From update type 3 on there is no cancel button, whatever the options say.
    const bool isShown = m_options.showCancelButton && m_options.updateType < 3;
    return isShown ? counted(m_options.cancelButtonText, "common_cancel", m_options.cancelButtonSkip) : QString();
}

// A promotion that nothing else ends can be closed.
QString AppDialogLogic::skipText() const
{
    if (m_options.type == 1 && m_options.skip > 0)
        return Trans::tr("common_skip") + u"(%1S)"_qs.arg(left(m_options.skip));
    // Types other than 1 have no jump text, so for them a skip of 0 or less is enough.
    return m_options.skip <= 0 && jumpText().isEmpty() ? Trans::tr("common_close") : QString();
}

QString AppDialogLogic::jumpText() const
{
    if (m_options.type != 1)
        return {};
    if (!m_options.jumpBtn.isEmpty())
        return m_options.jumpBtn;
    return m_options.shakeJump ? Trans::tr("common_thirdByShake") : Trans::tr("common_thirdByTap");
}

void AppDialogLogic::confirm()
{
    // What is needed later is copied before close(), and no member is touched after it. jump() and
    // openAdvert() keep to the same order.
    QString link = m_options.jumpUrl;
    if (link.isEmpty() && m_options.updateType > 0)
        link = NetLink::storeURL.url();
    const bool isForced = m_options.updateType == 3;
    close(true);
    // A forced update goes on even without a link, since followLink() is what ends the program.
    if (!link.isEmpty() || isForced)
        start(followLink(link, isForced), QStringLiteral("following a dialog's link"));
}

void AppDialogLogic::jump()
{
    const QString link = m_options.jumpUrl;
    // A button that merely says "close" in the current language gives false, as if nothing had
    // been chosen.
    close(m_options.jumpBtn != Trans::tr("common_close"));
    if (!link.isEmpty())
        Navigator::shared().open(webPage, {}, {{"url", link}});
}

void AppDialogLogic::openAdvert()
{
    // Needs an advert that has goods: both are dereferenced here.
    const TaobaokeGoods goods = *m_advert->goods;
    close(true);
    start(TaobaokeGoodsExt::openLink(goods), QStringLiteral("opening a link"));
}

void AppDialogLogic::openLink(const QString& link) { start(openLinkUrl(link), QStringLiteral("opening a link")); }

}
