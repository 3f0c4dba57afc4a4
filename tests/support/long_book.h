// A novel of many chapters on a site of its own, in the library with the source for it.
#pragma once

#include "store/book_dbm.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "support/outcome.h"
#include "support/test_site.h"

namespace reader {

// Serves a contents page and its chapter pages from a test site, then stores a source whose rules
// fit that markup and a book that points to it. The constructor waits for both writes, so the
// library is ready when it returns.
struct LongBook {
    TestSite site;
    // Needs the site above it: members are made in the order of their declaration.
    QString url = site.url("/book");

    explicit LongBook(int chapters)
    {
        QByteArray page = "<h1>Name</h1>";
        for (int i = 1; i <= chapters; ++i) {
            const QByteArray path = "/chapters/" + QByteArray::number(i);
            page += "<li><a href=" + path + ">Chapter " + QByteArray::number(i) + "</a></li>";
            site.on(path, TestSite::Answer("<p>" + QByteArray("The text of this chapter.<br>").repeated(200) + "</p>"));
        }
        site.on("/book", TestSite::Answer(page));
        BookSourceFields source;
        source.bookSourceUrl = site.url();
        source.ruleToc = {.chapterList = "li", .chapterName = "a@text", .chapterUrl = "a@href"};
        source.ruleContent.content = "p@text";
        await(Dbm::bookSource().upsertAll({source}));
        // The origin equals the source's bookSourceUrl, which ties the book to its rules.
        await(Dbm::book().upsertAll({std::make_shared<Book>(BookFields {.bookUrl = url, .origin = site.url(), .name = "Name"})}));
    }
};

}
