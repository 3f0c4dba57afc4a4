// Novel sites that need a browser, each in a way of its own: scripts let the reader in, or write the chapters, the contents
// or both. Around the novel stands what real sites have there.
#pragma once

#include "books/novel_sites.h"

namespace reader {

// Writes a JSON array, as in ["a","b"]. Only quotes are escaped, so the texts must hold no
// backslashes or line breaks.
inline QString json(const QStringList& texts)
{
    QStringList quoted;
    // Taken by value, because replace() changes the text in place.
    for (QString text : texts)
        quoted += '"' + text.replace('"', "\\\"") + '"';
    return '[' + quoted.join(',') + ']';
}

// Lets in only who runs its script and comes back with a cookie. GBK; the book's page has the newest chapters and leads to
// the contents, which begin with the newest one.
inline NovelSitePtr behindACheck()
{
    const auto site = std::make_shared<NovelSite>(Novel {"山海夜话", numbered(60)});
    // Index 3 gives number 4, the address /txt/88/70010 and the 13th of April. The days run from
    // 10 to 29, so they have two digits and exist in that month.
    const auto row = [](qsizetype i, const QString& title) {
        return u"<li data-num=%1><a href='/txt/88/%2'>%3</a><small>2023-04-%4</small></li>"_qs.arg(i + 1)
            .arg(70001 + i * 3)
            .arg(title)
            .arg(i % 20 + 10);
    };
    // Each page is registered together with the check that stands before it. The handler keeps
    // copies of the two answers and not the site, which would otherwise hold itself alive.
    const auto add = [site](const QString& path, const QString& html) {
        // The bytes are GBK and only the meta tag says so; the content type names no charset.
        const Answer page(charset::encode("<html><head><meta charset=gbk>" + html, "gbk"), "text/html");
        // After 300 ms the script sets the cookie and loads the same address again, which then
        // gives the page. With path=/ the cookie holds for the whole site, so the check is passed
        // once.
        const Answer check("<html><title>请稍候…</title><p>正在检查您的浏览器，请稍候。</p><script>setTimeout(() => { "
                           "document.cookie = 'passed=1; path=/'; location.reload() }, 300)</script>");
        // Decided at each request, so one address gives the check first and the page later.
        site->site().on(path.toUtf8(), [=](const TestSite::Request& request) {
            return request.headers.value("cookie").contains("passed=1") ? page : check;
        });
    };
    // Shows only the six newest chapters, the newest first. Whoever takes these for the contents
    // misses the rest, which stand behind the link 完整目录.
    add("/book/88.htm",
        "<title>山海夜话最新章节，山海夜话无弹窗，林深</title><div class=booknav><h1><a "
        "href='/book/88.htm'>山海夜话</a></h1><p>作者："
        "<a href='/author/3'>林深</a></p><p>分类：玄幻魔法</p></div><h3>最近更新</h3><ul>"
            + site->each(site->last(), site->last() - 5, row) + "</ul><a class=more-btn href='/book/88/'>完整目录</a>"
            + NovelSite::around());
    // The whole list, from the last chapter down to the first, so it has to be turned round for
    // reading.
    add("/book/88/",
        "<title>山海夜话章节目录</title><div class=mybox><h3><a href='/book/88.htm'>山海夜话</a>最新章节目录</h3><ul id=catalog>"
            + site->each(site->last(), 0, row) + "</ul></div>" + NovelSite::around());
    for (qsizetype i = 0; i <= site->last(); ++i) {
        const QString& title = site->novel().titles[i];
        // One step beyond either end leads to the book's page: link(-1), the one before the first
        // chapter, is /book/88.htm. A link to the next page is therefore no proof of a next
        // chapter.
        const auto link = [site = site.get()](qsizetype i) {
            return i < 0 || i > site->last() ? u"/book/88.htm"_qs : u"/txt/88/%1"_qs.arg(70001 + i * 3);
        };
        // The heading comes again as the first line of the text, empty lines stand between the
        // paragraphs, and a script for adverts sits in the same element. The four links below look
        // alike and only their words tell them apart.
        add(link(i),
            "<title>山海夜话-" + title
                + "-书吧</title><div class=tools><a href='/'>书吧首页</a><a href='/book/88.htm'>山海夜话</a><a "
                  "href='javascript:'>设置</a></div><div class=txtnav><h1 class=hide720>"
                + title + "</h1><div class='txtinfo hide720'><span>2023-04-12</span> <span>作者：林深</span></div>&emsp;&emsp;"
                + title + "<br><br>&emsp;&emsp;" + Novel::text(i).join("<br>\n<br>\n&emsp;&emsp;")
                + "<div class=contentadv><script>ad()</script></div></div><div class=page1><a href='" + link(i - 1)
                + "'>上一章</a><a href='/book/88/'>目录</a><a href='/book/88.htm'>书页</a><a href='" + link(i + 1)
                + "'>下一章</a></div>");
    }
    // 70001 + 3 * 3, the fourth chapter, which has neighbours on both sides.
    site->opened = "/txt/88/70010";
    return site;
}

// One script draws all pages from data that it fetches, and changes the address by itself.
inline NovelSitePtr oneApplication()
{
    const auto site = std::make_shared<NovelSite>(Novel {"山海夜话", numbered(50, "第%1章 归人")});
    // The same page for all addresses: the script reads from the path what to draw.
    // /novel/5/read/903 gives book 5 and chapter 903, which is index 3; /novel/5 has no chapter
    // and gets the contents in two volumes, split after the twentieth title. A click on a link
    // only pushes the new address and draws again, so no page is loaded. Where there is no
    // neighbour, the link stays but leads nowhere.
    const Answer shell(R"(<!doctype html><html><head><title>阅读</title></head><body><div id=app></div><script>
const app = document.getElementById('app');
const get = async path => (await fetch(path)).json();
async function show() {
    const [, , book, , chapter] = location.pathname.split('/');
    app.innerHTML = '<div class=loading>加载中</div>';
    const titles = await get('/api/book/' + book);
    const link = i => titles[i] ? `<a href="/novel/${book}/read/${900 + i}">` : '<a href="javascript:;">';
    const bar = '<header><a href="/">首页</a><a href="/rank">排行</a><a href="/shelf">书架</a></header>';
    if (!chapter) {
        document.title = '山海夜话 - 林深 - 阅读';
        const volume = (from, to) => titles.slice(from, to).map((t, i) => `<div class="item">${link(from + i)}<span>${t}</span></a></div>`).join('');
        app.innerHTML = bar + '<div class=detail><h1>山海夜话</h1><p>作者：林深</p><p>状态：连载</p></div><div class=tabs><span>简介</span><span>目录</span></div>'
            + '<div class=volume><h4>第一卷 少年</h4>' + volume(0, 20) + '</div><div class=volume><h4>第二卷 远行</h4>' + volume(20) + '</div>';
    } else {
        const i = chapter - 900;
        const lines = await get('/api/text/' + i);
        document.title = titles[i] + ' - 山海夜话 - 阅读';
        app.innerHTML = bar + `<section class=reader><h2>${titles[i]}</h2>` + lines.map(l => `<p>${l}</p>`).join('')
            + `</section><footer>${link(i - 1)}上一章</a><a href="/novel/${book}">目录</a>${link(i + 1)}下一章</a></footer>`;
    }
}
addEventListener('popstate', show);
addEventListener('click', event => {
    const target = event.target.closest('a');
    if (!target || !target.href.startsWith('http')) return;
    event.preventDefault();
    history.pushState({}, '', target.href);
    show();
});
show();
</script>)");
    site->site().on("/novel/5", shell);
    // The titles are needed for both kinds of page. A chapter asks for its text only when they are
    // there, so it takes at least 200 + 300 ms, and until then the page says 加载中.
    site->site().on(
        "/api/book/5", Answer(json(site->novel().titles).toUtf8(), "application/json").after(std::chrono::milliseconds(200)));
    for (qsizetype i = 0; i <= site->last(); ++i) {
        // A chapter's own address gives the shell too, so a chapter can be opened directly and not
        // only by a click. Addresses count from 900, the texts behind them from 0.
        site->site().on("/novel/5/read/" + QByteArray::number(900 + i), shell);
        site->site().on("/api/text/" + QByteArray::number(i),
            Answer(json(Novel::text(i)).toUtf8(), "application/json").after(std::chrono::milliseconds(300)));
    }
    site->opened = "/novel/5/read/903";
    return site;
}

// English; the book's page has three chapters and fetches the whole list, the newest one first.
inline NovelSitePtr laterContents()
{
    const auto site = std::make_shared<NovelSite>(Novel {"The Salt Road", numbered(40, "Chapter %1 - Gulls")});
    // Index 0 is chapter-1.
    const auto path = [](qsizetype i) { return u"/novel/the-salt-road/chapter-%1/"_qs.arg(i + 1); };
    // Has the full address, while other links on these pages are given without the host. Both
    // forms must lead to the same chapters.
    const auto row = [path, site = site.get()](qsizetype i, const QString& title) {
        return "<li class='wp-manga-chapter'><a href='" + site->url(path(i)) + "'> " + title
            + " </a><span class=chapter-release-date><i>May 3, 2021</i></span></li>";
    };
    // Eight other novels, each with a link to a chapter of its own, such as Chapter 31 of the
    // first. They look like chapters but belong to other books.
    QString others;
    for (int i = 1; i < 9; ++i)
        others
            += u"<div class=item><h3><a href='/novel/other-%1/'>Other %1</a></h3><span class=chapter><a href='/novel/other-%1/chapter-%2/'>Chapter %2</a></span></div>"_qs
                   .arg(i)
                   .arg(i * 31);
    const QString head = "<div class=main-nav><ul><li><a href='/'>Home</a><li><a href='/novel/'>All Novels</a></ul></div>";
    // The ids of the two buttons say the opposite of their words: btn-read-last leads to the first
    // chapter. Three chapters are there at once, and after 400 ms the script fills the holder with
    // the whole list. Its address is relative and is found only because the page's own address
    // ends with a slash.
    site->add("/novel/the-salt-road/",
        "<title>Read The Salt Road - Novel House</title>" + head
            + "<div class=post-title><h1><span class='manga-title-badges hot'>HOT</span> The Salt Road</h1></div><div "
              "class=author-content><a href='/novel-author/ann-lee/' rel=tag>Ann Lee</a></div><div id=init-links><a href='"
            + path(0) + "' id=btn-read-last>Read First</a><a href='" + path(site->last())
            + "' id=btn-read-first>Read Last</a></div><div class=summary__content><p>A road, some salt, and a good many "
              "gulls.</p></div><h2>LATEST RELEASES</h2><ul>"
            + site->each(site->last(), site->last() - 2, row) + "</ul><div id=manga-chapters-holder data-id=77><i class='fas "
              "fa-spinner'></i></div><h4>YOU MAY ALSO LIKE</h4>"
            + others
            + "<script>setTimeout(async () => { const answer = await fetch('ajax/chapters/', {method: 'POST'}); "
              "document.getElementById('manga-chapters-holder').innerHTML = await answer.text() }, 400)</script>");
    // A bare list without a page around it, from the last chapter to the first, made to be put
    // into the holder.
    site->site().on("/novel/the-salt-road/ajax/chapters/",
        Answer(("<ul class='main version-chap no-volumn'>" + site->each(site->last(), 0, row) + "</ul>").toUtf8()));
    for (qsizetype i = 0; i <= site->last(); ++i) {
        const QString& title = site->novel().titles[i];
        // The whole contents once more on each chapter's page, as options. Their addresses stand
        // in data-redirect and not in a link, and the current chapter is marked as selected.
        const QString menu = "<select class='selectpicker single-chapter-select'>"
            + site->each(site->last(), 0,
                [&](qsizetype each, const QString& title) {
                    // The last three values are filled in by one call, so a percent sign in an
                    // address or a title isn't taken for another place to fill.
                    return u"<option value='chapter-%1' data-redirect='%2'%3>%4</option>"_qs.arg(each + 1).arg(
                        site->url(path(each)), each == i ? " selected" : "", title);
                })
            + "</select>";
        // Used above and below the text. The first chapter has no link back and the last none
        // onward; here the whole element is left out.
        const QString links = menu + "<div class=nav-links>"
            + (i ? "<div class=nav-previous><a href='" + path(i - 1) + "' class='btn prev_page'>Prev</a></div>" : QString())
            + (i < site->last() ? "<div class=nav-next><a href='" + path(i + 1) + "' class='btn next_page'>Next</a></div>"
                                : QString())
            + "</div>";
        // The novel's name stands before the title in the page's title and in the heading. The
        // comments below repeat the title and have a paragraph of their own, which is not part of
        // the chapter.
        site->add(path(i),
            "<title>The Salt Road - " + title + " - Novel House</title>" + head
                + "<ol class=breadcrumb><li><a href='/'>Home</a></li><li><a href='/novel-genre/drama/'>Drama</a></li><li><a "
                  "href='/novel/the-salt-road/'>The Salt Road</a></li><li class=active>"
                + title + "</li></ol><h1 id=chapter-heading>The Salt Road - " + title + "</h1>" + links
                + "<div class=reading-content><input type=hidden id=wp-manga-current-chap><div class=text-left><p>"
                + Novel::text(i).join("</p><p>") + "</p></div></div>" + links + "<h4>YOU MAY ALSO LIKE</h4>" + others
                + "<div id=comments><h4>Comments for chapter \"" + title
                + "\"</h4><p>Thanks for the chapter, it was really good, I wonder what happens next!</p></div>");
    }
    // The fifth chapter.
    site->opened = path(4);
    return site;
}

// A translator's blog: other novels' posts stand between the chapters, and long ones have several pages.
inline NovelSitePtr blog()
{
    // The prologue is index 0, so from there on the index is the same as the chapter's number.
    const auto site
        = std::make_shared<NovelSite>(Novel {"The Lamp Keeper", QStringList("Prologue") + numbered(24, "Chapter %1 – Oil")});
    // Index 5 gives /2021/03/16/the-lamp-keeper-chapter-5/. Eight chapters share a month, three
    // days apart, so the days stay between 1 and 22. The numbers in the date come before the
    // chapter's own.
    const auto path = [](qsizetype i) {
        return u"/2021/%1/%2/the-lamp-keeper-%3/"_qs.arg(i / 8 + 3, 2, 10, QChar('0'))
            .arg(i % 8 * 3 + 1, 2, 10, QChar('0'))
            .arg(i ? u"chapter-%1"_qs.arg(i) : u"prologue"_qs);
    };
    QString aside = "<aside id=secondary><section class='widget widget_recent_entries'><h2>Recent Posts</h2><ul>";
    // Twelve posts, chapters 40 to 29 of another novel. They form a longer row of chapter links
    // than many real lists, on each page of the blog.
    for (int i = 40; i > 28; --i)
        aside += u"<li><a href='/2021/09/%1/tea-and-swords-chapter-%2/'>Tea and Swords Chapter %2</a></li>"_qs.arg(i - 20).arg(i);
    aside += "</ul></section><section class=widget_archive><h2>Archives</h2><ul>";
    for (int i = 1; i < 10; ++i)
        aside += u"<li><a href='/2021/0%1/'>Month %1, 2021</a></li>"_qs.arg(i);
    aside += "</ul></section></aside><footer class=site-footer>Blog at a host.</footer>";
    const QString menu
        = "<nav id=site-navigation><ul><li><a href='/'>Home</a><li><a href='/projects/'>Projects</a><ul><li><a "
          "href='/the-lamp-keeper/'>The Lamp Keeper</a><li><a href='/tea-and-swords/'>Tea and Swords</a></ul></ul></nav>";
    // Links with only a query lead to the page they stand on, so they give new addresses for the
    // same text.
    const QString share = "<div class=sharedaddy><h3>Share this:</h3><ul><li><a href='?share=twitter'>Twitter</a><li><a "
                          "href='?share=facebook'>Facebook</a></ul></div><div class=jp-relatedposts><h3>Related</h3></div>";
    // The contents are in reading order here and stand in an ordinary post, between its synopsis
    // and the links for sharing.
    site->add("/the-lamp-keeper/",
        "<title>The Lamp Keeper – Slow Translations</title>" + menu
            + "<article><h1 class=entry-title>The Lamp Keeper</h1><div class=entry-content><p>Author: Wen Jiu</p><p>Synopsis: A "
              "keeper of lamps walks home.</p><p><strong>Table of Contents</strong></p>"
            + site->each(0, site->last(),
                [&](qsizetype i, const QString& title) {
                    return "<p><a href='" + site->url(path(i)) + "'>" + title + "</a></p>";
                })
            + share + "</div></article>" + aside);
    for (qsizetype i = 0; i <= site->last(); ++i) {
        const QString& title = site->novel().titles[i];
        // The true neighbours are here, in the text itself. The prologue has no link back and the
        // last chapter none onward, but the contents are linked from all of them.
        const QString links = "<p style='text-align:center'>"
            + (i ? "<a href='" + site->url(path(i - 1)) + "'>Previous Chapter</a> | " : QString())
            + "<a href='/the-lamp-keeper/'>Table of Contents</a>"
            + (i < site->last() ? " | <a href='" + site->url(path(i + 1)) + "'>Next Chapter</a>" : QString()) + "</p>";
        // Each chapter is cut in two: page 1 has paragraphs 0 to 6, page 2 the seven from 7 on.
        // Whoever stops at the first page gets half a chapter.
        for (int page = 1; page <= 2; ++page) {
            // The second page lies under the chapter's address with 2/ added, and the first has
            // the bare address. 3 - page gives the number of the other one.
            const QString other
                = u"<a class=post-page-numbers href='%1'>%2</a>"_qs.arg(site->url(path(i)) + (page == 1 ? "2/" : ""))
                      .arg(3 - page);
            const QString own = u"<span class='post-page-numbers current'>%1</span>"_qs.arg(page);
            // The rel links in the head and those below the article lead to posts of another
            // novel, the same two on all pages. Whoever trusts them for the next chapter leaves
            // the book.
            site->add(path(i) + (page == 1 ? "" : "2/"),
                "<title>The Lamp Keeper " + title
                    + " – Slow Translations</title><link rel=prev href='/2021/03/02/tea-and-swords-chapter-7/'>"
                      "<link rel=next href='/2021/03/04/tea-and-swords-chapter-8/'>"
                    + menu + "<article><h1 class=entry-title>The Lamp Keeper " + title
                    + "</h1><div class=entry-meta>Posted on <a href='" + path(i)
                    + "'>March 3, 2021</a> by <a href='/author/mi/'>mi</a></div><div class=entry-content>" + links + "<p>"
                    + Novel::text(i).mid(page * 7 - 7, 7).join("</p><p>") + "</p>" + links
                    + "<div class=page-links>Pages: " + (page == 1 ? own + ' ' + other : other + ' ' + own) + "</div>" + share
                    + "</div></article><nav class=post-navigation><a rel=prev href='/2021/03/02/tea-and-swords-chapter-7/'>← Tea "
                      "and Swords "
                      "Chapter 7</a><a rel=next href='/2021/03/04/tea-and-swords-chapter-8/'>Tea and Swords Chapter 8 →</a></nav>"
                      "<div id=comments><ol><li><p>Thank you for the chapter!</p></li></ol></div>"
                    + aside);
        }
    }
    site->opened = path(5);
    return site;
}

// Addresses without numbers, volumes, counts behind each paragraph; the text stands in the page only as a riddle.
inline NovelSitePtr riddles()
{
    // All chapters have the same name, so only the Chinese number tells them apart.
    QStringList titles;
    for (const QString& number :
        u"一 二 三 四 五 六 七 八 九 十 十一 十二 十三 十四 十五 十六 十七 十八 十九 二十 二十一 二十二 二十三 二十四"_qs.split(
            ' '))
        titles += "第" + number + "章 旧灯";
    const auto site = std::make_shared<NovelSite>(Novel {"夜行记", titles});
    // The key of index 1 is made from night7932. Encoded and put in lower case, it can't be read
    // back, so the order of the chapters is known only from the list and from the links between
    // them.
    const auto path = [](qsizetype i) {
        const QByteArray key = QByteArray("night" + QByteArray::number(i * 7919 + 13))
                                   .toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals);
        return "/chapter/" + QString::fromLatin1(QByteArray("kw").append(key.toLower())) + "/";
    };
    // The title attribute holds the chapter's title too, but with a date and a count behind it.
    // The clean one is the text of the link.
    const auto row = [path](qsizetype i, const QString& title) {
        return "<li data-rid=" + QString::number(i + 1) + "><h2 class=book_name><a href='" + path(i) + "' target=_blank title='"
            + title + " 首发时间：2020-01-01 08:00:00 章节字数：2211'>" + title + "</a></h2></li>";
    };
    // The page of the book has the contents as well: the link to them only jumps within it. Two
    // chapters stand in the first volume and 22 in the second, which fits the counts in the
    // headings. The second heading has a link of its own that leads to no chapter, and the button
    // 免费试读 leads to the first one.
    site->add("/book/1016/",
        "<title>《夜行记》_林深著_仙侠_某中文网</title><div class=book-info><h1><em>夜行记</em> <span><a class=writer "
        "href='/author/9'>林深</a> "
        "著</span></h1><p class=intro>一盏旧灯，一个人。</p><a class='red-btn J-getJumpUrl' href='"
            + path(0)
            + "'>免费试读</a></div><ul class=nav-wrap><li><a href='javascript:'>作品信息</a><li><a "
              "href='#Catalog'>目录<i>(24章)</i></a></ul>"
              "<div class=volume-wrap><div class=volume><h3>作品相关<i>·</i>共2章</h3><ul class=cf>"
            + site->each(0, 1, row)
            + "</ul></div><div class=volume><h3><a class=subscri href='/vol/1016/2'>分卷阅读</a>第一卷 旧灯<i>·</i>共22章<span "
              "class=free>免费</span></h3><ul class=cf>"
            + site->each(2, site->last(), row)
            + "</ul></div></div><div class=like-more><h3>喜欢这本书的人还喜欢</h3><ul><li><a href='/book/1017/'>长夜</a><li><a "
              "href='/book/1018/'>短歌</a></ul></div>");
    for (qsizetype i = 0; i <= site->last(); ++i) {
        const QString& title = titles[i];
        QString text;
        // The count sits inside the paragraph, so it has to be taken out or 99 ends up behind each
        // line of the text.
        for (const QString& line : Novel::text(i))
            text += "<p>　　" + line + "<span class=review-count>99</span></p>";
        // The element for the text is empty when the page arrives. After 200 ms the script fills
        // it: atob() gives one character for each byte, so the bytes must go through a TextDecoder
        // to become Chinese again. The link back from the first chapter leads nowhere, and the one
        // onward from the last leads to a page that isn't a chapter.
        site->add(path(i),
            "<meta charset=utf-8><title>夜行记 " + title
                + "_夜行记_林深_某中文网</title><div class=crumbs-nav><a href='/'>首页</a>&gt;<a href='/xianxia/'>仙侠</a>&gt;<a "
                  "href='/book/1016/' id=bookImg>夜行记</a></div><div class=main-text-wrap><h3 class=j_chapterName><span "
                  "class=content-wrap>"
                + title
                + "</span></h3><div class='text-info cf'><a href='/book/1016/'>夜行记</a> <a href='/author/9'>林深</a> "
                  "<i><span>2211</span>字</i> "
                  "<i>2020.01.01 08:00</i></div><div class='read-content j_readContent' id=r></div></div><div "
                  "class=chapter-control><a id=j_chapterPrev href='"
                + (i ? path(i - 1) : u"javascript:"_qs)
                + "'>上一章</a><span>|</span><a href='/book/1016/#Catalog'>目录</a><span>|</span><a id=j_chapterNext href='"
                + (i < site->last() ? path(i + 1) : u"/book/1016/lastpage"_qs)
                + "'>下一章</a></div><script>setTimeout(() => { const bytes = Uint8Array.from(atob('"
                + QString::fromLatin1(text.toUtf8().toBase64())
                + "'), sign => sign.charCodeAt(0)); document.getElementById('r').innerHTML = new TextDecoder().decode(bytes) }, "
                  "200)</script>");
    }
    // The seventh chapter.
    site->opened = path(6);
    return site;
}

}
