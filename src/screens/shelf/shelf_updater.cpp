/*
 * Checks books for new chapters in the background, several at a time and spread over their sites.
 * update() drops books that can't have news and turns the request down while a run is under way,
 * when offline or when the place was updated too recently; begin() then sorts the books into a
 * queue for each site. goOn() starts lookAt() for as many as the setting allows, and lookAt()
 * calls goOn() again when it is done. The run ends there too, once the queues are empty and
 * nothing is under way.
 */
#include "screens/shelf/shelf_updater.h"

#include "base/connectivity_manager.h"
#include "base/freed_memory.h"
#include "base/screen.h"
#include "books/book_on_read.h"
#include "settings/prefs_network.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "ui/pictures/net_picture.h"

#include <QScopeGuard>

#include <algorithm>

namespace reader {

namespace {

using namespace std::chrono_literals;

// Each book waits as long between two looks.
constexpr auto shortestPause = 120s;

void tell(const char* key) { Screen::shared().toast(Trans::tr(QString::fromLatin1(key))); }

enum class Found {
    list,
    nothing,
    barred, // its source may not enter the local network yet
};

// On a copy: all the chapters that the site gives go with it, and the shelf's own books live on. Those show that it is under way.
Task<Found> lookForNews(BookPtr book, CancelToken cancel)
{
    // A book that may not be checked now counts as one whose list is known, and its site isn't
    // asked.
    if (!BookOnRead::mayBeChecked(*book))
        co_return Found::list;
    const auto copy = std::make_shared<Book>(BookFields(*book));
    copy->cancelToken = cancel;
    book->chaptersLoading = true;
    // Runs on each way out, exceptions included. The loading mark stays if the shelf's book has a
    // chaptersTask of its own by then.
    const auto end = qScopeGuard([=] {
        book->lastCheckTime = copy->lastCheckTime;
        if (!book->chaptersTask)
            book->chaptersLoading = false;
    });
    // Deleted while it waited for its turn, it would leave chapters behind.
    if (!co_await Dbm::book().get(book->bookUrl))
        co_return Found::list;
    co_await BookOnRead::api_upgradeChapters(copy);
    // Success shows in the copy: once it is no longer due for a check, the list has come.
    if (!BookOnRead::mayBeChecked(*copy))
        co_return Found::list;
    co_return copy->source && copy->source->isBarred ? Found::barred : Found::nothing;
}

bool mayHaveNews(const Book& book) { return book.canUpdate != 0 && isNetwork(BookOnRead::family(book)); }

}

void ShelfUpdater::update(const QList<BookPtr>& books, const QString& place)
{
    // Comes before the check, so that pictures are tried again even while a run is under way.
    NetPicture::retry();
    if (isRunning())
        return;
    QList<BookPtr> waiting;
    std::ranges::copy_if(books, std::back_inserter(waiting), [](const BookPtr& book) { return mayHaveNews(*book); });
    // A view that only listens hears that it is over.
    if (waiting.isEmpty()) {
        emit runningChanged();
    } else if (!ConnectivityManager::instance().isOnline()) {
        tell("shelf_updateOffline");
        emit runningChanged();
    } else if (!place.isEmpty() && !m_pauses.value(place).hasExpired()) {
        tell("shelf_updateLimit");
        emit runningChanged();
    } else {
        // The pause counts from the start of a run, so a place updated at 0 s is turned down until
        // 120 s. An attempt made offline doesn't use it up. A place not seen before gets a default
        // QDeadlineTimer, which has already expired.
        m_pauses.insert(place, QDeadlineTimer(shortestPause));
        begin(waiting);
    }
}

void ShelfUpdater::begin(const QList<BookPtr>& books)
{
    m_waiting.clear();
    m_failed.clear();
    m_all = m_known = m_barred = 0;
    for (const BookPtr& book : books) {
        const QString site = SiteTurns::siteOf(book->bookUrl);
        m_sites.forgive(site);
        // m_all numbers the books and ends as their count: three books get the places 0, 1 and 2,
        // and m_all is 3.
        m_waiting[site] += Look {book, site, m_all++};
    }
    m_cancel = m_job.begin(Trans::tr("shelf_update"));
    // Queued, so that goOn() runs from the event loop and not in the middle of the cancelling.
    m_cancelled = m_cancel.onCancel([this] { QMetaObject::invokeMethod(this, &ShelfUpdater::goOn, Qt::QueuedConnection); });
    m_widths = PrefsNetwork::concurrency.onChange([this] { goOn(); });
    emit runningChanged();
    goOn();
}

// The first book of the site on which the least is under way.
std::optional<ShelfUpdater::Look> ShelfUpdater::takeNext()
{
    // Tuples compare from the left and false sorts before true: sites that may begin come first,
    // then those with the fewest looks, then the lowest place. With two looks running on one site
    // and one on another, the second wins, even if its book stands further down the shelf.
    const auto turn = [this](const QList<Look>& looks) {
        const Look& first = looks.first();
        return std::tuple(!m_sites.mayBegin(first.site), m_sites.running(first.site), first.place);
    };
    const auto next = std::ranges::min_element(m_waiting, {}, turn);
    // If the smallest may not begin, no site may, since that flag is compared first.
    if (next == m_waiting.end() || !m_sites.mayBegin(next.key()))
        return std::nullopt;
    const Look look = next->takeFirst();
    // An empty queue must not stay in the map, because the comparison above reads the first look
    // of every queue.
    if (next->isEmpty())
        m_waiting.erase(next);
    return look;
}

void ShelfUpdater::goOn()
{
    if (m_cancel.isCancelled())
        m_waiting.clear();
    while (m_looking < PrefsNetwork::backgroundConcurrency()) {
        const auto next = takeNext();
        if (!next)
            break;
        start(lookAt(*next), QStringLiteral("updating a book"));
    }
    // Books that wait for a resting site keep the run open, and m_sites calls goOn() later. The
    // last condition stops a late call, such as the queued one after cancelling, from ending the
    // job twice.
    if (m_looking > 0 || !m_waiting.isEmpty() || !isRunning())
        return;
    m_widths = {};
    // Barred books are in m_failed as well: with five failures, two of them barred, the text gives
    // 5 and then adds 2.
    QString result = Trans::tr("shelf_updateFailed", {{"m", QString::number(m_failed.size())}});
    if (m_barred > 0)
        result += Trans::tr("shelf_updateBarred", {{"n", QString::number(m_barred)}});
    m_job.end(m_failed.isEmpty() ? QString() : result, m_failed);
    emit runningChanged();
    giveBackFreedMemory();
}

PageTask<> ShelfUpdater::lookAt(Look look)
{
    // Both counts go up before the first wait, since goOn() and takeNext() decide by them whether
    // another look may start.
    ++m_looking;
    m_sites.begin(look.site);
    auto found = Found::nothing;
    bool isLate = false;
    try {
        found = co_await withTimeout(lookForNews(look.book, m_cancel), 30s);
    } catch (const TimeoutError&) {
        isLate = true;
        qWarning().noquote() << "updating" << look.book->name << "took too long";
    } catch (...) {
        printFailure(look.book->name, std::current_exception());
    }
    // Books that were checked just now would pile up on the stack.
    co_await roundRobin();
    --m_looking;
    using enum SiteTurns::Answer;
    // Must come before isResting() and isLost() are asked below. A barred source isn't reported as
    // a refusal by the site.
    m_sites.end(look.site, found == Found::list ? given : found == Found::barred ? unknown : refused);
    m_known += found == Found::list;
    // After cancelling, a book without news is neither tried again nor listed as failed. Otherwise
    // it gets a second look, unless it was late, and further ones while its site rests. With ten
    // books, the one at place 3 goes back with place 13, behind the first looks.
    const bool counts = !m_cancel.isCancelled();
    if (found == Found::barred && counts) {
        ++m_barred;
        m_failed += look.book->name;
    } else if (found == Found::nothing && counts) {
        // The site may be away for a moment.
        if (m_sites.isResting(look.site) || (!isLate && !look.isSecond))
            m_waiting[look.site] += Look {look.book, look.site, m_all + look.place, true};
        else
            m_failed += look.book->name;
        // A lost site's whole queue fails without being asked. The book just looked at is counted
        // once: it either went back into that queue or is in m_failed already.
        if (m_sites.isLost(look.site)) {
            for (const Look& lost : m_waiting.take(look.site))
                m_failed += lost.book->name;
        }
    }
    // Counts settled books, not looks: 6 known and 1 failed out of 10 give 0.7. A book that was
    // queued again adds nothing yet.
    m_job.setProgress(double(m_known + m_failed.size()) / double(m_all));
    goOn();
}

}
