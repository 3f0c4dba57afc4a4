// The shelf of a large library, as its screen loads it after each change.

#include "store/book_dbm.h"
#include "store/reader_database.h"
#include "support/outcome.h"

#include <QTemporaryDir>

#include <benchmark/benchmark.h>

using namespace reader;

namespace {

void shelfOf5000Books(benchmark::State& state)
{
    const QTemporaryDir folder;
    const BookDbm manager(std::make_shared<store::DataDatabase>(folder.filePath("shelf.sqlite")));
    BookDbm::Books books;
    for (int i = 0; i < 5000; ++i) {
        BookFields book;
        book.bookUrl = QString("https://site.example/%1").arg(i);
        book.intro = QString(300, u'介');
        // Most of a row is the source that it carries.
        book.bookSource = QString(8000, u'x');
        book.shelf = true;
        book.durChapterTime = i * 7919 % 5000;
        books += std::make_shared<Book>(book);
    }
    await(manager.upsertAll(books));

    BookFetch fetch;
    fetch.shelf = true;
    for (auto _ : state)
        benchmark::DoNotOptimize(await(manager.gets(fetch)));
}
BENCHMARK(shelfOf5000Books)->Unit(benchmark::kMillisecond);

}
