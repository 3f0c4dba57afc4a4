#include "ui/web/in_app_web_view.h"

#include "base/file_ext.h"
#include "base/file_name.h"
#include "base/import_types.h"
#include "base/screen.h"
#include "base/user_action.h"
#include "books/import/file_import.h"
#include "net/hosts.h"
#include "script/js_engine.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/engine_dbm.h"
#include "store/history_dbm.h"
#include "ui/navigation/navigator.h"
#include "ui/web/browser.h"
#include "ui/web/open_link.h"

#include <QDir>
#include <QGuiApplication>
#include <QRegularExpression>
#include <QStyleHints>
#include <QTemporaryDir>

namespace reader {

namespace {

// Of one page, until it is a book: while it loads, and afterwards.
constexpr int kMostReadingsAtLoad = 30;
constexpr int kMostReadings = 5;

// What the engine opens by itself.
bool isPageScheme(const QString& scheme)
{
    static const QSet<QString> schemes {"http", "https", "file", "chrome", "data", "javascript", "about"};
    return schemes.contains(scheme.toLower());
}

// "Re:从零开始" isn't one.
bool isAddress(const QString& text)
{
    static const QRegularExpression start(QStringLiteral("^([a-zA-Z][a-zA-Z0-9+.-]*):(//)?"));
    const auto match = start.match(text);
    return match.hasMatch() && (match.hasCaptured(2) || isPageScheme(match.captured(1)));
}

bool isWeb(const QUrl& url) { return url.scheme() == QLatin1String("http") || url.scheme() == QLatin1String("https"); }

// An address that something else than the user names: of the web, or none. The engine has others that end the program.
QUrl givenUrl(const QString& text)
{
    const QUrl url(isAddress(text) || text.isEmpty() ? text : u"https://"_qs + text);
    return isWeb(url) ? url : QUrl();
}

QString textOf(const QUrl& url) { return QString::fromLatin1(url.toEncoded()); }

bool isDrag(const QPointerEvent& event)
{
    const QEventPoint& point = event.points().first();
    const bool isHeld = !event.isSinglePointEvent() || static_cast<const QMouseEvent&>(event).buttons() != Qt::NoButton;
    return isHeld
        && (point.position() - point.pressPosition()).manhattanLength() > QGuiApplication::styleHints()->startDragDistance();
}

bool isDownwards(const QPointerEvent& event)
{
    const QEventPoint& point = event.points().first();
    return point.position().y() > point.lastPosition().y();
}

const QSet<int> upwards {Qt::Key_Up, Qt::Key_PageUp, Qt::Key_Home};
const QSet<int> downwards {Qt::Key_Down, Qt::Key_PageDown, Qt::Key_End, Qt::Key_Space};

Task<> note(QString title, QString address) { co_await Dbm::history().add(Site::repeatable(title, address)); }

// With what a page was allowed to ask, which lasts until the answer.
Task<> openProgram(QUrl url, std::shared_ptr<void> question = {})
{
    if (!co_await openWithProgram(url))
        Screen::shared().toast(Trans::tr("common_couldNotLaunch") + u": "_qs + textOf(url).left(200), ToastKind::error);
}

}

struct InAppWebView::MadeFile {
    std::shared_ptr<void> question;
    QTemporaryDir folder = QTemporaryDir(Folder::temp().filePath(QStringLiteral("page-XXXXXX")));
};

InAppWebView::InAppWebView(Start start) : m_start(std::move(start))
{
    m_nextReading.setSingleShot(true);
    m_nextReading.setInterval(1000);
    m_nextReading.callOnTimeout(this, &InAppWebView::askStory);
    s_open.insert(this);
}

InAppWebView::~InAppWebView() { s_open.remove(this); }

void InAppWebView::open() { reader::start(loadEngine(), QStringLiteral("loading the browser engine")); }

PageTask<> InAppWebView::loadEngine()
{
    m_engine = co_await Browser::engine();
    m_isMissing = !m_engine;
    if (m_engine) {
        // Its first start holds the window while its own processes begin, and nothing but this thread may wait for them.
        static bool isRunning = false;
        if (!isRunning) {
            co_await m_stands;
            co_await sleepFor(std::chrono::milliseconds(50));
        }
        isRunning = true;
        m_profile = m_engine->profile(Browser::storage().directory(), Browser::cache().directory());
        m_usualUserAgent = m_profile->property("httpUserAgent").toString();
        if (!m_start.userAgent.isEmpty())
            m_profile->setProperty("httpUserAgent", m_start.userAgent);
    }
    emit engineChanged();
    emit pageChanged();
}

void InAppWebView::close()
{
    if (!m_profile)
        return;
    // What the last answer has set is still on its way.
    const auto saveLater = [](BrowserEngine* engine, QSet<QString> sites, QString source, auto before) -> Task<> {
        co_await sleepFor(std::chrono::seconds(1));
        saveCookies(*engine, sites, source, before);
    };
    m_visited = takeVisited();
    reader::start(saveLater(m_engine, m_visited, m_start.source, m_cookiesBefore), QStringLiteral("saving cookies"));
    saveCookies();
    if (!m_start.userAgent.isEmpty())
        m_profile->setProperty("httpUserAgent", m_usualUserAgent);
}

QString InAppWebView::url() const
{
    const QUrl url = viewState("url").toUrl();
    // HTML without a site of its own is its own address.
    return url.isEmpty() || url.scheme() == QLatin1String("data") ? m_start.url : textOf(url);
}

QString InAppWebView::title() const
{
    const QString title = viewState("title").toString();
    return title.isEmpty() || title == QLatin1String("about:blank") ? m_start.title : title;
}

PageTask<> InAppWebView::loadUrl(QString text)
{
    text = text.trimmed();
    if (text.isEmpty())
        co_return;
    QUrl url(text);
    if (!isAddress(text)) {
        const Site engine = co_await Dbm::engine().getDefault(PrefsOther::defaultEngine());
        url = QUrl(QString(engine.url).replace(u"{query}"_qs, QString::fromLatin1(QUrl::toPercentEncoding(text))));
    }
    if (url.isLocalFile())
        m_files.insert(url.adjusted(QUrl::StripTrailingSlash));
    co_await m_created;
    if (isPageScheme(url.scheme()))
        load(url);
    else
        reader::start(openProgram(url), QStringLiteral("opening an address"));
}

void InAppWebView::loadHtmlString(const QString& html, const QString& baseUrl)
{
    // The engine takes it as an address, and shows nothing when that gets too long.
    constexpr qsizetype kLongestAddress = 2 << 20;
    const QUrl base = givenUrl(baseUrl);
    if (QUrl::toPercentEncoding(html).size() > kLongestAddress - 100 && isWeb(base))
        load(base);
    else if (m_view)
        QMetaObject::invokeMethod(m_view, "loadHtml", Q_ARG(QString, html), Q_ARG(QUrl, base));
}

void InAppWebView::load(const QUrl& url)
{
    if (m_view && !url.isEmpty())
        m_view->setProperty("url", url);
}

void InAppWebView::command(const char* name)
{
    if (m_view)
        QMetaObject::invokeMethod(m_view, name);
}

void InAppWebView::openOutside() { reader::start(openProgram(givenUrl(m_start.url)), QStringLiteral("opening an address")); }

void InAppWebView::onWebViewCreated(QQuickItem* view)
{
    m_view = view;
    watch(view);
    m_created.resolve();
    if (m_start.isPage)
        m_letThrough = givenUrl(m_start.url);
    if (!m_start.html.isEmpty())
        loadHtmlString(m_start.html, m_start.baseUrl);
    else
        load(givenUrl(m_start.url));
}

void InAppWebView::setStands(bool stands)
{
    if (stands)
        m_stands.resolve();
}

void InAppWebView::setGone(bool isGone)
{
    m_isGone = isGone;
    emit goneChanged();
}

void InAppWebView::onLoadStart()
{
    setGone(false);
    m_isBook = false;
    // Pictures and adverts may keep a page loading for minutes after its text has come.
    m_readingsLeft = kMostReadingsAtLoad;
    m_nextReading.start();
    // Each page begins with its bar.
    emit scrolled(false);
    emit storyChanged();
    emit pageChanged();
}

// Also after one that was refused: the page in view is the old one.
void InAppWebView::onLoadStop()
{
    m_readingsLeft = kMostReadings;
    askStory();
    emit pageChanged();
}

void InAppWebView::onUrlChanged()
{
    m_readingsLeft = isLoading() ? kMostReadingsAtLoad : kMostReadings;
    m_nextReading.start();
    if (isLoading()) {
        m_isBook = false;
        emit storyChanged();
    }
    emit pageChanged();
}

void InAppWebView::askStory()
{
    if (!m_start.transcode || !m_view || m_readingsLeft-- <= 0)
        return;
    QMetaObject::invokeMethod(m_view, "readStory", Q_ARG(QVariant, JsEngine::storyJS()), Q_ARG(QVariant, Browser::storyCall));
}

void InAppWebView::onLoadEnd()
{
    constexpr qsizetype kLongestNoted = 10'000;
    const QString address = url();
    // Only typing may open those of this machine.
    if (address.size() < kLongestNoted && isWeb(QUrl(address)))
        reader::start(note(title(), address), QStringLiteral("noting a visited page"));
    saveCookies();
    m_hasCome = true;
    onLoadStop();
}

void InAppWebView::visit(const QUrl& url)
{
    constexpr qsizetype kMostVisited = 20;
    if (m_visited.size() >= kMostVisited)
        return;
    const QString site = hosts::registeredDomain(url.host());
    m_visited.insert(site);
    // Where a link or the user goes on to another site, that is no business of the source.
    const bool isHome = site == hosts::registeredDomain(hosts::hostOf(m_start.home));
    const bool isForSource = !m_start.source.isEmpty() && (isHome || !m_hasCome);
    if (isForSource && !m_cookiesBefore.contains(site))
        m_cookiesBefore.insert(
            site, isHome || !m_start.staysHome ? std::optional(Browser::valuesAt(*m_engine, site)) : std::nullopt);
    // A page that is open may have newer ones than the jar.
    if (std::ranges::none_of(s_open, [&](const InAppWebView* page) { return page->m_sites.contains(site); }))
        Browser::giveCookies(*m_engine, site);
    m_sites.insert(site);
}

// The page in view may still be setting some. HTML that only names a site as its own was never there.
QSet<QString> InAppWebView::takeVisited()
{
    QSet<QString> sites = std::exchange(m_visited, {});
    if (const QString site = hosts::registeredDomain(QUrl(url()).host()); m_sites.contains(site))
        sites.insert(site);
    return sites;
}

void InAppWebView::saveCookies()
{
    if (m_engine)
        saveCookies(*m_engine, takeVisited(), m_start.source, m_cookiesBefore);
}

void InAppWebView::saveCookies(
    BrowserEngine& engine, const QSet<QString>& sites, const QString& source, const CookiesBefore& before)
{
    for (const QString& site : sites) {
        Browser::saveCookies(engine, site);
        if (const auto known = before.constFind(site); known != before.cend())
            Browser::giveNewCookies(engine, site, *known, source);
    }
}

void InAppWebView::onStory(const QVariant& told)
{
    m_reading.stop();
    m_reading = readStory(told);
    reader::start(m_reading, QStringLiteral("--> error"));
}

PageTask<> InAppWebView::readStory(QVariant told)
{
    auto story = co_await Browser::storyOf(told);
    // The page before stays until the next one comes.
    const auto placeOf = [](const QString& address) { return QUrl(address).adjusted(QUrl::RemoveFragment); };
    if (story && isLoading() && placeOf(story->href) != placeOf(url()))
        story.reset();
    m_isBook = story && story->isBook;
    if (story)
        m_story = std::move(*story);
    if (!m_isBook)
        m_nextReading.start();
    emit storyChanged();
    if (m_read)
        m_read->resolve();
}

PageTask<Story> InAppWebView::currentStory()
{
    constexpr auto patience = std::chrono::seconds(3);
    const Story before = m_story;
    const auto wait = [](Deferred<> read) -> Task<> { co_await read; };
    m_read = Deferred<>();
    m_readingsLeft = std::max(m_readingsLeft, 1);
    askStory();
    try {
        co_await withTimeout(wait(*m_read), patience);
    } catch (const TimeoutError&) {
        // A busy page has been read before.
    }
    co_return m_isBook ? m_story : before;
}

void InAppWebView::tellLater(void (InAppWebView::*signal)(const QString&), const QString& address)
{
    post([self = QPointer(this), signal, address] {
        if (self)
            emit(self->*signal)(address);
    });
}

bool InAppWebView::shouldOverrideUrlLoading(const QUrl& url, bool isMainFrame, bool isNew)
{
    const QString address = textOf(url);
    if (isMainFrame && !m_start.callback.isEmpty() && address.contains(m_start.callback)) {
        tellLater(&InAppWebView::calledBack, address);
        return true;
    }
    const QString advert = PrefsOther::advertPage();
    if (isMainFrame && isWeb(url) && !advert.isEmpty() && address != advert && InAppWebView::url() == advert) {
        tellLater(&InAppWebView::leftAdvert, address);
        return true;
    }
    if (url.isLocalFile())
        return !isMainFrame || !m_files.contains(url.adjusted(QUrl::StripTrailingSlash));
    if (!isPageScheme(url.scheme()) && url.scheme() != QLatin1String("blob")) {
        if (const auto question = isMainFrame && m_questions.takeClick() ? m_questions.begin() : nullptr)
            reader::start(openProgram(url, question), QStringLiteral("opening a link"));
        return true;
    }
    if (!isMainFrame)
        return false;
    if (isWeb(url))
        visit(url);
    const bool isLetThrough = std::exchange(m_letThrough, {}) == url;
    if (!isNew || isLetThrough || !FileExt::belongTo(address, ImportTypes::supportedExtensions()))
        return false;
    reader::start(askDownload(url), QStringLiteral("asking for a download"));
    return true;
}

QString InAppWebView::onDownload(const QUrl& url, const QString& fileName, qint64 size)
{
    constexpr qint64 kLargestMade = 200 << 20;
    if (std::exchange(m_declined, {}) == url)
        return {};
    const QString name = repairedFileName(fileName);
    const bool isKnown = FileExt::belongTo(name, ImportTypes::supportedExtensions());
    if (isWeb(url) && isKnown) {
        reader::start(askDownload(url, name), QStringLiteral("asking for a download"));
        return {};
    }
    const auto question = m_questions.begin();
    if (!question)
        return {};
    const bool isMade = url.scheme() == QLatin1String("blob") || url.scheme() == QLatin1String("data");
    if (!isMade || !isKnown || size > kLargestMade) {
        Screen::shared().toast(Trans::tr("web_download_unsupported", {{"m", name.left(100)}}), ToastKind::error);
        return {};
    }
    // It may be gone as soon as the page goes on, before anybody has answered.
    m_made = std::make_shared<MadeFile>();
    m_made->question = question;
    return m_made->folder.path();
}

void InAppWebView::onMade(bool isWhole)
{
    if (const auto file = std::exchange(m_made, nullptr); file && isWhole)
        reader::start(askImport(file), QStringLiteral("asking for an import"));
}

PageTask<> InAppWebView::askImport(std::shared_ptr<MadeFile> file)
{
    const auto files = QDir(file->folder.path()).entryInfoList(QDir::Files);
    if (files.size() != 1)
        co_return;
    const QString tips = files.first().fileName().left(100) + u'\n' + Trans::tr("web_download_tips");
    if (!co_await Screen::shared().confirm(Trans::tr("web_download_title"), tips))
        co_return;
    const auto import = [](std::shared_ptr<MadeFile> file, QString path) -> Task<> {
        FileImport::showReport(co_await FileImport::dealQuietly({path}, true, false));
    };
    startForUser(import(file, files.first().filePath()), u"common_importFile"_qs);
}

PageTask<> InAppWebView::askDownload(QUrl url, QString fileName)
{
    const auto question = m_questions.begin();
    if (!question)
        co_return;
    const QString tips = Trans::tr("web_download_tips");
    if (co_await Screen::shared().confirm(
            Trans::tr("web_download_title"), fileName.isEmpty() ? tips : fileName.left(100) + u'\n' + tips)) {
        // The file may be for members only.
        saveCookies();
        startForUser(FileImport::importFromUrl(textOf(url), fileName), u"common_download"_qs);
        emit downloadBegan();
        co_return;
    }
    // It may be a page all the same.
    if (fileName.isEmpty()) {
        m_declined = url;
        m_letThrough = url;
        load(url);
    }
}

void InAppWebView::openWindow(const QUrl& url, bool isUserInitiated)
{
    if (isUserInitiated && isWeb(url))
        load(url);
}

void InAppWebView::onScrollChanged(double y)
{
    constexpr double kLeastStep = 5;
    constexpr qint64 kLongestGlide = 1000;
    const double step = y - std::exchange(m_scrollOffset, std::max(y, 0.0));
    // Pages scroll by themselves, too.
    if (!m_isDragged && (!m_sinceScroll.isValid() || m_sinceScroll.elapsed() > kLongestGlide))
        return;
    if (y <= 0 || step < -kLeastStep)
        emit scrolled(false);
    else if (step > kLeastStep)
        emit scrolled(true);
}

// The engine draws in an item of its own, which takes the events, and makes a new one when it likes.
void InAppWebView::watch(QQuickItem* item)
{
    item->installEventFilter(this);
    connect(item, &QQuickItem::childrenChanged, this, [this, item] {
        for (QQuickItem* child : item->childItems())
            child->installEventFilter(this);
    });
    for (QQuickItem* child : item->childItems())
        watch(child);
}

void InAppWebView::pressEscape(QObject* item)
{
    // The page doesn't get a say in the first, and no second one.
    if (isFullScreen())
        return leaveFullScreen();
    if (std::exchange(m_hasEscaped, true))
        return leave();
    m_escaping = item;
    command("offerEscape");
}

void InAppWebView::passEscape()
{
    // With its text the engine would never tell that the page has no use for it.
    QKeyEvent event(QEvent::KeyPress, Qt::Key_Escape, {});
    m_isPassingEscape = true;
    if (m_escaping)
        QCoreApplication::sendEvent(m_escaping, &event);
    m_isPassingEscape = false;
}

void InAppWebView::leave()
{
    post([self = QPointer(this)] {
        if (self && self->m_questions.isInSight())
            Navigator::shared().back();
    });
}

// Scrolling up shows what was hidden, even where the page doesn't move.
bool InAppWebView::eventFilter(QObject* item, QEvent* event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
        // Before the first page nothing comes but the program's.
        if (static_cast<QMouseEvent*>(event)->button() == Qt::BackButton && !canGoBack()) {
            leave();
            return true;
        }
        [[fallthrough]];
    case QEvent::TouchBegin:
        m_hasEscaped = false;
        m_isDragged = false;
        m_questions.clicked();
        break;
    case QEvent::MouseMove:
    case QEvent::TouchUpdate:
        m_isDragged = m_isDragged || isDrag(*static_cast<QPointerEvent*>(event));
        if (m_isDragged && event->type() == QEvent::TouchUpdate && isDownwards(*static_cast<QPointerEvent*>(event)))
            emit scrolled(false);
        break;
    case QEvent::MouseButtonRelease:
    case QEvent::TouchEnd:
    case QEvent::TouchCancel:
    case QEvent::UngrabMouse:
        if (std::exchange(m_isDragged, false))
            m_sinceScroll.start();
        break;
    case QEvent::KeyPress:
        if (m_isPassingEscape)
            break;
        if (const auto* key = static_cast<QKeyEvent*>(event); key->key() == Qt::Key_Escape) {
            if (!key->isAutoRepeat())
                pressEscape(item);
            return true;
        }
        m_hasEscaped = false;
        m_questions.clicked();
        if (const int key = static_cast<QKeyEvent*>(event)->key(); upwards.contains(key))
            emit scrolled(false);
        else if (downwards.contains(key))
            m_sinceScroll.start();
        break;
    case QEvent::Wheel:
        if (static_cast<QWheelEvent*>(event)->angleDelta().y() > 0)
            emit scrolled(false);
        else
            m_sinceScroll.start();
        break;
    default:
        break;
    }
    return false;
}

}
