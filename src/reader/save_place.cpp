#include "reader/save_place.h"

#include "base/save_or_tell.h"
#include "store/book_dbm.h"
#include "store/dbm.h"

#include <QHash>

namespace reader {

namespace {

using namespace std::chrono_literals;

constexpr auto kPause = 3s;
constexpr int kMostTries = 200;

// By the books' addresses: how often somebody was somewhere else. A new place ends the tries for the former one.
QHash<QString, int>& places()
{
    static QHash<QString, int> places;
    return places;
}

Task<> goOnTrying(BookPtr book, qint64 index, qint64 page, std::optional<BookProps::Place> place, qint64 reachedAt)
{
    const int number = places()[book->bookUrl];
    for (int i = 0; i < kMostTries; ++i) {
        co_await sleepFor(kPause);
        if (places()[book->bookUrl] != number)
            co_return;
        try {
            co_await saveOrTell(u"read_place"_qs, Dbm::book().read(book, index, page, place, reachedAt));
            co_return;
        } catch (...) {
            // The place can't be stored yet.
        }
    }
}

}

Task<> savePlace(BookPtr book, qint64 index, qint64 page, std::optional<BookProps::Place> place, qint64 reachedAt)
{
    ++places()[book->bookUrl];
    std::exception_ptr failure;
    try {
        co_await saveOrTell(u"read_place"_qs, Dbm::book().read(book, index, page, place, reachedAt));
    } catch (...) {
        failure = std::current_exception();
    }
    if (!failure)
        co_return;
    // The reader goes on with the book itself.
    const auto copy = std::make_shared<Book>(static_cast<const BookFields&>(*book));
    copy->chapters = book->chapters;
    start(goOnTrying(copy, index, page, place, reachedAt), QStringLiteral("saving the position later"));
    std::rethrow_exception(failure);
}

}
