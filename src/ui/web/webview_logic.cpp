/*
 * Runs the view around an `InAppWebView`, which `onInit` builds from the route's parameters and
 * argument; the other methods need it to be there. The page's signals update the state here, or
 * close or replace the view, and `changed` makes the view read `text` and its other properties
 * anew. A change of address starts the favourite check. `read` keeps one book task at a time.
 */
#include "ui/web/webview_logic.h"

#include "base/screen.h"
#include "base/user_action.h"
#include "books/book_on_web.h"
#include "books/refused_text.h"
#include "net/hosts.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/favorite_dbm.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/navigator.h"

#include <QDateTime>

namespace reader {

namespace {

// Walks down the keys. A map that lacks one is asked for the next.
QString valueAt(QVariant value, const QStringList& keys)
{
    // For "headers" and "User-Agent", a map without "headers" is itself searched for "User-Agent",
    // so nested and flat arguments both work. When the last key is missing, the result is empty.
    for (const QString& key : keys) {
        const QVariantMap map = value.toMap();
        if (!map.contains(key))
            continue;
        value = map.value(key);
        if (key == keys.last())
            return value.toString();
    }
    return {};
}

}

void WebviewLogic::onInit()
{
    const auto text = [this](const char* name) { return parameter(QString::fromLatin1(name)).value_or(QString()); };
    // Only the exact text "true" sets a flag. A missing parameter reads as empty and leaves it
    // off.
    const auto flag = [&](const char* name) { return text(name) == QLatin1String("true"); };
    m_isCompact = flag("compact");
    m_isReadonly = flag("readonly");
    m_isTranscoding = flag("transcode");
    m_hasCallback = !text("callback").isEmpty();

    const QVariantMap given = argument<QVariantMap>().value_or(QVariantMap());
    InAppWebView::Start start {text("url"), text("title"), valueAt(given, {"data"}), valueAt(given, {"baseUrl"}),
        valueAt(given, {"headers", "User-Agent"}), m_isTranscoding, text("callback"), flag("page"),
        {given["source"].toString(), given["home"].toString(), given["staysHome"].toBool()}};
    m_page = std::make_unique<InAppWebView>(std::move(start));
    connect(m_page.get(), &InAppWebView::pageChanged, this, &WebviewLogic::onPageChanged);
    connect(m_page.get(), &InAppWebView::storyChanged, this, &WebviewLogic::changed);
    connect(m_page.get(), &InAppWebView::calledBack, this, [this](const QString& address) { close(address); });
    connect(m_page.get(), &InAppWebView::leftAdvert, this, [](const QString& address) {
        constexpr qint64 hour = 3'600'000;
        PrefsOther::lastAdClick.set(QDateTime::currentMSecsSinceEpoch() - hour);
        Navigator::shared().replace(QStringLiteral("/web"), {}, {{"url", address}});
    });
    connect(m_page.get(), &InAppWebView::scrolled, this, [this](bool down) {
        m_hasBar = !down;
        emit barChanged();
    });
}

void WebviewLogic::onClose() { m_page->close(); }

bool WebviewLogic::onBack()
{
    // In full screen, going back only ends the full screen, and true tells that this was all.
    if (!m_page->isFullScreen())
        return false;
    m_page->leaveFullScreen();
    return true;
}

QString WebviewLogic::text() const
{
    // Comes before all else, or a title that arrives while the user types would replace the text
    // in the field.
    if (m_typed)
        return *m_typed;
    const QString address = m_page->url(), title = m_page->title();
    if (m_isFocused || title.isEmpty())
        return address;
    // It names what site it likes, for itself and for its feed.
    if (m_page->isOwnText())
        return Trans::tr("import_type_rssSource") + u"  "_qs + title;
    if (address.isEmpty())
        return title;
    // What was typed stays there until it answers, without the title of the page before.
    if (m_page->isComing())
        return address;
    // A page may call itself as if it lay elsewhere, and so may all that stands before the name of its site.
    const QString site = hosts::shownHost(hosts::registeredDomain(QUrl(address).host()));
    // A page titled "Home" shows as its site, two spaces and "Home". When no site can be told from
    // the address, it stands there whole.
    return (site.isEmpty() ? address : site) + u"  "_qs + title;
}

bool WebviewLogic::hasNewAddress() const
{
    return m_typed && m_typed->startsWith(QLatin1String("http")) && *m_typed != m_page->url();
}

void WebviewLogic::setFocused(bool isFocused)
{
    m_isFocused = isFocused;
    if (!isFocused)
        m_typed.reset();
    emit changed();
}

void WebviewLogic::onChanged(const QString& text)
{
    m_typed = text;
    emit changed();
}

void WebviewLogic::loadUrl(const QString& text)
{
    m_typed.reset();
    start(m_page->loadUrl(text), QStringLiteral("opening an address"));
    emit changed();
}

void WebviewLogic::goBrowse()
{
    if (hasNewAddress())
        loadUrl(*m_typed);
    else
        m_page->reload();
}

void WebviewLogic::goBack()
{
    if (m_page->canGoBack())
        m_page->goBack();
    else
        close();
}

void WebviewLogic::onPageChanged()
{
    // `exchange` gives the address that was checked last, so a signal at the same address doesn't
    // ask the store again.
    if (std::exchange(m_checked, m_page->url()) != m_page->url())
        m_check.now();
    emit changed();
}

PageTask<> WebviewLogic::checkFavourite()
{
    m_isFavourite = co_await Dbm::favorite().has(m_page->url());
    emit changed();
}

void WebviewLogic::toggleFav()
{
    // Captures nothing and has its own copies, so it needs nothing of this object, which may be
    // gone before the store is done.
    const auto toggle = [](bool isFavourite, QString title, QString address) -> Task<> {
        if (isFavourite)
            co_await Dbm::favorite().removeUrl(address);
        else
            co_await Dbm::favorite().add(Site::unique(title, address));
    };
    if (m_page->url().isEmpty())
        return;
    startForUser(toggle(m_isFavourite, m_page->title(), m_page->url()), u"mine_main_favorite"_qs, [self = QPointer(this)] {
        if (self)
            self->m_check.now();
    });
    // Must come after the call above, which needs the old value to choose between removing and
    // adding. The view shows the change at once, and the check then puts in what the store really
    // holds.
    m_isFavourite = !m_isFavourite;
    emit changed();
}

void WebviewLogic::toDownload() { Navigator::shared().open(QStringLiteral("/mine/download")); }

void WebviewLogic::read()
{
    // What another page is still asked for isn't wanted any more.
    if (m_reading.isRunning() && m_readAddress == m_page->url())
        return;
    m_reading.stop();
    m_readAddress = m_page->url();
    // Done before the book is made, so that a login from this page is on its way to the jar first.
    m_page->saveCookies();
    m_reading = openBook();
    start(m_reading, QStringLiteral("--> read error"));
    // Called after a failure, too, so the view hears of the end either way. The signal below tells
    // of the start.
    m_reading.whenDone([this](const std::exception_ptr&) { emit changed(); });
    emit changed();
}

PageTask<> WebviewLogic::openBook()
{
    const Story story = co_await m_page->currentStory();
    BookPtr book;
    try {
        book = co_await BookOnWeb::fromStory(story, m_page->url());
    } catch (...) {
        // The book stays null, so a failure ends in the same message as a page without a book.
        qWarning().noquote() << "making a book of a page:" << currentErrorText();
    }
    if (book && !book->bookUrl.isEmpty()) {
        // The user may have signed in here for a chapter of which the site had shown the beginning only.
        RefusedText::noteSignIn(hosts::registeredDomain(hosts::hostOf(book->bookUrl)));
        // The place is awaited here, but the opening is a task of its own: `m_reading` ends
        // without waiting for it.
        start(GetNavigationExt::gotoRead(book, co_await BookOnWeb::knownPlace(book)), QStringLiteral("opening a book"));
    } else {
        Screen::shared().toast(Trans::tr("web_noBook"), ToastKind::error);
    }
}

}
