// The order in which the program comes up.
#include "application_links.h"
#include "base/secrets.h"
#include "books/backup/takeover.h"
#include "books/book_utils.h"
#include "books/cache_book_service.h"
#include "books/download_service.h"
#include "books/file_chapters.h"
#include "books/simple_open_cc.h"
#include "books/text_processing.h"
#include "net/nm.h"
#include "only_program.h"
#include "reader/pages.h"
#include "reader/screen_reader.h"
#include "rules/source_rights.h"
#include "screens/pages.h"
#include "script/js_engine.h"
#include "settings/app_translation.h"
#include "settings/date_time_ext.h"
#include "settings/device_info_ext.h"
#include "settings/folder.h"
#include "settings/folder_error.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"
#include "settings/unread_settings.h"
#include "settings/warning.h"
#include "speech/mpv_library.h"
#include "speech/tts_provider_ext.h"
#include "speech/tts_service.h"
#include "store/dbm.h"
#include "store/spare_room.h"
#include "store/speech_record_dbm.h"
#include "ui/qml_module.h"
#include "ui/window/my_window.h"
#include "ui/window/reader_app.h"

#include <QApplication>
#include <QLoggingCategory>
#include <QMessageBox>
#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <QOpenGLFunctions>
#include <QThread>
#include <QThreadPool>

#include <clocale>
#include <cstdlib>
#include <thread>

#include <malloc.h>
#include <unistd.h>

using namespace reader;

namespace {

// What goes wrong in an event is printed, and the program goes on.
class Application : public QApplication {
public:
    using QApplication::QApplication;
    bool notify(QObject* receiver, QEvent* event) override
    {
        try {
            return QApplication::notify(receiver, event);
        } catch (...) {
            qWarning().noquote() << "-->" << currentErrorText();
            return true;
        }
    }
};

// QT_LOGGING_RULES=reader.start.debug=true shows when the first frame stands.
Q_LOGGING_CATEGORY(startLog, "reader.start", QtInfoMsg)

QtMessageHandler printMessage = nullptr;

// Others may read the journal. Broken pictures are an everyday matter: whoever shows one shows something else instead.
void printForJournal(QtMsgType type, const QMessageLogContext& context, const QString& message)
{
    if (!QByteArray(context.category).toLower().contains("image"))
        printMessage(type, context, Secrets::forJournal(message));
}

void setDateLocale()
{
    QString language = QStringLiteral("zh_cn");
    guarded("reading the language", [&] { language = PrefsSystem::locale().language; });
    DateTimeExt::setLocale(language);
}

Locale systemLanguage()
{
    return Stored<Locale>::read(Json(QLocale::system().name().toStdString())).value_or(Locale {"zh", "CN"});
}

// Without a window of the program's own.
void tellNoStart(const QString& text, const QString& what)
{
    Locale language = systemLanguage();
    guarded("reading the language", [&] { language = PrefsSystem::locale(); });
    Trans::setLocale(language);
    auto* message = new QMessageBox(QMessageBox::Critical, QStringLiteral("Reader"), Trans::tr(text, {{"path", what}}));
    message->addButton(Trans::tr("desktop_exit"), QMessageBox::AcceptRole);
    QObject::connect(message, &QDialog::finished, [] { QCoreApplication::exit(1); });
    message->show();
}

// Whether the program may begin in the other place.
void askToLeaveLibrary(const LibraryAwayError& away, const std::function<void()>& begin)
{
    // The user's choice lies in the library.
    Trans::setLocale(systemLanguage());
    auto* message = new QMessageBox(QMessageBox::Warning, QStringLiteral("Reader"),
        Trans::tr("desktop_libraryAway", {{"path", away.path}, {"other", away.other}}));
    message->setDefaultButton(message->addButton(Trans::tr("desktop_exit"), QMessageBox::RejectRole));
    message->addButton(Trans::tr("common_continue"), QMessageBox::AcceptRole);
    QObject::connect(message, &QDialog::finished, [message, begin] {
        if (message->buttonRole(message->clickedButton()) != QMessageBox::AcceptRole)
            return QCoreApplication::exit(1);
        FsEntities::leaveLibrary();
        begin();
    });
    message->show();
}

// One after the other.
Task<> tellUnreadSettings()
{
    for (const UnreadSettings& unread : std::exchange(unreadSettings(), {}))
        co_await warn(unread.text, {{"path", unread.path}});
}

// As the program was called, with the null at the end.
std::vector<char*> startArguments;

// The player asks the proxy of the environment even for what lies on this computer. Before any thread reads it.
void reachThisComputer()
{
    const QByteArray hosts = qgetenv("no_proxy");
    qputenv("no_proxy", hosts.isEmpty() ? QByteArray("127.0.0.1") : hosts + ",127.0.0.1");
}

// In virtual machines the processor often plays the graphics card. Then a page turn costs several times what it costs when
// Qt Quick draws by itself. Asking the context that windows will share takes less than a millisecond.
bool hasGraphicsCard()
{
    QOpenGLContext* context = QOpenGLContext::globalShareContext();
    if (!context || !context->isValid())
        return false;
    QOffscreenSurface surface;
    surface.setFormat(context->format());
    surface.create();
    // Then it shows with the first window.
    if (!context->makeCurrent(&surface))
        return true;
    const auto* name = reinterpret_cast<const char*>(context->functions()->glGetString(GL_RENDERER));
    const QByteArray renderer = QByteArray(name).toLower();
    context->doneCurrent();
    return !renderer.contains("llvmpipe") && !renderer.contains("softpipe");
}

// Qt Quick can do without a graphics driver, but only when it knows before the first window is made.
void startWithoutDriver()
{
    if (qEnvironmentVariableIsSet("QT_QUICK_BACKEND")) {
        qCritical().noquote() << "--> nothing can be drawn here";
        return QCoreApplication::exit(1);
    }
    qInfo().noquote() << "--> no graphics driver: the program draws by itself";
    qputenv("QT_QUICK_BACKEND", "software");
    execv("/proc/self/exe", startArguments.data());
    QCoreApplication::exit(1);
}

// It needs more than a hundred libraries. Meanwhile none could be loaded for the first page. Who has never listened may never.
Task<> loadPlayer()
{
    co_await sleepFor(std::chrono::seconds(1));
    if ((co_await Dbm::speechRecord().getBookUrls()).isEmpty())
        co_return;
    co_await runOnPool([] { MpvLibrary::load(); });
}

void afterFirstFrame()
{
    qCDebug(startLog) << "first frame";
    ApplicationLinks::windowStands();
    // Their first loads would hold up the window.
    CacheBookService::shared();
    FileChapters::cutOthers();
    start(DownloadService::shared().loadRecords(), QStringLiteral("loading the downloads"));
    start(loadPlayer(), QStringLiteral("loading the player"));
    start(SourceRights::keepFormer(), QStringLiteral("keeping logins"));
    // Searches find names in the other script, too.
    start(SimpleOpenCC::init(), QStringLiteral("loading simplified and traditional characters"));
    QThreadPool::globalInstance()->start([] { store::SpareRoom::keepIn(FsEntities::rootPath()); });
    // Its users have a voice of their own for books.
    PrefsReadControl::setAccessibleNavigation([&reader = ScreenReader::shared()] { return reader.isActive(); });
    QObject::connect(&TtsService::shared(), &TtsService::windowWanted, MyWindow::show);
}

Task<> startUp(std::unique_ptr<ReaderApp>& app, Deferred<> fonts)
{
    try {
        FsEntities::initDirs();
        const QStringList links = ApplicationLinks::of(QCoreApplication::arguments());
        if (!isOnlyProgram(links)) {
            qInfo().noquote() << "--> the program runs already";
            QCoreApplication::quit();
            co_return;
        }
        addScreens();
        addReaderPages();
        // The views and the fonts are loaded on other threads meanwhile.
        auto engine = ReaderApp::loadViews();
        Takeover::finishAll();
        const Deferred<> cookies = share<void>(NM::setup());
        co_await Prefs::setup();
        co_await cookies;
        // Before anything asks the library for a book.
        start(renewConvertedTexts(), QStringLiteral("forgetting converted texts"));
        co_await DeviceInfoExt::getDeviceId();
        setDateLocale();
        JsEngine::loadPresetJs();
        BookUtils::setup();
        TtsProviderExt::setup();
        co_await fonts;
        app = std::make_unique<ReaderApp>(std::move(engine));
        app->speechBookUrl = [] { return TtsService::shared().bookUrl(); };
        MyWindow::setupWindow(app->window());
        QObject::connect(&app->window(), &QQuickWindow::sceneGraphError, &app->window(), startWithoutDriver);
        QObject::connect(&app->window(), &QQuickWindow::frameSwapped, &app->window(), afterFirstFrame, Qt::SingleShotConnection);
        app->window().show();
        ApplicationLinks::open(links);
        start(tellUnreadSettings(), QStringLiteral("telling of unread settings"));
    } catch (const LibraryAwayError& away) {
        qCritical().noquote() << "-->" << away.what();
        askToLeaveLibrary(away, [&app, fonts] { start(startUp(app, fonts), QStringLiteral("starting")); });
        co_return;
    } catch (const FolderError& error) {
        qCritical().noquote() << "--> the program can't start:" << error.what();
        tellNoStart(QStringLiteral("desktop_noFolder"), error.path);
        co_return;
    } catch (...) {
        qCritical().noquote() << "--> the program can't start:" << currentErrorText();
        tellNoStart(QStringLiteral("desktop_noStart"), currentErrorText());
        co_return;
    }
    // Drawing the icon would hold up the first frame.
    co_await sleepFor(std::chrono::milliseconds(50));
    MyWindow::setupTray();
    MyWindow::setupHotKeys();
}

}

int main(int argc, char** argv)
{
    startArguments.assign(argv, argv + argc + 1);
    reachThisComputer();
    // Views and pictures come and go: their memory is kept, since fetching it anew takes a third of a book's opening.
    mallopt(M_MMAP_THRESHOLD, 16 << 20);
    mallopt(M_TRIM_THRESHOLD, 32 << 20);
    mallopt(M_TOP_PAD, 16 << 20);
    // Else each thread would keep some for itself. With fewer, those of the start wait for each other.
    mallopt(M_ARENA_MAX, 3);
    // Qt takes the first thread that it meets for the main one.
    QThread::currentThread();
    // Parsing them takes as long as what comes before the first view.
    const std::jthread texts([] { AppTranslation::translations(); });

    printMessage = qInstallMessageHandler(printForJournal);
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QCoreApplication::setApplicationVersion(QStringLiteral("4.0.0"));
    // Where the program is installed, its windows get their icon from there.
    QGuiApplication::setDesktopFileName(QStringLiteral("com.mirt.reader"));
    QGuiApplication::setQuitOnLastWindowClosed(false);
    // The browser engine comes later. It draws with the graphics card only if it finds this.
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    Application application(argc, argv);
    // QT_QUICK_BACKEND=rhi draws with OpenGL in any case.
    if (!qEnvironmentVariableIsSet("QT_QUICK_BACKEND"))
        QQuickWindow::setGraphicsApi(hasGraphicsCard() ? QSGRendererInterface::OpenGL : QSGRendererInterface::Software);
    // It takes over the user's, where "1.5" may read as 1: in scripts, for example those that compute the colours.
    std::setlocale(LC_NUMERIC, "C");
    const Deferred<> fonts;
    const std::jthread loadingFonts([fonts] {
        ui::loadFonts();
        post([fonts] { fonts.resolve(); });
    });

    std::unique_ptr<ReaderApp> app;
    // In the loop, so that a failure can end it.
    QTimer::singleShot(0, &application, [&] { start(startUp(app, fonts), QStringLiteral("starting")); });
    const int code = application.exec();

    // What still runs on the pool may take long: the program doesn't outlive its window by more than this.
    std::thread([code] {
        std::this_thread::sleep_for(std::chrono::seconds(3));
        std::_Exit(code);
    }).detach();
    // Covers are drawn there, with fonts that go with the application object.
    app.reset();
    QThreadPool::globalInstance()->waitForDone();
    return code;
}
