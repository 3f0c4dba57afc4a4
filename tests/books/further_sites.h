// More sites that are made as differently as real ones: other books' links, menus and rows of numbers around the chapters.
#pragma once

#include "books/novel_sites.h"

namespace reader {

// A telephone's page: the newest chapters above each part of the list, the book's own address like a chapter's; the number of
// a chapter's page stands in its text, and comments have further pages, too.
inline NovelSitePtr forTelephones()
{
    const auto site = std::make_shared<NovelSite>(Novel {"山海夜话", numbered(130, "第%1章 归途")});
    // Indexes count from zero: 0 becomes 55001 and the last, 129, becomes 55130. Only the ending
    // tells a chapter's address from that of a page of the list, which has a slash there.
    const auto row = [](qsizetype i, const QString& title) {
        return u"<li><a href='/wapbook/812_%1.html'>%2</a></li>"_qs.arg(i + 55001).arg(title);
    };
    // 130 chapters at 20 a page make six full pages and a seventh with ten.
    const int pages = 7;
    for (int page = 1; page <= pages; ++page) {
        QString menu;
        // Page 3 is offered as 41 - 60. On page 7 the minimum cuts 140 down to 130.
        for (int i = 1; i <= pages; ++i)
            menu += u"<option value=\"/wapbook/812_%1/\"%2>%3 - %4章</option>"_qs.arg(i)
                        .arg(i == page ? " selected=selected" : "")
                        .arg(i * 20 - 19)
                        .arg(std::min<qsizetype>(i * 20, 130));
        // At either end the link isn't left out but leads to a script that does nothing, so having
        // a link there doesn't mean that there is another page.
        const QString pager = "<div class=listpage><span class=left>"
            + (page > 1 ? u"<a class=onclick href=\"/wapbook/812_%1/\">上一页</a>"_qs.arg(page - 1)
                        : u"<a class=before href='javascript:void(0);'>没有了</a>"_qs)
            + "</span><span class=middle><select name=pageselect onchange=\"self.location.href=options[selectedIndex].value\">"
            + menu + "</select></span><span class=right>"
            + (page < pages ? u"<a class=onclick href=\"/wapbook/812_%1/\">下一页</a>"_qs.arg(page + 1)
                            : u"<a class=before href='javascript:void(0);'>没有了</a>"_qs)
            + "</span></div>";
        // The block of newest chapters goes from the last index down to the last but eight,
        // chapters 130 to 122. It stands on every page above that page's own 20, so on page 7 the
        // same chapters are linked twice, in opposite orders. The heading in between also has a
        // link that looks like one more page of the list.
        const QString html = "<title>山海夜话最新章节列表_第" + QString::number(page)
            + "页_书屋手机版</title><meta name=keywords content='山海夜话,山海夜话最新章节'>"
              "<header><a href='/'>书屋</a><span class=title>山海夜话</span></header><div class=block><div class=block_img2><img "
              "src='/img/812s.jpg' alt='山海夜话'></div>"
              "<div class=block_txt2><h2><a href='/wapbook/812/'>山海夜话</a></h2><p>作者：<a "
              "href='/author/a'>林深</a></p><p>分类：<a "
              "href='/xuanhuan/'>玄幻</a></p><p>状态：连载</p><p>更新：2024-03-01</p><p>最新：<a "
              "href='/wapbook/812_55130.html'>第130章 归途</a></p></div></div>"
              "<div class=intro>山海夜话简介</div><div class=intro_info>一盏灯的故事。</div><div "
              "class=intro>山海夜话最新章节</div><ul class=chapter>"
            + site->each(site->last(), site->last() - 8, row)
            + "</ul><div class=intro>山海夜话章节列表 <a href='/wapbook/812_1_1/'>倒序</a></div><ul class=chapter>"
            + site->each(page * 20 - 20, std::min<qsizetype>(page * 20 - 1, site->last()), row) + "</ul>" + pager
            + "<div class=intro>热门推荐</div><ul class=lis><li>[玄幻] <a "
              "href='/wapbook/99/'>别的书</a>/某人</li></ul><footer><a href='/'>首页</a><a href='#top'>返回顶部</a></footer>";
        site->add(u"/wapbook/812_%1/"_qs.arg(page), html);
        // The first page answers at two addresses, its numbered one and the book's own, which the
        // chapters link to as contents.
        if (page == 1)
            site->add("/wapbook/812/", html);
    }
    // Each chapter has two pages: the first is 55001, the second the same number with _2 behind
    // it.
    for (qsizetype i = 0; i <= site->last(); ++i) {
        for (int page = 1; page <= 2; ++page) {
            const auto path
                = [](qsizetype i, int page) { return u"/wapbook/812_%1%2.html"_qs.arg(i + 55001).arg(page > 1 ? "_2" : ""); };
            // The same two buttons serve for pages and chapters, with equal ids; only label and
            // address differ. Back from a second page leads to the first of the same chapter, but
            // back from a first page to the first page of the chapter before, not to its second.
            // The outer ends lead to the contents.
            const QString buttons = "<div class=nr_page><table><tr><td class=prev><a id=pb_prev href='"
                + (page > 1 ? path(i, 1)
                        : i ? path(i - 1, 1)
                            : "/wapbook/812/")
                + "'>" + (page > 1 ? "上一页" : "上一章")
                + "</a></td><td class=mulu><a id=pb_mulu href='/wapbook/812/'>目录</a></td><td class=next><a id=pb_next href='"
                + (page < 2                ? path(i, 2)
                        : i < site->last() ? path(i + 1, 1)
                                           : "/wapbook/812/")
                + "'>" + (page < 2 ? "下一页" : "下一章") + "</a></td></tr></table></div>";
            // Page 1 takes paragraphs 0 to 6, page 2 takes 7 to 13. The page number stands inside
            // the text's own element, before and after the paragraphs, together with a request to
            // read on or to bookmark the site. The link below the comments has the same label as
            // the button to the second page, but leads elsewhere.
            site->add(path(i, page),
                "<title>" + site->novel().titles[i] + (page > 1 ? "_第2页" : "")
                    + "_山海夜话_书屋手机版</title><header><a href='/'>首页</a><a href='/wapbook/812/'>山海夜话</a></header><div "
                      "id=nr_title class=nr_title>"
                    + site->novel().titles[i] + "</div>" + buttons + "<div id=nr class=nr_nr><div id=nr1>第("
                    + QString::number(page) + "/2)页<br/><br/>&nbsp;&nbsp;&nbsp;&nbsp;"
                    + Novel::text(i).mid(page * 7 - 7, 7).join("<br/><br/>&nbsp;&nbsp;&nbsp;&nbsp;")
                    + (page < 2 ? "<br/><br/>--&gt;&gt;<br/>本章未完，点击下一页继续阅读"
                                : "<br/>喜欢山海夜话请大家收藏：(shuwu)山海夜话更新速度全网最快。")
                    + "<br/><br/>第(" + QString::number(page) + "/2)页</div></div>" + buttons
                    + "<div class=nr_set><a href='javascript:'>关灯</a><a href='javascript:'>护眼</a></div><div "
                      "class=comments><p>写得真好。</p><a href='?cpage=2'>下一页</a></div>");
        }
    }
    // Chapter 33, index 32, and there its second page, so reading starts in the middle of a
    // chapter.
    site->opened = "/wapbook/812_55033_2.html";
    return site;
}

// An archive of stories: the contents lie behind "full-page index", the whole work behind a link above it, and readers say more
// than the author.
inline NovelSitePtr archive()
{
    const auto site = std::make_shared<NovelSite>(Novel {"Harbour Lights", numbered(9, "%1. The Tide")});
    // Numbers go up by 13, from 88000 to 88104, so the next chapter's address can't be had by
    // adding one.
    const auto path = [](qsizetype i) { return u"/works/4711/chapters/%1"_qs.arg(88000 + i * 13); };
    // The one page that links all chapters in order. The date puts the index behind a 1, which
    // gives the days 10 to 18; from an eleventh chapter on it would no longer be a date.
    site->add("/works/4711/navigate",
        "<title>Chapter Index | The Archive</title><h2 class=heading>Chapter Index for <a href='/works/4711'>Harbour Lights</a> "
        "by <a rel=author href='/users/ann'>ann</a></h2><ol class='chapter index group' role=navigation>"
            + site->each(0, site->last(),
                [path](qsizetype i, const QString& title) {
                    return "<li><a href='" + path(i) + "'>" + title + "</a> <span class=datetime>(2021-05-1" + QString::number(i)
                        + ")</span></li>";
                })
            + "</ol>");
    for (qsizetype i = 0; i <= site->last(); ++i) {
        // The options hold bare numbers, not addresses. They make sense only together with the
        // address of the form around them.
        QString menu;
        for (qsizetype each = 0; each <= site->last(); ++each)
            menu += u"<option %1value=%2>%3</option>"_qs.arg(each == i ? "selected=selected " : "")
                        .arg(88000 + each * 13)
                        .arg(site->novel().titles[each]);
        // The first chapter has no link back and the last none onward; the item is left out
        // altogether. Both links end in a fragment, which a browser doesn't send, so the pages are
        // added without it. The comment is repeated 40 times to outweigh the chapter, and its
        // element shares a class with the chapter's text, so neither length nor that class alone
        // tells which is the story.
        const QString html = "<title>Harbour Lights - Chapter " + QString::number(i + 1)
            + " - ann - The Archive</title><ul class='work navigation actions'><li class=entire><a "
              "href='/works/4711?view_full_work=true'>Entire Work</a></li>"
            + (i ? "<li class='chapter previous'><a href='" + path(i - 1) + "#work'>← Previous Chapter</a></li>" : QString())
            + (i < site->last() ? "<li class='chapter next'><a href='" + path(i + 1) + "#work'>Next Chapter →</a></li>"
                                : QString())
            + "<li class=chapter><a href='#'>Chapter Index</a><ul id=chapter_index class=expandable><li><form "
              "action='/works/4711/chapters'><select name=selected_id>"
            + menu
            + "</select><input type=submit value=Go></form></li><li><a href='/works/4711/navigate'>Full-page "
              "index</a></li></ul></li></ul>"
              "<div id=work><div class='preface group'><h2 class='title heading'>Harbour Lights</h2><h3 class='byline "
              "heading'><a rel=author href='/users/ann'>ann</a></h3></div><div id=chapters role=article><div class=chapter><div "
              "class='chapter preface group'><h3 class=title><a href='"
            + path(i) + "'>Chapter " + QString::number(i + 1)
            + "</a>: The Tide</h3></div><div class='text-of-user module' role=article><h3 class='landmark heading' "
              "id=work>Chapter Text</h3><p>"
            + Novel::text(i).join("</p><p>") + "</p></div></div></div></div><div class=feedback><div id=comments_placeholder>"
            + u"<li class='comment group'><h4 class=byline>Somebody</h4><blockquote class=text-of-user><p>Oh, this chapter, I cried, I laughed, I could not stop reading it!</p></blockquote></li>"_qs
                  .repeated(40)
            + "</div></div>";
        site->add(path(i), html);
        // The work's own address shows the first chapter, not a list.
        if (!i)
            site->add("/works/4711", html);
    }
    // The fourth chapter, number 88039.
    site->opened = path(3);
    return site;
}

// Hardly any tag: chapters in one line, the way through the site above the text.
inline NovelSitePtr bare()
{
    QStringList titles;
    // Nine tens times nine ones make 81 titles. Full tens are missing, so the numbers in the
    // titles have gaps: index 8 is 第一十九回 and index 9 is 第二十一回. A title's number can't be worked
    // out from its index.
    for (const QChar ten : u"一二三四五六七八九"_qs)
        for (const QChar one : u"一二三四五六七八九"_qs)
            titles += u"第%1十%2回 客来"_qs.arg(ten).arg(one);
    const auto site = std::make_shared<NovelSite>(Novel {"江湖旧事", titles}, "gb18030");
    // Attributes have no quotes and only a space parts one link from the next, so there is no list
    // element to hold on to.
    const auto row
        = [](qsizetype i, const QString& title) { return u"<a href=/read/77/%1.html>%2</a> "_qs.arg(i + 9001).arg(title); };
    // Names the book in its meta properties, but links only the three newest chapters, last one
    // first. The contents lie behind the link for reading, and two other books follow with
    // addresses like this one's.
    site->add("/book/77.html",
        "<title>江湖旧事_江湖旧事最新章节_江湖旧事全文阅读_书屋</title><meta property=og:novel:book_name content=江湖旧事><meta "
        "property=og:novel:author content=南山><meta property=og:novel:read_url "
        "content=/book/77.html><h1>江湖旧事</h1>作者：南山 <a href=/read/77/>点击阅读</a> <a "
        "href=/txt/77.txt>TXT下载</a><br>最新章节："
            + site->each(site->last(), site->last() - 2, row)
            + "<br>同类推荐：<a href=/book/78.html>别处</a> <a href=/book/79.html>他乡</a>");
    // All 81 chapters follow in one line after two links that aren't chapters.
    site->add("/read/77/",
        "<title>江湖旧事目录</title><a href=/>首页</a> <a href=/book/77.html>江湖旧事</a><br>"
            + site->each(0, site->last(), row));
    // The links to other chapters are relative to the page's folder: index 39 is page 9040 and
    // leads to 9039 and 9041. At both ends the link leads to the folder itself, which is the
    // contents, just as the link in the middle does. The text has no element of its own, only line
    // breaks between it and the links.
    for (qsizetype i = 0; i <= site->last(); ++i)
        site->add(u"/read/77/%1.html"_qs.arg(i + 9001),
            "<title>江湖旧事 " + titles[i] + "</title><a href=/>首页</a> &gt; <a href=/book/77.html>江湖旧事</a> &gt; "
                + titles[i] + "<br><br>" + Novel::text(i).join("<br>") + "<br><br><a href="
                + (i ? QString::number(i + 9000) + ".html" : "./") + ">&lt;&lt;上一回</a> <a href=./>回目录</a> <a href="
                + (i < site->last() ? QString::number(i + 9002) + ".html" : "./") + ">下一回&gt;&gt;</a>");
    // Index 39, whose title is 第五十四回.
    site->opened = "/read/77/9040.html";
    // The page that has just three of the 81 chapters, not the full contents.
    site->lists = QStringList {"/book/77.html"};
    return site;
}

// No contents but a menu on each chapter, made by a script's address.
inline NovelSitePtr onlyMenu()
{
    const auto site = std::make_shared<NovelSite>(Novel {"Harbour Lights", numbered(14, "%1. Salt")});
    // The number that changes stands in the middle, followed by the same title each time. It
    // counts from 1, so index 0 is chapter 1.
    const auto path = [](qsizetype i) { return u"/s/5551234/%1/Harbour-Lights"_qs.arg(i + 1); };
    for (qsizetype i = 0; i <= site->last(); ++i) {
        // The script puts the address together from two fixed parts and the option's value: with 5
        // it gives the same as path(4). If one of the two is changed, the other has to follow. The
        // opening tag is in capitals and the closing one isn't.
        QString menu = "<SELECT id=chap_select title=\"Chapter Navigation\" Name=chapter onChange=\"self.location = "
                       "'/s/5551234/'+ this.options[this.selectedIndex].value + '/Harbour-Lights';\">";
        // The options are never closed, so a title ends only where the next option or the end of
        // the menu begins.
        for (qsizetype each = 0; each <= site->last(); ++each)
            menu += u"<option  value=%1 %2>%3"_qs.arg(each + 1).arg(each == i ? "selected" : "").arg(site->novel().titles[each]);
        menu += "</select>";
        // The ways to the neighbours are buttons whose addresses stand in a script, not links, and
        // at the ends they are left out.
        const QString buttons = "<span style='float:right;'>"
            + (i ? "<BUTTON class=btn TYPE=BUTTON onClick=\"self.location='" + path(i - 1) + "'\">&lt; Prev</BUTTON>" : QString())
            + menu
            + (i < site->last()
                    ? "<BUTTON class=btn TYPE=BUTTON onClick=\"self.location='" + path(i + 1) + "'\">Next &gt;</BUTTON>"
                    : QString())
            + "</span>";
        // The buttons and the whole menu stand above the text and again below it, so each chapter
        // is offered twice. The number of chapters in the description is written out and has to
        // match the 14 above.
        site->add(path(i),
            "<title>Harbour Lights Chapter " + QString::number(i + 1)
                + ": Salt, a sea story</title><div id=profile><b class=plain>Harbour Lights</b> By: <a class=plain "
                  "href='/u/77/ann'>ann</a><div class=plain>A keeper, a lamp, a storm.</div><span class=grey>Rated: T - English "
                  "- Chapters: 14 - Words: 40,000</span></div>"
                + buttons + "<div role='main'><div class='story' id='story'><div class=storytext id=text><p>"
                + Novel::text(i).join("</p><p>") + "</p></div></div></div>" + buttons
                + "<div id=review>Thank you for reading.</div>");
    }
    // The fifth chapter, so there are neighbours on both sides.
    site->opened = path(4);
    return site;
}

// The contents' pages in a row of numbers with gaps; marks stand beside the titles.
inline NovelSitePtr numberedPager()
{
    const auto site = std::make_shared<NovelSite>(Novel {"长河吟", numbered(240, "第%1章 逆流")});
    // The link's text is more than the title: a count of characters and a mark are inside it, too.
    // The title alone is in the attribute and in the inner element.
    const auto row = [](qsizetype i, const QString& title) {
        return u"<li class='chapter %3'><a title='%2' href='/novel/changhe/%1'><em>%2</em><span>2300字</span><i class=vip>VIP</i></a></li>"_qs
            .arg(i + 1)
            .arg(title)
            .arg(i % 2 ? "odd" : "even");
    };
    // 12 pages of 20 hold exactly the 240 chapters, so the last page needs no cut here. With
    // another number of chapters it would.
    const int pages = 12;
    for (int page = 1; page <= pages; ++page) {
        QString pager = "<div class=pagination>";
        // Shows the first and last page and two on either side of the current one; a distance of
        // three becomes a gap mark. Page 6 gives 1 … 4 5 6 7 8 … 12. The test for the ends comes
        // before the one for the gap, so page 4 still links page 1 at that distance. No page links
        // all the others, and the current one is plain text.
        for (int i = 1; i <= pages; ++i) {
            if (i == page)
                pager += u"<span class=current>%1</span>"_qs.arg(i);
            else if (i == 1 || i == pages || std::abs(i - page) < 3)
                pager += u"<a href='/novel/changhe?page=%1'>%1</a>"_qs.arg(i);
            else if (std::abs(i - page) == 3)
                pager += "<span>…</span>";
        }
        const QString html = "<title>长河吟 - 目录 - 书屋</title><nav><a href='/'>书屋</a><a href='/rank'>榜单</a></nav><div "
                             "class=book><img class=cover src='/c/1.jpg'><h1>长河吟</h1><p class=author>作者：<a "
                             "href='/writer/8'>林深</a></p><div class=tabs><a href='/novel/changhe/info'>详情</a><a "
                             "href='/novel/changhe'>目录（240章）</a></div></div><ul class=chapters>"
            + site->each(page * 20 - 20, page * 20 - 1, row) + "</ul>" + pager + "</div>";
        // The key ends in a space, which parts the address from the page number behind it. The
        // first page is kept twice, with and without its number, for requests that name no page.
        if (page == 1)
            site->add("/novel/changhe ", html);
        site->add("/novel/changhe " + QString::number(page), html);
    }
    // Turns the query into such a key: page=5 finds the fifth page, while another query or none
    // finds the first. The handler holds a plain pointer, so it doesn't keep the site alive and
    // must not run once the site is gone.
    site->site().on("/novel/changhe", [site = site.get()](const TestSite::Request& request) {
        return site->page("/novel/changhe " + (request.query.startsWith("page=") ? request.query.mid(5) : QByteArray()));
    });
    // Addresses count from 1, so index i is page i + 1, the one before is i and the next is i + 2.
    // Paragraphs are parted by empty lines only, with no tag between them.
    for (qsizetype i = 0; i <= site->last(); ++i)
        site->add(u"/novel/changhe/%1"_qs.arg(i + 1),
            "<title>" + site->novel().titles[i]
                + " - 长河吟 - 书屋</title><nav><a href='/'>书屋</a><a href='/rank'>榜单</a></nav><main><header><a "
                  "href='/novel/changhe'>长河吟</a><h2>"
                + site->novel().titles[i] + "</h2><p>林深 · 2300字 · 2023-05-06 12:00:00</p></header><section class=text>"
                + Novel::text(i).join("\n\n") + "</section><div class=turn>"
                + (i ? u"<a href='/novel/changhe/%1'>← 上一章</a>"_qs.arg(i) : QString()) + "<a href='/novel/changhe'>目录</a>"
                + (i < site->last() ? u"<a href='/novel/changhe/%1'>下一章 →</a>"_qs.arg(i + 2) : QString()) + "</div></main>");
    site->opened = "/novel/changhe/44";
    // The fifth page links chapters 81 to 100, so the opened chapter 44 isn't among them; that one
    // is on page 3.
    site->lists = QStringList {"/novel/changhe?page=5"};
    return site;
}

// The book's page has the newest chapters only, all others lie behind pages whose addresses continue its own. Everything is
// headed by the site's name.
inline NovelSitePtr newestOnly()
{
    const auto site = std::make_shared<NovelSite>(Novel {"山海夜话", numbered(55)}, "gbk");
    // Index 0 is page 100, the last of the 55 is page 154.
    const auto row
        = [](qsizetype i, const QString& title) { return u"<li><a href='/12/%1.html'>%2</a></li>"_qs.arg(i + 100).arg(title); };
    // The only first-level heading is the site's name, the same on every page. The book's or
    // chapter's own name comes in a second-level heading, and on the pages of the list it stands
    // in the title alone.
    const auto head = [](const QString& title) {
        return "<title>" + title
            + "_灯笼书屋</title><h1><a href=/>灯笼书屋</a></h1><div class=nav><a href=/xuanhuan/>玄幻</a></div>";
    };
    // Links the ten newest, from index 54 down to 45, under a heading that calls them a list of
    // chapters. The other 45 are reached only through the link below them.
    site->add("/12/",
        head("山海夜话最新章节") + "<h2>山海夜话</h2><div class=recommend><h3>最新章节列表</h3><ul>"
            + site->each(site->last(), site->last() - 9, row) + "</ul><a href='/12/1/'>查看全部章节</a></div>");
    // Three pages with 20, 20 and 15 chapters; the minimum ends the last one at index 54. They
    // link forward only, and the third links no further page.
    for (int page = 1; page <= 3; ++page)
        site->add(u"/12/%1/"_qs.arg(page),
            head(u"山海夜话目录第%1页"_qs.arg(page)) + "<ul>"
                + site->each(page * 20 - 20, std::min<qsizetype>(page * 20 - 1, site->last()), row) + "</ul>"
                + (page < 3 ? u"<a href='/12/%1/'>下一页</a>"_qs.arg(page + 1) : QString()));
    // A chapter leads to the contents and to the next one, never back, and the last leads to the
    // contents alone. The site's advertisement is the last paragraph inside the text's own
    // element, so taking that element whole brings it along.
    for (qsizetype i = 0; i <= site->last(); ++i)
        site->add(u"/12/%1.html"_qs.arg(i + 100),
            head(site->novel().titles[i] + "_山海夜话") + "<h2>" + site->novel().titles[i] + "</h2><div id=chaptercontent>　　"
                + Novel::text(i).join("<br><br>　　")
                + "<br><br>　　请收藏本站：https://www.a.com。灯笼书屋手机版：https://m.a.com</div><a href='/12/'>目录</a>"
                + (i < site->last() ? u"<a href='/12/%1.html'>下一章</a>"_qs.arg(i + 101) : QString()));
    // Index 7, the eighth chapter, which is not among the ten on the book's page.
    site->opened = "/12/107.html";
    return site;
}

}
