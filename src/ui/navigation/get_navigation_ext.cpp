#include "ui/navigation/get_navigation_ext.h"

#include "model/book.h"
#include "ui/navigation/app_routes_observer.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/open_reader.h"

namespace reader {

namespace {

const auto readerRoute = QStringLiteral("/read3rd");

void openReader(const BookPtr& book, const RouteParameters& parameters)
{
    Navigator::shared().open(readerRoute, QVariant::fromValue(book), parameters);
}

// Shows the book in the reader that is open.
void reuseReader(
    const BookPtr& book, std::optional<qint64> index, std::optional<double> progress, const RouteParameters& parameters)
{
    try {
        auto* reader = Logic::find<OpenReader>();
        if (!reader)
            throw Error(QStringLiteral("the reader has no logic"));
        const BookPtr open = reader->book();
        if (open && open->bookUrl == book->bookUrl)
            reader->toChapterAtProgress(index.value_or(-1) >= 0 ? *index : book->durChapterIndex, progress.value_or(0));
        else
            reader->setBook(book);
        return;
    } catch (...) {
        qWarning().noquote() << "--> the open reader doesn't take the book:" << currentErrorText();
    }
    openReader(book, parameters);
}

void gotoNamed(const BookPtr& book, std::optional<qint64> index, std::optional<double> progress)
{
    RouteParameters parameters;
    if (index)
        parameters.append({QStringLiteral("index"), QString::number(*index)});
    if (progress)
        parameters.append({QStringLiteral("progress"), QString::number(*progress, 'g', QLocale::FloatingPointShortest)});

    if (!AppRoutesObserver::hasRoute(readerRoute))
        return openReader(book, parameters);
    Navigator::shared().closeUntil([](const Route& route) { return route.name().startsWith(readerRoute); });
    reuseReader(book, index, progress, parameters);
}

}

bool GetNavigationExt::isRoute(const QString& name) { return RouteName::path(Navigator::shared().current()) == name; }

void GetNavigationExt::gotoRead(const BookPtr& book, std::optional<qint64> index, std::optional<double> progress)
{
    if (!book)
        return;
    if (book->type == BookType::audio) {
        Navigator::shared().open(QStringLiteral("/speech"), QVariant::fromValue(book));
    } else if (book->type == BookType::file) {
        Navigator::shared().open(
            QStringLiteral("/web"), {}, {{QStringLiteral("url"), book->fullUrl()}, {QStringLiteral("title"), book->name}});
    } else {
        gotoNamed(book, index, progress);
    }
}

}
