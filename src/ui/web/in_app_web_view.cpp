#include "ui/web/in_app_web_view.h"

#include "base/file_ext.h"
#include "base/file_name.h"
#include "base/import_types.h"
#include "base/screen.h"
#include "base/user_action.h"
#include "books/import/file_import.h"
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
#include <QRegularExpression>
#include <QTemporaryDir>

namespace reader {

namespace {

// So often one page is read until a book is found in it: while the page loads, and afterwards.
constexpr int kMostReadingsAtLoad = 30;
constexpr int kMostReadings = 5;

// What the engine opens by itself.
bool isPageScheme(const QString& scheme)
{
    static const QSet<QString> schemes {"http", "https", "file", "chrome", "data", "javascript", "about"};
    return schemes.contains(scheme.toLower());
}

// A title like "Re:从零开始" isn't an address.
bool isAddress(const QString& text)
{
    static const QRegularExpression start(QStringLiteral("^([a-zA-Z][a-zA-Z0-9+.-]*):(//)?"));
    const auto match = start.match(text);
    return match.hasMatch() && (match.hasCaptured(2) || isPageScheme(match.captured(1)));
}

bool isWeb(const QUrl& url) { return url.scheme() == QLatin1String("http") || url.scheme() == QLatin1String("https"); }

// An address that something else than the user names: of the web, or none. Some of the engine's own end the program.
QUrl givenUrl(const QString& text)
{
    const QUrl url(isAddress(text) || text.isEmpty() ? text : u"https://"_qs + text);
    return isWeb(url) ? url : QUrl();
}

QString textOf(const QUrl& url) { return QString::fromLatin1(url.toEncoded()); }

bool isSamePage(const QString& address, const QString& other) { return QUrl(address).matches(QUrl(other), QUrl::RemoveFragment); }

Task<> note(QString title, QString address) { co_await Dbm::history().add(Site::repeatable(title, address)); }

// A page's question lasts until the answer.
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
    connect(&m_input, &PageInput::scrolled, this, &InAppWebView::scrolled);
}

void InAppWebView::open() { reader::start(loadEngine(), QStringLiteral("loading the browser engine")); }

PageTask<> InAppWebView::loadEngine()
{
    BrowserEngine* engine = co_await Browser::engine();
    m_isMissing = !engine;
    if (engine) {
        // The engine's first start holds the window while its processes begin, and nothing but this thread may wait for them.
        static bool isRunning = false;
        if (!isRunning) {
            co_await m_stands;
            co_await sleepFor(std::chrono::milliseconds(50));
        }
        isRunning = true;
        m_cookies.emplace(*engine, m_start.source);
        m_profile = engine->profile(Browser::storage().directory(), Browser::cache().directory());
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
    m_cookies->onClose(url());
    if (!m_start.userAgent.isEmpty())
        m_profile->setProperty("httpUserAgent", m_usualUserAgent);
}

QString InAppWebView::url() const
{
    const QUrl url = viewState("url").toUrl();
    // HTML without a site of its own is its own address.
    return url.isEmpty() || url.scheme() == QLatin1String("data") ? m_start.url : textOf(url);
}

// The engine's history has it. For HTML of the program's own that is the whole text.
QUrl InAppWebView::origin() const
{
    const auto* history = viewState("history").value<QObject*>();
    if (!history)
        return {};
    const auto* pages = history->property("items").value<QAbstractItemModel*>();
    const auto* before = history->property("backItems").value<QAbstractItemModel*>();
    return pages->index(before->rowCount(), 0).data(pages->roleNames().key("url")).toUrl();
}

bool InAppWebView::isComing() const
{
    const QUrl shown = origin();
    return isLoading() && !isOwnText() && !shown.isEmpty() && shown != viewState("url").toUrl();
}

bool InAppWebView::isOwnText() const
{
    const QUrl url = viewState("url").toUrl();
    // On the way back or forward the history already has the next page, and the text is still in view.
    const bool isNamed = !m_start.html.isEmpty() && url.host() == givenUrl(m_start.baseUrl).host() && origin() != url;
    return isNamed || url.scheme() == QLatin1String("data");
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
    // The engine takes HTML as an address, and shows nothing when that gets too long.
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

void InAppWebView::follow(const QUrl& url)
{
    if (origin().isEmpty()) {
        load(url);
        return;
    }
    // A script can't lead away from what the user has asked for.
    if (isComing())
        command("stop");
    QMetaObject::invokeMethod(m_view, "follow", Q_ARG(QVariant, textOf(url)));
}

void InAppWebView::reload()
{
    if (isComing())
        load(viewState("url").toUrl());
    else
        command("reload");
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
    m_input.watch(view);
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

// Also after a load that was refused: then the page in view is the old one.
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
    // Files of this machine may be opened by typing only, not from the history.
    if (address.size() < kLongestNoted && isWeb(QUrl(address)))
        reader::start(note(title(), address), QStringLiteral("noting a visited page"));
    m_cookies->onLoadEnd(address);
    onLoadStop();
}

void InAppWebView::saveCookies()
{
    if (m_cookies)
        m_cookies->save(url());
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
    if (story && isLoading() && !isSamePage(story->href, url()))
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
    if (m_isBook)
        co_return m_story;
    // Where nothing can be read, such as in frames, the page before is still known.
    co_return isSamePage(before.href, url()) ? before : Story();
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
        m_cookies->visit(url, m_profile->property("httpUserAgent").toString());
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
    // What the page has made may be gone as soon as the page goes on, before anybody has answered.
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
    // The address may lead to a page all the same.
    if (fileName.isEmpty()) {
        m_declined = url;
        m_letThrough = url;
        follow(url);
    }
}

void InAppWebView::openWindow(const QUrl& url, bool isUserInitiated)
{
    if (isUserInitiated && isWeb(url))
        follow(url);
}

}
