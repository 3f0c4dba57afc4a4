/*
 * Runs the listener on a thread of its own and does the deciding on the interface's: requests come
 * over by post(), the router answers them or admit() asks the user, and the result goes back
 * through `done`. Starting and stopping take turns on m_switch. m_visit stands for one run, so a
 * coroutine that has waited compares its copy with the member to learn whether that run is over.
 */
#include "server/server.h"

#include "base/screen.h"
#include "server/api.h"
#include "server/local_address.h"
#include "server/web_page.h"
#include "settings/folder.h"
#include "settings/trans.h"

#include <QDebug>

namespace reader {

namespace {

constexpr quint16 kPort = 10101;
// Whoever knocks from ever new addresses is not asked about any more, for some time.
constexpr int kMostRefusals = 3;
constexpr auto kPeace = std::chrono::minutes(5);

// Runs the function on the listener's thread and gives its result.
template <typename F> Deferred<std::invoke_result_t<F>> runOn(QObject* listener, F function)
{
    using T = std::invoke_result_t<F>;
    // Every copy of it shares one result. A failure crosses the threads as an exception pointer
    // and is thrown again in whoever awaits, which is how start() gets the listener's
    // PortTakenError.
    Deferred<T> result;
    QMetaObject::invokeMethod(listener, [result, function = std::move(function)] {
        try {
            post([result, value = function()] { result.resolve(value); });
        } catch (...) {
            post([result, error = std::current_exception()] { result.reject(error); });
        }
    });
    return result;
}

// `done` isn't called when the task throws, so admit() has to turn a failed question into a
// refusal itself. Both arguments are taken by value, since the caller's lambda is gone while this
// waits.
template <typename T> Task<> handOn(Task<T> task, std::function<void(T)> done) { done(co_await task); }

}

Server& Server::shared()
{
    static Server server;
    return server;
}

Server::Server()
{
    BookApiOnServer::addBookApi(m_router);
    GroupApiOnServer::addGroupApi(m_router);
    ReadApiOnServer::addReadApi(m_router);
    FavoriteApiOnServer::addFavoriteApi(m_router);
    SourceApiOnServer::addSourceApi(m_router);

    // Both functions are called on the listener's thread, and their references end with the call,
    // so the posted lambdas hold copies. Plain start() would mean the member, hence
    // reader::start().
    m_listener = new ServerListener({
        [this](const ServerListener::Device& device, bool asks, const std::function<void(bool)>& done) {
            post([=, this] { reader::start(handOn(admit(device, asks), done), QStringLiteral("admitting a device")); });
        },
        [this](const ServerRequest& request, const std::function<void(ServerReply)>& done) {
            post([=, this] {
                qDebug().noquote() << "server:" << request.method << request.path;
                reader::start(handOn(m_router.answer(request), done), QStringLiteral("answering a device"));
            });
        },
    });
    // An object with a parent couldn't be moved. Its children, such as the QTcpServer, move along.
    m_listener->moveToThread(&m_thread);
    QObject::connect(&m_thread, &QThread::finished, m_listener, &QObject::deleteLater);
    m_thread.setObjectName(QStringLiteral("server"));
    m_thread.start();
}

Server::~Server()
{
    m_thread.quit();
    // Destroying a QThread that still runs would end the program.
    m_thread.wait();
}

Task<> Server::start()
{
    const auto turn = co_await m_switch.turn();
    // Looked at only when it is our turn: a stop() before this one may have changed it.
    if (isRunning())
        co_return;
    const auto files = co_await runOnPool([] { return unpackWebPage(); });
    const QString uploads = Folder::temp().filePath(QStringLiteral("upload-XXXXXX"));
    // When this throws, m_visit is still null, so the server counts as stopped and can be started
    // again.
    m_port = co_await runOn(m_listener, [=, this] { return m_listener->open(kPort, files, uploads); });
    m_logger = Logger::create(QStringLiteral("com.mirt.reader.server"));
    m_following = m_logger->listen([this](const LogRecord& record) {
        sendLog(record.levelName + u": "_qs + record.loggerName + u": "_qs + record.message);
    });
    // Until here admit() refuses whoever knocks at the open port.
    m_visit = std::make_shared<Visit>();
}

Task<> Server::stop()
{
    const auto turn = co_await m_switch.turn();
    if (!isRunning())
        co_return;
    // Goes before the wait, so that questions still open end as refusals.
    m_visit.reset();
    m_following.cancel();
    m_port = 0;
    co_await runOn(m_listener, [this] {
        m_listener->close();
        // runOn() needs a value to resolve with.
        return true;
    });
}

QString Server::link() const { return u"http://"_qs + ip() + ':' + port(); }

QString Server::ip() const { return localAddress(activeLinks(), isRunning() ? routedAddress() : QHostAddress(), isRunning()); }

void Server::sendLog(const QString& line) const
{
    QMetaObject::invokeMethod(m_listener, [=, this] { m_listener->sendLog(line); });
}

Task<bool> Server::admit(ServerListener::Device device, bool asks)
{
    const auto visit = m_visit;
    if (!visit)
        co_return false;
    if (const auto known = visit->devices.find(device); known != visit->devices.end()) {
        // A copy, because the entry may be erased while this waits.
        const Deferred<bool> answer = known->second;
        if (!asks && !answer.isDone())
            co_return false;
        const bool isIn = co_await answer;
        co_return visit == m_visit ? isIn : false;
    }
    // One question at a time: what waits behind it would hold the window for as long as somebody likes.
    if (!asks || m_isAsking || !visit->peace.hasExpired())
        co_return false;

    // Entered before the question, so that further connections of the device wait for the same
    // answer instead of being turned away.
    const Deferred<bool> answer;
    visit->devices.emplace(device, answer);
    m_isAsking = true;
    std::optional<int> chosen;
    try {
        const Question question {.title = Trans::tr("server_admit"),
            .text = Trans::tr("server_admitTips", {{"ip", device.first}}),
            .answers
            = {{Trans::tr("server_refuse"), Question::Tone::quiet}, {Trans::tr("server_allow"), Question::Tone::danger}}};
        chosen = co_await Screen::shared().ask(question);
    } catch (...) {
        printFailure(QStringLiteral("asking about a device"), std::current_exception());
    }
    m_isAsking = false;
    // The answers count from 0, so 1 is "allow"; no choice and a failed question are both false.
    const bool isIn = chosen == 1;
    // Refusing twice and then dismissing the question makes 3 and brings the five minutes; refuse,
    // allow, refuse leaves 1.
    visit->refusals = isIn ? 0 : visit->refusals + 1;
    if (visit->refusals == kMostRefusals) {
        visit->refusals = 0;
        visit->peace.setRemainingTime(kPeace);
    }
    // "Not now": the device may knock again.
    if (!chosen)
        visit->devices.erase(device);
    // Also after the entry is erased: those who wait hold copies and get their false.
    answer.resolve(isIn);
    co_return visit == m_visit ? isIn : false;
}

}
