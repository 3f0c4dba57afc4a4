/*
 * Leads to a book and tells which page is on top. gotoRead first looks for the library's own book,
 * then chooses a screen by its type. For the reader it prefers one that is open, found through
 * Logic, and makes a new route only without one.
 */
#include "ui/navigation/get_navigation_ext.h"

#include "books/book_utils.h"
#include "books/stored_book_props.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/open_reader.h"
#include "ui/web/open_link.h"

namespace reader {

namespace {

const auto readerRoute = QStringLiteral("/read3rd");

Task<> open(QString route, QVariant argument, RouteParameters parameters)
{
    co_await Navigator::shared().open(route, argument, parameters);
}

// A failure is only logged, and the caller gets the book as far as it came: the given one, or the
// library's when only opening its source failed.
Task<BookPtr> ownBook(BookPtr book)
{
    try {
        book = co_await BookUtils::ownBook(book);
        co_await BookProps::openBookSource(book);
    } catch (...) {
        // It can be read all the same.
        qWarning().noquote() << "looking for a book:" << currentErrorText();
    }
    co_return book;
}

void showIn(OpenReader& reader, const BookPtr& book, std::optional<qint64> index, std::optional<double> progress)
{
    if (reader.book()->bookUrl != book->bookUrl)
        reader.openAt(book, index, progress);
    // Without a place one reads on where one was, not at the chapter's beginning.
    else if (index || progress)
        reader.toChapterAtProgress(index.value_or(-1) >= 0 ? *index : book->durChapterIndex, progress.value_or(0));
    else
        reader.readOn();
}

// From the chapter that was picked, or else from where the listener was.
Task<> listen(BookPtr book, std::optional<qint64> picked)
{
    RouteParameters parameters;
    if (picked && *picked >= 0) {
        // The picked chapter is set on a copy, so the book that others hold keeps its place.
        book = book->copyWith();
        book->durChapterIndex = *picked;
        parameters.append({QStringLiteral("from"), QStringLiteral("read")});
    }
    co_await open(QStringLiteral("/speech"), QVariant::fromValue(book), parameters);
}

Task<> gotoNamed(BookPtr book, std::optional<qint64> index, std::optional<double> progress)
{
    if (auto* reader = Logic::find<OpenReader>()) {
        // What lies above the reader closes first. The prefix also matches a route name with
        // parameters behind it.
        Navigator::shared().closeUntil([](const Route& route) { return route.name().startsWith(readerRoute); });
        co_return showIn(*reader, book, index, progress);
    }
    co_await open(readerRoute, QVariant::fromValue(book), GetNavigationExt::placeParameters(index, progress));
}

}

bool GetNavigationExt::isRoute(const QString& name) { return RouteName::path(Navigator::shared().current()) == name; }

RouteParameters GetNavigationExt::placeParameters(std::optional<qint64> index, std::optional<double> progress)
{
    RouteParameters parameters;
    if (index)
        parameters.append({QStringLiteral("index"), QString::number(*index)});
    // The shortest text that reads back as the same number, so no precision is lost on the way.
    if (progress)
        parameters.append({QStringLiteral("progress"), QString::number(*progress, 'g', QLocale::FloatingPointShortest)});
    return parameters;
}

void GetNavigationExt::updateReader(const QString& bookUrl, const BookPtr& book)
{
    auto* reader = Logic::find<OpenReader>();
    if (reader && reader->book()->bookUrl == bookUrl)
        reader->setBook(book);
}

Task<> GetNavigationExt::gotoRead(BookPtr given, std::optional<qint64> index, std::optional<double> progress)
{
    // A second click may come before the first one has opened the book.
    static bool isOpening = false;
    if (!given || isOpening)
        co_return;
    isOpening = true;
    const BookPtr book = co_await ownBook(given);
    // Reset before a page opens, because that wait lasts until the user leaves it. ownBook catches
    // its exceptions, so none of them skips this line.
    isOpening = false;
    // With a progress the index is dropped and listening goes on where it was: index 7 alone is
    // passed on, index 7 with 0.5 isn't.
    if (book->type == BookType::audio)
        co_await listen(book, progress ? std::nullopt : index);
    else if (book->type == BookType::file)
        co_await open(u"/web"_qs, visitFor(book->source.get()), {{u"url"_qs, book->fullUrl()}, {u"title"_qs, book->name}});
    else
        co_await gotoNamed(book, index, progress);
}

}
