// Sites with the same kind of novel, each made as differently as real ones are.
#pragma once

#include "base/charset.h"
#include "support/test_site.h"

#include <QStringList>

namespace reader {

using Answer = TestSite::Answer;

// The order of titles is the order of the chapters, and functions here take a chapter as its index
// from 0. A novel needs at least one title, as last() would be -1 without.
struct Novel {
    QString name;
    QStringList titles;

    // A chapter's paragraphs; no two in the book are equal.
    static QStringList text(qsizetype chapter)
    {
        // The sentences differ much in length, and two look like something else: one is hardly a
        // word long, one has a web address in the middle of the story.
        static const QStringList sentences {"天色暗了下来，山路上只剩下他一个人。",
            "“你到底是谁？”她往后退了一步，手按在剑柄上。", "“嗯。”",
            "店里的网址是 www.denglong.com，他抄在纸上，收藏好，继续阅读下一页。",
            "老人没有回答，只是把灯笼挂在门边，慢慢坐了下来，又添了一把柴，望着火光出神。",
            "雨越下越大，院子里的石板被冲得发亮；没有人知道那封信是怎么送来的。"};
        QStringList paragraphs;
        // The sentences come round again after six, so chapters 0 and 6 begin with the same one.
        // The two numbers in front keep the paragraphs apart: "1、1：" against "7、1：". The chapter
        // must not be negative, or the remainder is no valid index.
        for (int i = 0; i < 14; ++i)
            paragraphs += u"%1、%2：%3"_qs.arg(chapter + 1).arg(i + 1).arg(sentences[(chapter + i) % sentences.size()]);
        return paragraphs;
    }
};

// Builds the pages of a site out of templates.
class NovelSite {
public:
    explicit NovelSite(Novel novel, QString charset = "utf-8") : m_novel(std::move(novel)), m_charset(std::move(charset)) { }

    const Novel& novel() const { return m_novel; }
    TestSite& site() { return m_site; }
    QString url(const QString& path) const { return m_site.url(path); }
    // The chapter from which the reader makes the book.
    QString opened;
    // Pages with some of its chapters, from which it can be made as well.
    QStringList lists;

    // Encodes the page, remembers it for page() and has the site answer with it. Adding a path
    // again replaces what page() returns.
    void add(const QString& path, const QString& html)
    {
        // The answer's type names no charset, so a page that isn't in UTF-8 has to say so itself.
        // This must be the charset it is encoded with below, or the text can't be read.
        const QString head = m_charset == "utf-8" ? QString() : "<meta charset=" + m_charset + '>';
        m_pages[path] = Answer(charset::encode("<html>" + head + html, m_charset), "text/html");
        m_site.on(path.toUtf8(), m_pages[path]);
    }
    // Knows only what went through add(). For other paths, and for handlers set directly on
    // site(), the hash gives a default Answer.
    Answer page(const QString& path) const { return m_pages[path]; }
    // Its chapters from the first to the last, each made by the function.
    QString each(qsizetype from, qsizetype to, const std::function<QString(qsizetype, QString title)>& make) const
    {
        QString html;
        // Counts down if from is the greater, which lists the newest chapters first. The loop ends
        // one step past to, so both ends are included: each(39, 31) makes nine rows, and from
        // equal to to makes one. Both must be indexes of titles.
        const qsizetype step = from <= to ? 1 : -1;
        for (qsizetype i = from; i != to + step; i += step)
            html += make(i, m_novel.titles[i]);
        return html;
    }
    qsizetype last() const { return m_novel.titles.size() - 1; }

    // What surrounds the novel on a page: menus, other books and a footer that is prose about
    // chapters without being one.
    static QString around()
    {
        QString html = "<div class=nav><ul><li><a href='/'>首页</a><li><a href='/xuanhuan/'>玄幻小说</a><li><a "
                       "href='/paihang/'>排行榜单</a></ul></div><div class=hot><h2>热门小说推荐</h2><ul>";
        // Links to chapters of other books, with titles in the same form as the novel's own: for
        // 30 it is "第30章" at /book/30/2970.html. The numbers 30 to 59 keep clear of book 12, which
        // newestOnTop() uses.
        for (int i = 30; i < 60; ++i)
            html += u"<li><a href='/book/%1/'>剑来%1</a> <a href='/book/%1/%2.html'>第%1章 出山</a>"_qs.arg(i).arg(i * 99);
        return html
            + "</ul></div><div class=footer>本站所有小说为转载作品，所有章节均由网友上传，转载至本站只是为了宣传本书让更多"
              "读者欣赏。</div>";
    }

private:
    Novel m_novel;
    QString m_charset;
    QHash<QString, Answer> m_pages;
    TestSite m_site;
};
using NovelSitePtr = std::shared_ptr<NovelSite>;

// The title needs a %1 for the number. Numbers begin at 1 and indexes at 0, so titles[4] is "第5章
// 夜雨".
inline QStringList numbered(int count, const QString& title = "第%1章 夜雨")
{
    QStringList titles;
    for (int i = 1; i <= count; ++i)
        titles += title.arg(i);
    return titles;
}

// Everything on one page in GBK, the newest chapters again on top; text with line breaks and an advert.
inline NovelSitePtr newestOnTop()
{
    const auto site = std::make_shared<NovelSite>(Novel {"山海夜话", numbered(40)}, "gbk");
    // The address is the index plus 100, relative to /book/12/: chapter 40 has index 39 and is
    // 139.html.
    const auto row
        = [](qsizetype i, const QString& title) { return u"<dd><a href='%1.html'>%2</a></dd>"_qs.arg(i + 100).arg(title); };
    // The upper list runs from index 39 down to 31, the lower one from 0 to 39. So the nine newest
    // chapters are linked twice, first in the wrong order, and a third link to the newest stands
    // above both.
    site->add("/book/12/",
        "<title>山海夜话最新章节_山海夜话无弹窗_书屋</title>" + NovelSite::around()
            + "<div id=info><h1>山海夜话</h1><p>作&nbsp;&nbsp;者：林深</p><p>最新章节：<a href='139.html'>第40章 夜雨</a></div>"
              "<div id=list><dl><dt>《山海夜话》最新章节（提示：已启用缓存）</dt>"
            + site->each(site->last(), site->last() - 8, row) + "<dt>《山海夜话》正文</dt>" + site->each(0, site->last(), row)
            + "</dl></div>");
    for (qsizetype i = 0; i <= site->last(); ++i) {
        // Index i is page i + 100, hence 99 and 101 for its neighbours. The first chapter's link
        // back and the last one's link on lead to 99.html and 140.html, for which no page is
        // added.
        const QString links
            = u"<a href='%1.html'>上一章</a> <a href='./'>章节目录</a> <a href='%2.html'>下一章</a>"_qs.arg(i + 99).arg(i + 101);
        // The script and the advert are inside the same element as the text, so the element alone
        // doesn't tell them from the story. The links stand above and below it.
        site->add(u"/book/12/%1.html"_qs.arg(i + 100),
            "<title>" + site->novel().titles[i] + "_山海夜话_书屋</title><h1>" + site->novel().titles[i] + "</h1>" + links
                + "<div id=content>&nbsp;&nbsp;&nbsp;&nbsp;" + Novel::text(i).join("<br><br>&nbsp;&nbsp;&nbsp;&nbsp;")
                + "<script>show()</script><br>天才一秒记住本站地址：www.a.com。手机版阅读网址：m.a.com</div>" + links
                + NovelSite::around());
    }
    // Index 4, the fifth chapter.
    site->opened = "/book/12/104.html";
    return site;
}

// Contents on several pages with a menu, chapters on three, for telephones.
inline NovelSitePtr manyPages()
{
    const auto site = std::make_shared<NovelSite>(Novel {"山海夜话", numbered(45)});
    // Index plus 1000, so the first chapter is /12/1000.html.
    const auto row
        = [](qsizetype i, const QString& title) { return u"<li><a href='/12/%1.html'>%2</a></li>"_qs.arg(i + 1000).arg(title); };
    for (int page = 1; page <= 5; ++page) {
        QString menu;
        // The ranges are reckoned in tens without regard to the end: the last option says 41-50,
        // though the book has 45 chapters.
        for (int i = 1; i <= 5; ++i)
            menu += u"<option value='/12_%1/'%2>第%3-%4章</option>"_qs.arg(i)
                        .arg(i == page ? " selected" : "")
                        .arg(i * 10 - 9)
                        .arg(i * 10);
        // The six newest chapters are repeated on all five pages; only the second list changes. On
        // page 5 it would run from 40 to 49, so it is cut off at index 44. Page 1 has words in
        // place of the link back, and page 5 a link that leads nowhere.
        const QString html = "<title>山海夜话章节列表</title><h1>山海夜话</h1><h2>最新章节</h2><ul>"
            + site->each(site->last(), site->last() - 5, row) + "</ul><h2>全部章节</h2><ul>"
            + site->each(page * 10 - 10, std::min<qsizetype>(page * 10 - 1, site->last()), row) + "</ul>"
            + (page > 1 ? u"<a href='/12_%1/'>上一页</a>"_qs.arg(page - 1) : "没有了") + "<select>" + menu + "</select>"
            + (page < 5 ? u"<a href='/12_%1/'>下一页</a>"_qs.arg(page + 1) : "<a href='javascript:;'>尾页</a>");
        site->add(u"/12_%1/"_qs.arg(page), html);
        // The first page has two addresses with the same html: /12/, to which the chapters link,
        // and /12_1/, to which the menu does.
        if (page == 1)
            site->add("/12/", html);
    }
    for (qsizetype i = 0; i <= site->last(); ++i) {
        for (int page = 1; page <= 3; ++page) {
            // The first page has no suffix: path(7, 1) is /12/1007.html and path(7, 2) is
            // /12/1007_2.html.
            const auto path = [](qsizetype i, int page) {
                return u"/12/%1%2.html"_qs.arg(i + 1000).arg(page > 1 ? "_" + QString::number(page) : "");
            };
            // The title carries the page, as in "（2/3）", and is repeated as the first paragraph.
            // The 14 paragraphs are shared out as 5, 5 and 4, and the line that promises more
            // stands on the third page too.
            const QString title = u"%1（%2/3）"_qs.arg(site->novel().titles[i]).arg(page);
            // Both links in one row; the last page's "next page" is the next chapter.
            site->add(path(i, page),
                "<title>" + title + "_山海夜话</title><h1>" + title + "</h1><div id=nr><p>" + title + "</p><p>　　"
                    + Novel::text(i).mid(page * 5 - 5, 5).join("</p><p>　　")
                    + "</p><p>本章未完，请点击下一页继续阅读</p></div><a href='" + path(i - 1, 1) + "'>上一章</a> <a href='"
                    + (page > 1 ? path(i, page - 1) : path(i - 1, 3)) + "'>上一页</a> <a href='/12/'>目录</a> <a href='"
                    + (page < 3 ? path(i, page + 1) : path(i + 1, 1)) + "'>下一页</a> <a href='" + path(i + 1, 1)
                    + "'>下一章</a>");
        }
    }
    // The middle page of the eighth chapter, so its beginning lies behind and its end ahead.
    site->opened = "/12/1007_2.html";
    return site;
}

// Traditional Chinese in tables, titles without numbers, only a menu for the pages; a chapter's neighbours are "pages".
inline NovelSitePtr tables()
{
    // Five places with four times each make 20 titles without a digit; the order can't be read
    // from them.
    QStringList titles;
    for (const QString& place : {u"風起"_qs, u"雲湧"_qs, u"夜雨"_qs, u"歸人"_qs, u"舊燈"_qs})
        for (const QString& time : {u"之晨"_qs, u"之午"_qs, u"之夜"_qs, u"之夢"_qs})
            titles += place + time;
    const auto site = std::make_shared<NovelSite>(Novel {"夜行記", titles});
    for (int page = 0; page < 2; ++page) {
        // A row has four cells, counted over the whole book. The second page begins with index 10,
        // in the middle of a row, so its first two cells come before its first <tr>. Cells are
        // left unclosed, which HTML allows.
        const auto cell = [](qsizetype i, const QString& title) {
            return (i % 4 ? "" : "<tr>") + u"<td><a href='/novel/77/%1.htm'>%2</a>"_qs.arg(i + 1).arg(title);
        };
        // Ten chapters on each of two pages. Nothing but the options of the menu leads from one to
        // the other.
        site->add(page ? "/novel/77/list_2.htm" : "/novel/77/index.htm",
            "<title>夜行記 - 目錄 - 書庫</title><table><tr><td><a href=/>首頁</a><td><a href=/list>書單</a></table><table>"
                + site->each(page * 10, page * 10 + 9, cell)
                + "</table><select><option value='/novel/77/index.htm'>第1頁</option><option "
                  "value='/novel/77/list_2.htm'>第2頁</option></select>");
    }
    for (qsizetype i = 0; i <= site->last(); ++i) {
        // The file is the index plus 1, so i is the chapter before and i + 2 the one after. The
        // arguments go into the last literal alone, not into the text joined before it.
        site->add(u"/novel/77/%1.htm"_qs.arg(i + 1),
            "<title>" + titles[i] + " - 夜行記</title><center><b>" + titles[i] + "</b></center><table><tr><td>"
                + Novel::text(i).join("<br>").replace("“", "「").replace("”", "」")
                + u"</table><center><a href='%1.htm'>上一頁</a> <a href='index.htm'>回目錄</a> <a href='%2.htm'>下一頁</a></center>"_qs
                    .arg(i)
                    .arg(i + 2));
    }
    // Index 2, "風起之夜".
    site->opened = "/novel/77/3.htm";
    return site;
}

// The newest chapter comes first over all pages; the book's page lists only a few and leads to the rest.
inline NovelSitePtr backwards()
{
    const auto site = std::make_shared<NovelSite>(Novel {"山海夜话", numbered(30)});
    // The ids go up by 7 from 11 to 214, so they can't be guessed by adding 1. The day starts
    // again at 10 with index 20, so dates don't give the order either.
    const auto row = [](qsizetype i, const QString& title) {
        return u"<div class=row><a href='/read?book=7&id=%1'><span>%2</span><em>2024-05-%3</em></a></div>"_qs.arg(i * 7 + 11)
            .arg(title)
            .arg(i % 20 + 10);
    };
    const auto page = [](const QString& html) { return Answer(html.toUtf8()); };
    // The first chapter is linked above the five newest, but as "开始阅读", without its title.
    site->site().on("/book",
        page("<h1>山海夜话</h1><p>作者：林深</p><a href='/read?book=7&id=11'>开始阅读</a><h3>最新章节</h3>"
            + site->each(site->last(), site->last() - 4, row) + "<a href='/list?book=7'>查看全部章节</a>"));
    // The handler belongs to the site's own server, so it captures a plain pointer: a shared one
    // would make the site keep itself alive. The lambdas are copied, as this function's locals are
    // gone by the time of a request.
    site->site().on("/list", [site = site.get(), row, page](const TestSite::Request& request) {
        // A query without a page, as in the link from the book's page, means page 1.
        const qsizetype number = request.query.endsWith("page=2") ? 2 : request.query.endsWith("page=3") ? 3 : 1;
        // Pages begin at index 29, 19 and 9 and go down ten chapters, so the third ends exactly at
        // 0.
        const qsizetype from = site->last() - 10 * (number - 1);
        return page("<h1>山海夜话</h1>" + site->each(from, from - 9, row)
            + (number < 3 ? u"<a href='?book=7&page=%1'>下一页</a>"_qs.arg(number + 1) : QString()));
    });
    site->site().on("/read", [site = site.get(), page](const TestSite::Request& request) {
        // Undoes the reckoning in row: id 39 gives (39 - 11) / 7 = 4. The id has to be last in the
        // query, since toInt() must be able to read all the rest as a number.
        const qsizetype i = (request.query.mid(request.query.indexOf("id=") + 3).toInt() - 11) / 7;
        const auto link = [](qsizetype i) { return u"'/read?book=7&id=%1'"_qs.arg(i * 7 + 11); };
        return page("<title>" + site->novel().titles[i] + "</title><a href='/book?id=7'>山海夜话</a><h2>"
            + site->novel().titles[i] + "</h2><article><section>" + Novel::text(i).join("</section><section>")
            + "</section></article><a href=" + link(i - 1) + ">上一章</a><a href=" + link(i + 1) + ">下一章</a>");
    });
    // The fifth chapter, index 4.
    site->opened = "/read?book=7&id=39";
    return site;
}

// English, with a word for each chapter in its address and comments longer than the text.
inline NovelSitePtr english()
{
    // With the prologue at index 0, a chapter's index is its number, unlike in the other novels.
    const auto site
        = std::make_shared<NovelSite>(Novel {"The Salt Road", QStringList("Prologue") + numbered(30, "Chapter %1: Gulls")});
    // Index 4 becomes chapter/928/gulls-4, index 0 chapter/900/gulls-prologue.
    const auto path = [](qsizetype i) {
        return u"/fiction/12/salt-road/chapter/%1/gulls-%2"_qs.arg(900 + i * 7).arg(i ? QString::number(i) : "prologue");
    };
    // Two links lead to the same chapter, and the second has only its age for a text. Both
    // arguments are put in at once, so a % in the first can't be taken for a placeholder.
    const auto row = [path](qsizetype i, const QString& title) {
        return u"<tr><td><a href='%1'>%2</a></td><td><a href='%1'><time>2 years ago</time></a></td></tr>"_qs.arg(path(i), title);
    };
    const QString comments
        = u"<div class=comment><div><p>Great story, I enjoyed this one, the characters are fun.</p></div></div>"_qs.repeated(80);
    site->add("/fiction/12/salt-road",
        "<title>The Salt Road | Fictions</title><nav><a href='/home'>Home</a></nav><h1>The Salt Road</h1><h4>by <a "
        "href='/u/9'>Ann "
        "Lee</a></h4><a href='"
            + path(0) + "'>Start Reading</a><table><tr><th>Chapter<th>Release Date</tr>" + site->each(0, site->last(), row)
            + "</table>" + comments);
    for (qsizetype i = 0; i <= site->last(); ++i) {
        // The first chapter has no link back and the last none onwards.
        site->add(path(i),
            "<title>" + site->novel().titles[i] + " - The Salt Road | Fictions</title><h1>" + site->novel().titles[i]
                + "</h1><a href='/fiction/12/salt-road'>Fiction Index</a>"
                + (i ? "<a href='" + path(i - 1) + "'>Previous</a>" : "")
                + (i < site->last() ? "<a href='" + path(i + 1) + "'>Next</a>" : "") + "<div class=chapter-inner><p>"
                + Novel::text(i).join("</p><p>") + "</p></div>" + comments);
    }
    site->opened = path(4);
    return site;
}

}
