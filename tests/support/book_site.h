// A small book site with a source for it: it finds a few books for every keyword, each with details, a cover and a long
// table of contents, and has two categories to discover.
#pragma once

#include "model/book_source.h"
#include "support/test_site.h"

#include <QBuffer>
#include <QPainter>
#include <QUrlQuery>

namespace reader {

// The pages and the rules in source() belong together: a tag changed in list() or in a handler
// needs the same change in the matching rule.
class BookSite {
public:
    explicit BookSite(const QString& name) : m_name(name)
    {
        m_site.on("/search", [](const TestSite::Request& request) {
            QUrlQuery query(QString::fromUtf8(request.query));
            const QString keyword = query.queryItemValue("q", QUrl::FullyDecoded);
            return TestSite::Answer(
                list({{keyword, "刘慈欣"}, {"关于" + keyword + "的一切：从人物、情节到背景设定的完整指南", "佚名"},
                    {"A Reader's Companion to " + keyword + " and Other Stories from the Far Side", "Jane Q. Public"}}));
        });
        // category is copied into the handler, which is called long after the loop has ended.
        for (const QByteArray category : {"new", "best"}) {
            m_site.on("/" + category, [category](const TestSite::Request& request) {
                const int page = QUrlQuery(QString::fromUtf8(request.query)).queryItemValue("page").toInt();
                QList<Book> books;
                // Pages after the third are empty, so paging comes to an end. Page 2 of "new"
                // holds "new 200" to "new 211".
                for (int i = 0; i < 12 && page <= 3; ++i)
                    books.append({QStringLiteral("%1 %2").arg(QString::fromUtf8(category)).arg(page * 100 + i), "某人"});
                return TestSite::Answer(list(books));
            });
        }
        m_site.on("/book", [](const TestSite::Request& request) {
            const QString name = QUrlQuery(QString::fromUtf8(request.query)).queryItemValue("n", QUrl::FullyDecoded);
            QString page
                = "<h1>" + name + "</h1><em>科幻\n长篇\n获奖作品</em><s>88.2万字</s><div>" + intro().repeated(4) + "</div>";
            // All 120 links lead to the one handler for /chapter, which gives the same words
            // whatever i is.
            for (int i = 1; i <= 120; ++i)
                page += QStringLiteral("<li><a href='/chapter?i=%1'>第%1章 疯狂年代</a></li>").arg(i);
            return TestSite::Answer(page.toUtf8());
        });
        m_site.on("/chapter", TestSite::Answer("<p>words</p>"));
        // The seed is the length of the encoded title, so a book keeps its cover from one request
        // to the next.
        m_site.on("/cover",
            [](const TestSite::Request& request) { return TestSite::Answer(cover(request.query.size()), "image/png"); });
    }

    TestSite& site() { return m_site; }
    BookSourceFields source() const
    {
        BookSourceFields source;
        source.bookSourceUrl = m_site.url();
        source.bookSourceName = m_name;
        source.bookSourceGroup = "测试";
        // A fixed one: nobody tests it.
        source.weight = 9;
        // The handlers read these two placeholders back as q and page.
        source.searchUrl = "/search?q={{key}}";
        source.enabledExplore = true;
        source.exploreUrl = "新书::/new?page={{page}}\n最佳::/best?page={{page}}";
        // Designated initializers have to follow the order in which the fields are declared.
        source.ruleSearch = {.author = "i@text",
            .bookList = ".item",
            .bookUrl = "a@href",
            .coverUrl = "img@src",
            .intro = "p@text",
            .kind = "u@text",
            .lastChapter = "b@text",
            .name = "a@text"};
        // Search and discovery pages both come from list(), so the same rules fit.
        source.ruleExplore = source.ruleSearch;
        source.ruleBookInfo = {.intro = "div@text", .kind = "em@text", .name = "h1@text", .wordCount = "s@text"};
        source.ruleToc = {.chapterList = "li", .chapterName = "a@text", .chapterUrl = "a@href"};
        source.ruleContent.content = "p@text";
        return source;
    }

private:
    struct Book {
        QString name;
        QString author;
    };

    static QString intro()
    {
        return QStringLiteral("一艘旧船、三个各怀心事的水手和一张画错的海图：他们越往北走，地图上的名字就越少，最后只剩下风。");
    }
    static QByteArray list(const QList<Book>& books)
    {
        QString page;
        for (const Book& book : books) {
            // Encoding also turns the apostrophe in "A Reader's Companion" into %27; left as it
            // is, it would end the single-quoted attribute early.
            const QString encoded = QString::fromLatin1(QUrl::toPercentEncoding(book.name));
            page += "<div class=item><img src='/cover?" + encoded + "'><a href='/book?n=" + encoded + "'>" + book.name + "</a><i>"
                + book.author + "</i><u>科幻</u><b>第120章 疯狂年代</b><p>" + intro() + "</p></div>";
        }
        return page.toUtf8();
    }
    static QByteArray cover(qsizetype seed)
    {
        QImage picture(300, 450, QImage::Format_RGB32);
        // The remainder keeps the hue below 360: a seed of 10 gives 470 % 360 = 110.
        picture.fill(QColor::fromHsv(int(seed * 47 % 360), 140, 150));
        QPainter painter(&picture);
        painter.setPen(Qt::NoPen);
        painter.setBrush(QColor(255, 255, 255, 60));
        painter.drawEllipse(QPointF(150, 180), 90, 90);
        QByteArray data;
        QBuffer buffer(&data);
        picture.save(&buffer, "PNG");
        return data;
    }

    QString m_name;
    TestSite m_site;
};

}
