#include "screens/shelf/shelf_updater.h"

#include "base/connectivity_manager.h"
#include "base/freed_memory.h"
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
// False when the site gave nothing.
Task<bool> lookForNews(BookPtr book, CancelToken cancel)
{
    if (!BookOnRead::mayBeChecked(*book))
        co_return true;
    const auto copy = std::make_shared<Book>(BookFields(*book));
    copy->cancelToken = cancel;
    book->chaptersLoading = true;
    const auto end = qScopeGuard([=] {
        book->lastCheckTime = copy->lastCheckTime;
        if (!book->chaptersTask)
            book->chaptersLoading = false;
    });
    co_await BookOnRead::api_upgradeChapters(copy);
    co_return !BookOnRead::mayBeChecked(*copy);
}

bool mayHaveNews(const Book& book) { return book.canUpdate != 0 && isNetwork(BookOnRead::family(book)); }

}

void ShelfUpdater::update(const QList<BookPtr>& books, const QString& place)
{
    NetPicture::retry();
    if (isRunning())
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
        begin(waiting);
    }
}

void ShelfUpdater::begin(const QList<BookPtr>& books)
{
    m_waiting = books;
    m_all = books.size();
    m_failed.clear();
    m_cancel = m_job.begin(Trans::tr("shelf_update"));
    m_widths = PrefsNetwork::concurrency.onChange([this] { goOn(); });
    emit runningChanged();
    goOn();
}

void ShelfUpdater::goOn()
{
    if (m_cancel.isCancelled())
        m_waiting.clear();
    while (m_looking < width() && !m_waiting.isEmpty())
        start(lookAt(m_waiting.takeFirst()), QStringLiteral("updating a book"));
    if (m_looking > 0 || !isRunning())
        return;
    m_widths = {};
    const QString result = Trans::tr("shelf_updateFailed", {{"m", QString::number(m_failed.size())}});
    m_job.end(m_failed.isEmpty() ? QString() : result, m_failed);
    emit runningChanged();
    giveBackFreedMemory();
}

PageTask<> ShelfUpdater::lookAt(BookPtr book)
{
    ++m_looking;
    bool isKnown = false;
    try {
        isKnown = co_await withTimeout(lookForNews(book, m_cancel), 30s);
    } catch (const TimeoutError&) {
        qWarning().noquote() << "updating" << book->name << "took too long";
    }
    // Books that were checked just now would pile up on the stack.
    co_await roundRobin();
    --m_looking;
    if (!isKnown && !m_cancel.isCancelled())
        m_failed += book->name;
    m_job.setProgress(1 - double(m_waiting.size() + m_looking) / double(m_all));
    goOn();
}

}
