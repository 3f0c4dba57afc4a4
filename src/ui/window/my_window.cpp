#include "ui/window/my_window.h"

#include "base/screen.h"
#include "base/task.h"
#include "books/backup/net_synchro.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"
#include "ui/forms/form_logic.h"
#include "ui/text/translator.h"
#include "ui/window/app_icon.h"
#include "ui/window/global_hot_key.h"
#include "ui/window/last_tasks.h"
#include "ui/window/x11.h"

#include <QInputMethod>
#include <QMenu>
#include <QPointer>
#include <QScreen>
#include <QSystemTrayIcon>
#include <QWindow>

namespace reader {

namespace {

constexpr QSize smallest(375, 667);

struct Desktop {
    QPointer<QWindow> window;
    std::unique_ptr<QSystemTrayIcon> tray;
    std::unique_ptr<QMenu> menu;
    std::unique_ptr<GlobalHotKey> bossKey;
    // Where the window was hidden: window managers would put it elsewhere.
    std::optional<QPoint> position;
};

Desktop& desktop()
{
    static Desktop desktop;
    return desktop;
}

// Other windows may still be open, and hidden ones don't count as open.
Task<> quit()
{
    co_await LastTasks::run();
    QCoreApplication::quit();
}

// Asks what becomes of that which would be lost; `goOn` is called when the program may end.
bool holdsBack(const std::function<void()>& goOn)
{
    static bool isAsking = false, isMeant = false;
    if (FormLogic::holdsBack(goOn))
        return true;
    if (isMeant || !NetSynchro::isAnyUploading())
        return false;
    const auto ask = [](std::function<void()> goOn) -> Task<> {
        isAsking = true;
        isMeant = co_await Screen::shared().ask({Trans::tr("common_prompt"), Trans::tr("backup_netdisk_exit"),
                      {{Trans::tr("common_cancel"), Question::Tone::quiet}, {Trans::tr("common_exit"), Question::Tone::danger}}})
            == 1;
        isAsking = false;
        if (isMeant)
            goOn();
    };
    if (!isAsking)
        start(ask(goOn), QStringLiteral("asking about an upload"));
    return true;
}

class MyWindowListener : public QObject {
public:
    explicit MyWindowListener(QWindow& window) : QObject(&window), m_window(window)
    {
        m_resized.setSingleShot(true);
        m_resized.setInterval(300);
        m_resized.callOnTimeout([this] { onWindowResized(); });
        window.installEventFilter(this);
    }

protected:
    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::Resize)
            m_resized.start();
        // Only now its frame is known.
        if (event->type() == QEvent::Expose && m_window.isExposed() && !std::exchange(m_isShown, true) && !fillsScreen())
            fitIntoScreen();
        if (event->type() == QEvent::Close) {
            // What an input method still holds is an unsaved change, too.
            QGuiApplication::inputMethod()->commit();
            if (holdsBack([window = QPointer(&m_window)] {
                    if (window)
                        window->close();
                })) {
                event->ignore();
                return true;
            }
            if (m_resized.isActive())
                onWindowResized();
            start(quit(), QStringLiteral("ending"));
        }
        return false;
    }

private:
    bool fillsScreen() const { return m_window.windowStates() & (Qt::WindowMaximized | Qt::WindowFullScreen); }

    void fitIntoScreen()
    {
        const QSize room = m_window.screen()->availableSize().shrunkBy(m_window.frameMargins());
        const QSize size = m_window.size().boundedTo(room);
        m_window.setMinimumSize(m_window.minimumSize().boundedTo(room));
        if (size == m_window.size())
            return;
        m_fitting = size;
        m_window.resize(size);
    }

    // The size that the user gave it, not the screen's: the next one may be larger again.
    void onWindowResized()
    {
        if (fillsScreen() || m_window.size() == m_fitting)
            return;
        m_fitting = {};
        PrefsSystem::windowSize.set(m_window.size());
    }

    QWindow& m_window;
    // The size with which it began, until the user gives it another.
    QSize m_fitting = m_window.size();
    // Desktops may tell the new size before they tell that the window is maximised.
    QTimer m_resized;
    bool m_isShown = false;
};

// Under X11 the window manager does it, if there is one.
bool canMinimise()
{
    xcb_connection_t* x = x11::connection();
    if (!x)
        return true;
    const xcb_atom_t check = x11::atomOf(x, "_NET_SUPPORTING_WM_CHECK");
    const auto manager = x11::own(
        xcb_get_property_reply(x, xcb_get_property(x, false, x11::rootWindow(x), check, XCB_ATOM_WINDOW, 0, 1), nullptr));
    return manager && xcb_get_property_value_length(manager.get()) > 0;
}

// The question is in the window, which may be hidden.
void exitUnlessHeldBack()
{
    if (holdsBack(exitUnlessHeldBack))
        MyWindow::show();
    else
        MyWindow::exit();
}

// The screen where the window was may be gone.
bool isInSight(const QRect& window)
{
    const auto shows = [&](const QScreen* screen) { return screen->geometry().intersects(window); };
    return std::ranges::any_of(QGuiApplication::screens(), shows);
}

// Qt dates its own request by the last key or click in this window: to window managers that is older than the file manager's.
void askForFocus(const QWindow& window)
{
    xcb_connection_t* x = x11::connection();
    if (!x)
        return;
    xcb_client_message_event_t request {};
    request.response_type = XCB_CLIENT_MESSAGE;
    request.format = 32;
    request.window = xcb_window_t(window.winId());
    request.type = x11::atomOf(x, "_NET_ACTIVE_WINDOW");
    // The wish comes from a program, and has no time.
    request.data.data32[0] = 1;
    const quint32 listeners = XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT;
    xcb_send_event(x, false, x11::rootWindow(x), listeners, reinterpret_cast<const char*>(&request));
    xcb_flush(x);
}

void fillMenu(QMenu& menu)
{
    menu.clear();
    QObject::connect(menu.addAction(Trans::tr(QStringLiteral("desktop_show"))), &QAction::triggered, &menu, MyWindow::show);
    menu.addSeparator();
    QObject::connect(menu.addAction(Trans::tr(QStringLiteral("desktop_exit"))), &QAction::triggered, &menu, exitUnlessHeldBack);
}

void labelTray()
{
    Desktop& d = desktop();
    d.tray->setToolTip(Trans::tr(QStringLiteral("common_appName")));
    fillMenu(*d.menu);
}

Task<> saveAndExit()
{
    co_await LastTasks::run();
    try {
        co_await withTimeout<void>([]() -> Task<> { co_await Prefs::box().flush(); }(), std::chrono::seconds(1));
    } catch (...) {
        qWarning().noquote() << "--> the last preferences weren't saved:" << currentErrorText();
    }
    std::_Exit(0);
}

}

void MyWindow::setupWindow(QWindow& window)
{
    desktop().window = &window;
    const QSize saved = PrefsSystem::windowSize().toSize();
    const QSize room = window.screen() ? window.screen()->availableSize() : saved;
    window.setMinimumSize(smallest.boundedTo(room));
    const QSize size = saved.expandedTo(smallest).boundedTo(room);
    if (size != saved)
        qInfo().noquote() << "--> the saved window is larger than the screen";
    window.resize(size);
    new MyWindowListener(window);
}

void MyWindow::setupTray()
{
    Desktop& d = desktop();
    const QIcon icon = appIcon();
    QGuiApplication::setWindowIcon(icon);
    if (!QSystemTrayIcon::isSystemTrayAvailable()) {
        qInfo().noquote() << "--> this desktop has no system tray";
        // Under X11 it may still come, and the icon then appears by itself.
        if (QGuiApplication::platformName() != QLatin1String("xcb"))
            return;
    }
    qAddPostRoutine([] { desktop() = {}; });
    d.menu = std::make_unique<QMenu>();
    d.tray = std::make_unique<QSystemTrayIcon>(icon);
    labelTray();
    QObject::connect(&Translator::shared(), &Translator::languageChanged, d.menu.get(), labelTray);
    // The desktop opens the menu itself on a right click.
    d.tray->setContextMenu(d.menu.get());
    QObject::connect(d.tray.get(), &QSystemTrayIcon::activated, d.menu.get(), [](QSystemTrayIcon::ActivationReason reason) {
        if (reason == QSystemTrayIcon::Trigger || reason == QSystemTrayIcon::DoubleClick)
            show();
    });
    d.tray->show();
}

void MyWindow::setupHotKeys()
{
    Desktop& d = desktop();
    if (!d.window)
        return;
    if (!d.bossKey) {
        d.bossKey = std::make_unique<GlobalHotKey>();
        QObject::connect(d.bossKey.get(), &GlobalHotKey::pressed, d.window, [] {
            const QWindow& window = *desktop().window;
            if (window.isVisible() && !window.windowStates().testFlag(Qt::WindowMinimized))
                hide();
            else
                show();
        });
    }
    d.bossKey->set(PrefsSystem::bossKey());
}

void MyWindow::pauseHotKeys()
{
    if (desktop().bossKey)
        desktop().bossKey->pause();
}

void MyWindow::show()
{
    Desktop& d = desktop();
    if (!d.window)
        return;
    if (const auto position = std::exchange(d.position, std::nullopt))
        d.window->setFramePosition(
            isInSight({*position, d.window->size()}) ? *position : d.window->screen()->availableGeometry().topLeft());
    d.window->setWindowStates(d.window->windowStates() & ~Qt::WindowMinimized);
    d.window->setVisible(true);
    d.window->raise();
    d.window->requestActivate();
    askForFocus(*d.window);
}

void MyWindow::hide()
{
    Desktop& d = desktop();
    if (!d.window)
        return;
    const bool hasIcon = d.tray && QSystemTrayIcon::isSystemTrayAvailable();
    if (hasIcon || (!canMinimise() && d.bossKey && d.bossKey->isGlobal())) {
        d.position = d.window->framePosition();
        d.window->hide();
    } else {
        d.window->setWindowStates(d.window->windowStates() | Qt::WindowMinimized);
    }
}

void MyWindow::exit() { start(saveAndExit(), QStringLiteral("ending")); }

}
