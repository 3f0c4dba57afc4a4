// A site with hardly anything but a novel. Small things differ: each of them has led astray once.
#pragma once

#include "books/novel_sites.h"

namespace reader {

struct Plain {
    // Of the contents, of its further pages, and of the chapters and theirs.
    QString contents;
    QString furtherContents;
    QString chapter;
    QString furtherPage;
    // The contents' title.
    QString title = u"山海夜话"_qs;
    // What chapters call the contents, and the next chapter.
    QString back = u"目录"_qs;
    QString next = u"下一章"_qs;
    // Links to all pages of the contents instead of "next page".
    bool hasNumbers = false;
};

inline NovelSitePtr plainSite(const Plain& plain)
{
    constexpr int count = 24;
    constexpr int each = 10;
    const auto site = std::make_shared<NovelSite>(Novel {u"山海夜话"_qs, numbered(count, u"第%1章"_qs)});
    const auto contents = [&](int page) { return page == 1 ? plain.contents : plain.furtherContents.arg(page); };
    const auto chapter = [&](qsizetype i, int page = 1) { return (page == 1 ? plain.chapter : plain.furtherPage).arg(i + 1); };
    const auto link = [](const QString& to, const QString& text) { return "<a href='" + to + "'>" + text + "</a> "; };
    const auto row = [&](qsizetype i, const QString& title) { return "<p>" + link(chapter(i), title) + "</p>"; };
    const QString menu = "<div class=header>" + link("/home.html", "书屋首页") + link("/rank.html", "排行榜") + "</div>";

    constexpr int pages = (count + each - 1) / each;
    for (int page = 1; page <= pages; ++page) {
        QString html = "<title>" + plain.title + "</title>" + menu + "<h1>山海夜话</h1><p>简介：一个人提着灯走在山路上。</p>"
            + site->each(page * each - each, std::min(page * each, count) - 1, row);
        for (int i = 1; i <= pages; ++i) {
            if (plain.hasNumbers ? i != page : i == page + 1)
                html += link(contents(i), plain.hasNumbers ? QString::number(i) : u"下一页"_qs);
        }
        site->add(contents(page), html);
    }
    for (qsizetype i = 0; i < count; ++i) {
        const QStringList text = Novel::text(i);
        const QString after = link(plain.contents, plain.back) + (i + 1 < count ? link(chapter(i + 1), plain.next) : QString());
        const QString head
            = "<title>" + site->novel().titles[i] + "</title>" + menu + "<h1>" + site->novel().titles[i] + "</h1><p>";
        site->add(chapter(i),
            head + text.first(1).join(QString()) + "</p><div>" + link(chapter(i, 2), u"下一页"_qs) + after + "</div>");
        site->add(chapter(i, 2), head + text.mid(1).join("</p><p>") + "</p><div>" + after + "</div>");
    }
    site->opened = chapter(6);
    return site;
}

}
