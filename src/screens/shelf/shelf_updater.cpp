#include "screens/shelf/shelf_updater.h"

#include "base/concurrent_queue.h"
#include "base/connectivity_manager.h"
#include "base/screen.h"
#include "books/book_on_read.h"
#include "settings/prefs_network.h"
#include "settings/trans.h"
#include "ui/pictures/net_picture.h"

#include <QScopeGuard>

#include <algorithm>

namespace reader {

namespace {

using namespace std::chrono_literals;

// Each book waits as long between two looks.
constexpr auto shortestPause = 120s;

void tell(const char* key) { Screen::shared().toast(Trans::tr(QString::fromLatin1(key))); }

// Nobody waits for it, and it goes to the sites that are being read from.
int width() { return int(std::min<qint64>(PrefsNetwork::concurrency(), 4)); }

// On a copy: all the chapters that the site gives go with it, and the shelf's own books live on. Those show that it is under way.
Task<> lookForNews(BookPtr book)
{
    const auto copy = std::make_shared<Book>(BookFields(*book));
    book->chaptersLoading = true;
    const auto end = qScopeGuard([=] {
        book->lastCheckTime = copy->lastCheckTime;
        if (!book->chaptersTask)
            book->chaptersLoading = false;
    });
    co_await BookOnRead::api_upgradeChapters(copy);
}

bool mayHaveNews(const Book& book) { return book.canUpdate != 0 && isNetwork(BookOnRead::family(book)); }

}

void ShelfUpdater::update(const QList<BookPtr>& books, const QString& place)
{
    NetPicture::retry();
    if (m_running)
        return;
    QList<BookPtr> waiting;
    std::ranges::copy_if(books, std::back_inserter(waiting), [](const BookPtr& book) { return mayHaveNews(*book); });
    // Those who only listen hear that it is over.
    if (waiting.isEmpty()) {
        emit runningChanged();
    } else if (!ConnectivityManager::instance().isOnline()) {
        tell("shelf_updateOffline");
        emit runningChanged();
    } else if (!place.isEmpty() && !m_pauses.value(place).hasExpired()) {
        tell("shelf_updateLimit");
        emit runningChanged();
    } else {
        m_pauses.insert(place, QDeadlineTimer(shortestPause));
        start(run(waiting), QStringLiteral("updating the shelf"));
    }
}

PageTask<> ShelfUpdater::run(QList<BookPtr> books)
{
    setRunning(true);
    ConcurrentQueue queue(30s, width());
    const Subscription widths = PrefsNetwork::concurrency.onChange([&queue] { queue.setConcurrency(width()); });
    const auto lookAt = [](BookPtr book) { return [book] { return lookForNews(book); }; };
    std::vector<decltype(lookAt(nullptr))> jobs;
    std::ranges::transform(books, std::back_inserter(jobs), lookAt);
    co_await queue.addAll(std::move(jobs));
    setRunning(false);
}

void ShelfUpdater::setRunning(bool running)
{
    m_running = running;
    emit runningChanged();
}

}
