// What the story script finds on single pages, each of them odd in a way of its own.
#include "base/regex.h"
#include "model/story.h"
#include "script/js_engine.h"

#include <QTest>

using namespace reader;

namespace {

// Eight times two paragraphs make sixteen lines. sentences() counts on that number.
const QString kText = u"<p>天色渐渐暗了下来，山路上只剩下他一个人。</p><p>“嗯。”</p>"_qs.repeated(8);

// Repeats the link for each number from the first to the last, both included, and counts down if
// the first is greater: links(3, 1, "#,") gives "3,2,1,". Each # is replaced, so an address here
// can't have a fragment.
QString links(int from, int to, const QString& link)
{
    QString html;
    const int step = from <= to ? 1 : -1;
    for (int i = from; i != to + step; i += step)
        html += QString(link).replace(u'#', QString::number(i));
    return html;
}

// Puts what was found into one line, in a fixed order, so that a row can state it as plain text.
// Whatever isn't listed in a row must not be found either.
QString summary(const Story& story)
{
    QStringList facts;
    const auto add = [&](const char* name, const std::optional<StoryNode>& node) {
        if (node && !node->href.isEmpty())
            facts += name + node->href.section(u'/', 3);
    };
    if (story.isToc)
        facts += u"%1 chapters, %2 to %3"_qs.arg(story.chapters.size())
                     .arg(story.chapters.first().title, story.chapters.last().title);
    add("toc ", story.toc);
    add("more ", story.moreToc);
    add("previous chapter ", story.prevChapter);
    add("next chapter ", story.nextChapter);
    add("previous page ", story.prevPage);
    add("next page ", story.nextPage);
    for (const StoryNode& node : story.maybePages)
        add("page ", node);
    // "text" stands for exactly the words of kText, compared without white space. One advert or
    // heading more, or a sentence less, and the text itself is shown, so the row fails.
    if (story.isContent)
        facts += Regex(u"\\s+"_qs).replace(story.textContent, QString()) == Regex(u"<[^>]+>"_qs).replace(kText, QString())
            ? "text"
            : story.textContent;
    return facts.join("; ");
}

}

class StoryTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        JsEngine::loadPresetJs();
        // Set up once and used by all tests here, so the scripts aren't loaded for each row.
        m_engine = JsEngine::withPresets({}, {.withHappy = true});
    }

    void pages_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<QString>("html");
        QTest::addColumn<QString>("found");

        // Forty books with a chapter each. The chapters count up like a table of contents, but
        // each belongs to another book, so nothing may be found.
        QTest::newRow("home page") << "" << links(1, 40, "<a href=/b/#/>某书#</a><a href=/b/#/9#.html>第#章 a</a>") << "";
        // The same with the number in both parts of the address: book-1 has chapter-17, book-2 has
        // chapter-27.
        QTest::newRow("home page, chapters in addresses")
            << "" << links(1, 40, "<p><a href=/novel/book-#/>Book #</a> <a href=/novel/book-#/chapter-#7/>Chapter #7</a></p>")
            << "";
        // Links that count up aren't chapters here. "text" also means that the heading and the
        // links stay out.
        QTest::newRow("article") << "news/2024/7"
                                 << "<h1>Harbour</h1>" + kText + links(1, 9, "<a href=/news/2024/#>More of it #</a>") << "text";
        // The text is loaded later. With only the words that ask to wait, the page counts as
        // nothing, and even its link to the next chapter isn't reported.
        QTest::newRow("text to come") << "r/3" << "<h1>第3章</h1><div id=content>正在加载，请稍候</div><a href=4>下一章</a>"
                                      << "";
        // A long sentence outside the empty element must not be taken for the chapter.
        QTest::newRow("text to come, words around")
            << "r/3" << "<h1>第3章</h1><div id=content></div><a href=4>下一章</a><p>好看的小说都在这里，每天都有新书，欢迎光临。"
            << "";
        // The links to the book and the next chapter are used here, but the number of characters
        // and the date aren't text.
        QTest::newRow("text to come, facts around")
            << "r/3"
            << "<title>第3章</title><h3>第3章</h3><div class='text-info cf'><a href=/b/7/>夜行记</a> <a href=/a/9>林深</a> "
               "<span>2211</span>字 2020.01.01 08:00</div><div class=read-content></div><a href=/r/4>下一章</a><a "
               "href=/b/7/>目录</a>"
            << "toc b/7/; next chapter r/4";
        // Two chapter links are here, but they are buttons and no list.
        QTest::newRow("contents to come, buttons to both ends")
            << "b/7/" << "<h1>The Salt Road</h1><a href=/b/7/chapter-1/>Read First</a><a href=/b/7/chapter-40/>Read Last</a>"
            << "";
        // The time is part of the link, but not of the title.
        QTest::newRow("times within links") << "b/7/"
                                            << links(1, 9,
                                                   "<li><a href=/b/7/#><span>第#章 灯</span><span class=date># 天前</span></a>")
                                            << "9 chapters, 第1章 灯 to 第9章 灯";
        // The link to the contents shows only the book's name. Its address is the beginning of
        // this page's address.
        QTest::newRow("chapters in their addresses")
            << "b/7/chapter-5/" << kText + "<a href=/b/7/>灯</a><a href=/b/7/chapter-4/>Prev</a><a href=/b/7/chapter-6/>Next</a>"
            << "toc b/7/; previous chapter b/7/chapter-4/; next chapter b/7/chapter-6/; text";
        // Neither items nor links are closed, and still each title must end where the next item
        // begins.
        QTest::newRow("never closed") << "b/" << "<ul>" + links(1, 50, "<li><a href=#.html>第#章")
                                      << "50 chapters, 第1章 to 第50章";
        // The volumes differ in host, address and manner of title. They are one book all the same:
        // 5 and 15 chapters make 20, in the order of the page.
        QTest::newRow("volumes on two hosts") << "b/7"
                                              << "<h3>第一卷</h3><ul>" + links(1, 5, "<li><a href=//r.a/c/x#>灯火#起</a>")
                + "</ul><h3>第二卷</h3><ul>" + links(6, 20, "<li><a href=//v.a/c/1/#>第#章</a>") + "</ul>"
                                              << "20 chapters, 灯火1起 to 第20章";
        // These titles share words with buttons such as previous, add, more and next, and all four
        // have to stay chapters.
        QTest::newRow("titles like buttons")
            << "d/8/" << "<p><a href=a>前篇</a><p><a href=b>加入宗门</a><p><a href=c>更多的人</a><p><a href=d>下回分解</a>"
            << "4 chapters, 前篇 to 下回分解";
        // Ten chapters that count down are only the newest. The link to the full list is reported
        // as more.
        QTest::newRow("the newest only") << "b/7.htm"
                                         << "<h3>最新章节</h3><ul>" + links(30, 21, "<li><a href=/t/7/#>第#章</a>")
                + "</ul><a href=/b/7/>完整目录</a>"
                                         << "10 chapters, 第30章 to 第21章; more b/7/";
        // 13 to 20 come twice. Of 28 links 20 chapters are left, and they begin with 1, not with
        // the newest.
        QTest::newRow("the newest and all in one list, both counting up") << "b/7/"
                                                                          << "<dl><dt>《灯》最新章节列表</dt>"
                + links(13, 20, "<dd><a href=#.html>第#章</a></dd>") + "<dt>《灯》正文卷</dt>"
                + links(1, 20, "<dd><a href=#.html>第#章</a></dd>") << "20 chapters, 第1章 to 第20章";
        // The newest, 219.html to 212.html, are from the second volume. Both volumes have a 第12章,
        // so titles don't tell which one is repeated. Of 47 links 20 + 19 = 39 are left.
        QTest::newRow("the newest above volumes that begin anew")
            << "b/7/"
            << "<dl><dt>最新章节列表</dt>" + links(19, 12, "<dd><a href=2#.html>第#章</a></dd>") + "<dt>卷一</dt>"
                + links(1, 20, "<dd><a href=1#.html>第#章</a></dd>") + "<dt>卷二</dt>"
                + links(1, 19, "<dd><a href=2#.html>第#章</a></dd>")
            << "39 chapters, 第1章 to 第19章";
        // Here the link to the full list lies below the address of the book itself.
        QTest::newRow("the newest only, all where their pages begin") << "b/7/"
                                                                      << "<div class=recommend><h3>最新章节</h3><ul>"
                + links(40, 31, "<li><a href=/b/7/9#.html>第#章</a>") + "</ul><a href=/b/7/1/>查看目录</a></div>"
                                                                      << "10 chapters, 第40章 to 第31章; more b/7/1/";
        // The addresses are only a query and belong to the path of this page. The page in between
        // has no link, and its neighbours are the previous and the next one.
        QTest::newRow("pages by number") << "b/7?page=2"
                                         << links(51, 90, "<li><a href=/b/7/c#>#. a</a>")
                + "<div><a href=?page=1>1</a> <b>2</b> <a href=?page=3>3</a></div>"
                                         << "40 chapters, 51. a to 90. a; previous page b/7?page=1; next page b/7?page=3";
        // A menu doesn't tell which page comes next, so all three are reported as possible pages.
        // Their labels must not be counted as chapters.
        QTest::newRow("pages in a menu") << "b/7/"
                                         << "<ul>" + links(1, 20, "<li><a href=/b/7/#.html>第#章</a>") + "</ul><select>"
                + links(1, 3, "<option value=/b/7_#/>第#页")
                                         << "20 chapters, 第1章 to 第20章; page b/7_1/; page b/7_2/; page b/7_3/";
        // 5_2.html goes on with 5.html, while 6.html is another chapter. The dot with a slash
        // leads to b/7/.
        QTest::newRow("next page beside next chapter")
            << "b/7/5.html"
            << kText + "<a href=4.html>上一章</a><a href=./>目录</a><a href=5_2.html>下一页</a><a href=6.html>下一章</a>"
            << "toc b/7/; previous chapter b/7/4.html; next chapter b/7/6.html; next page b/7/5_2.html; text";
        // The label says next chapter, but the address goes on with this one, so it counts as a
        // page. A next chapter isn't known then.
        QTest::newRow("next page called next chapter")
            << "b/7/5.html" << kText + "<a href=4.html>上一章</a><a href=./>目录</a><a href=5_2.html>下一章</a>"
            << "toc b/7/; previous chapter b/7/4.html; next page b/7/5_2.html; text";
        // Neither a number in the address nor a usual label helps here. The titles 第四章 and 第六章
        // stand around the fifth.
        QTest::newRow("neighbours by their titles") << "b/five"
                                                    << "<title>第五章 | 江上</title><a href=/b>江上</a>" + kText
                + "<a rel=prev href=/b/four>第四章 花</a><a rel=next href=/b/six>第六章 山</a>"
                                                    << "toc b; previous chapter b/four; next chapter b/six; text";
        // One page can be contents and text at once. The chapters are in a menu, and the address
        // of the next one is only in the script of a button.
        QTest::newRow("contents in a menu of numbers")
            << "s/12/2/harbour"
            << "<select><option value=1>1. A<option value=2 selected>2. B<option value=3>3. C</select><button "
               "onclick=\"self.location='/s/12/3/harbour'\">Next</button>"
                + kText
            << "3 chapters, 1. A to 3. C; next chapter s/12/3/harbour; text";
        // The comments have 60 * 17 = 1020 characters, the story only 8 * 24 = 192, so the longest
        // part of a page isn't always its text. The repeated heading, the line about the author,
        // the adverts and the hidden words have to go as well.
        QTest::newRow("adverts within, comments around")
            << "b/7/5.html"
            << "<h1>第5章 灯</h1><div id=a1>第5章 灯<br>作者：某　更新时间：2024-01-01" + kText
                + "<div class=ads><p>注册就送，在线发牌！</p></div><i "
                  "style='display:none'>盗版</i><p>请记住本站网址：www.a.com</div>"
                + links(1, 60, "<div class=comment><div><p>写得真好，每天都等更新，加油加油！</p></div></div>")
                + "<a href=./>目录</a>"
            << "toc b/7/; text";
        // Hidden by rules of the sheet, one of them for an element within another. The rule for
        // print hides all paragraphs and must not be applied, or the whole story would go.
        QTest::newRow("sentences that nobody sees")
            << "b/7/5.html"
            << "<style>.a7,#t .b7{color:red;display:none} @media print{p{display:none}}</style><h1>第5章 灯</h1><div id=t>"
                + kText + "<p class='x b7'>快来看。</p><p><span class=a7>盗版必究</span></p></div><a href=./>目录</a>"
            << "toc b/7/; text";
        // The second half is hidden by the sheet too, but it is part of the story and has to stay.
        // kText is cut after its fourth repetition, so no tag is broken.
        QTest::newRow("the rest opens with a click") << "b/7/5.html"
                                                     << "<style>.rest{display:none}</style><h1>第5章 灯</h1><div id=content>"
                + kText.first(kText.size() / 2) + "<div class=rest>" + kText.sliced(kText.size() / 2)
                + "</div></div><a href=./>目录</a>" << "toc b/7/; text";
        const QString buttons = "<p><a href=./>目录</a></p>";
        // A picture within a sentence stands for a character: its alt text is used, and □ if it
        // has none. The pictures between lines, the wide one and the one a single pixel wide leave
        // nothing behind.
        QTest::newRow("characters drawn as pictures")
            << "b/7/5.html"
            << "<h1>第5章</h1><div id=content>他却断<img src=1.png alt=不>依，走<img src=2.png><img src=3.png>了。<br><img "
               "src=ad.gif>"
               "<br>他看<img src=map.png width=600>了看。<img src=ad.gif><img src=ad.gif width=1>"
                + kText + "</div>" + buttons
            << u"toc b/7/; 他却断不依，走□□了。\n他看了看。\n"_qs + Regex(u"(?:<[^>]+>)+"_qs).replace(kText, u"\n"_qs).trimmed();
        const QString beginning = "<h1>第5章</h1><div id=content>" + kText + "</div>";
        // The notice is outside the content, but it stays as the last line, so the reader sees
        // that the chapter isn't complete. For the expected text each run of tags becomes one line
        // break.
        QTest::newRow("the beginning of a paid chapter")
            << "b/7/5.html" << beginning + "<div class=tip><a href=/vip>本章為付費章節，訂閱後可繼續閱讀</a></div>" + buttons
            << u"toc b/7/; "_qs + Regex(u"(?:<[^>]+>)+"_qs).replace(kText, u"\n"_qs).trimmed()
                + u"\n本章為付費章節，訂閱後可繼續閱讀"_qs;
        QTest::newRow("half a chapter") << "b/7/5.html" << beginning + "<p>余下内容请登录后显示</p>" + buttons
                                        << u"toc b/7/; "_qs + Regex(u"(?:<[^>]+>)+"_qs).replace(kText, u"\n"_qs).trimmed()
                + u"\n余下内容请登录后显示"_qs;
        // Comments are mentioned, but the rest of the chapter needs the login too, so the line
        // stays.
        QTest::newRow("half a chapter, and comments") << "b/7/5.html" << beginning + "<p>请登录后阅读全文、发表评论</p>" + buttons
                                                      << u"toc b/7/; "_qs
                + Regex(u"(?:<[^>]+>)+"_qs).replace(kText, u"\n"_qs).trimmed() + u"\n请登录后阅读全文、发表评论"_qs;
        // Votes alone would be no reason to keep it. Subscribing to the chapter is.
        QTest::newRow("half a chapter, and votes")
            << "b/7/5.html" << beginning + "<p>请登录后订阅本章，投月票支持作者</p>" + buttons
            << u"toc b/7/; "_qs + Regex(u"(?:<[^>]+>)+"_qs).replace(kText, u"\n"_qs).trimmed()
                + u"\n请登录后订阅本章，投月票支持作者"_qs;
        // Only comments need the login here. The chapter is complete and the line goes.
        QTest::newRow("a login for comments")
            << "b/7/5.html" << beginning + "<p>请登录后发表评论</p>" + buttons << "toc b/7/; text";
        // Somebody in the story buys something. This is a sentence of the chapter and no notice.
        QTest::newRow("somebody buys something")
            << "b/7/5.html" << "<h1>第5章</h1><div id=content>" + kText + "<p>林深购买完丹药，继续赶路。</p></div>" + buttons
            << u"toc b/7/; "_qs + Regex(u"(?:<[^>]+>)+"_qs).replace(kText, u"\n"_qs).trimmed()
                + u"\n林深购买完丹药，继续赶路。"_qs;
        // The login is for other books, not for the rest of this one.
        QTest::newRow("a login for other things")
            << "b/7/5.html" << beginning + buttons + "<p>登录后阅读更多好书</p>" << "toc b/7/; text";
        const QString comments
            = "<div class=comments><h3>评论</h3>" + links(1, 30, "<p>写得真好，每天都等更新，加油加油！</p>") + "</div>";
        // Four characters of story against 30 * 17 = 510 of comments. The contents lead to the
        // root of the site, so nothing follows "toc".
        QTest::newRow("few words, many comments")
            << "5.html" << "<title>第5章</title><p>作者：某　更新时间：2024-01-01</p><p>他走了。</p><a href=/>目录</a>" + comments
            << "toc ; 他走了。";
        // The element for the text is still empty, and the comments must not take its place.
        QTest::newRow("text to come, comments there")
            << "b/7/5.html" << "<title>第5章</title><div id=app></div><a href=./>目录</a>" + comments << "toc b/7/";
    }
    void pages()
    {
        QFETCH(QString, path);
        QFETCH(QString, html);
        const Json result
            = m_engine->eval("parseStoryWithHtml(html, address)", {{"html", Json(html)}, {"address", Json("https://a/" + path)}});
        // A script that fails must not pass for a page on which nothing was found.
        QCOMPARE(m_engine->lastError(), QString());
        const Json json = parseJson(textOf(result).value()).value();
        // The script answers null for a page that is no story, which a row states as an empty
        // string.
        QTEST(json.is_null() ? QString() : summary(Story::fromJson(json)), "found");
    }

    // Some sites answer with a page where a sheet is missing. Others can't be read meanwhile.
    void sheetsWithoutRules()
    {
        // About 360,000 characters without a single brace. A pattern that starts anew at each of
        // them and looks for a rule up to the end would take far too long.
        const Json page = u"<p class=a>这里什么也没有。</p>\n"_qs.repeated(15'000);
        QVERIFY(m_engine->eval("hidingRules(css)", {{"css", page}}).is_string());
    }

    // An advert that stays is better than a sentence that goes.
    void sentences_data()
    {
        QTest::addColumn<QString>("line");
        QTest::addColumn<QString>("kept");
        const auto stays = [](const char* line) { QTest::newRow(line) << QString(line) << QString(line); };
        const auto goes = [](const char* line) { QTest::newRow(line) << QString(line) << QString(); };
        // These lines have words that adverts use, such as remember, bookmark, next page or this
        // site, but they belong to the story.
        stays("请记住：不要回应任何敲门声。");
        stays("【叮！系统发布：新手任务，请宿主收藏三件古董。】");
        stays("“把这本书收藏好，下一页还有字。”");
        stays("“走吧。记住本站的规矩。我在这里等你。”");
        // Even an address isn't enough by itself, if the sentence around it tells something.
        stays("店里的网址是 www.denglong.com，他抄在纸上，收藏好。");
        stays("本站是终点站，请全体乘客带好行李下车。");
        stays("游戏公告：服务器更新速度最快的是三号，请各位玩家阅读须知。");
        stays("章节有误，先生用朱笔圈了出来。");
        stays("屏幕上写着：系统异常，请稍后再试。");
        goes("天才一秒记住本站地址：www.site.com。手机版阅读网址：m.site.com");
        goes("喜欢我的夜话请大家收藏：(www.shu.cc)我的夜话更新速度全网最快。");
        goes("一秒記住【燈籠書屋】，精彩小說無彈窗免費閱讀！");
        // The letters are full-width ones, which have to be read like plain ones.
        goes("ｗｗｗ．ｄｅｎｇｌｏｎｇ．ｃｏｍ");
        goes("『加入书签，方便阅读』");
        goes("小主，这个章节后面还有哦，请点击下一页继续阅读，后面更精彩！");
        // Sentences are judged one by one, so what stands before the advert in the same paragraph
        // stays.
        QTest::newRow("both in one paragraph") << u"“嗯。”一秒记住【灯笼书屋】www.denglong.com，更新快！"_qs << u"“嗯。”"_qs;
    }
    void sentences()
    {
        QFETCH(QString, line);
        // Title and link give the names of the book and the site, which some of the adverts
        // mention. The last paragraph marks where the tested line ends.
        const Story story = read("b/7/5.html",
            "<title>第5章_我的夜话_灯笼书屋</title><a href=/>灯笼书屋</a><h1>第5章</h1><div id=content>" + kText + "<p>" + line
                + "</p><p>完。</p></div><a href=./>目录</a>");
        QTEST(story.textContent.section(u'\n', 16, -2), "kept");
    }

    // Each page names the site in a prominent place, and the book's name 夜行记 has to be told from
    // it.
    void names_data()
    {
        QTest::addColumn<QString>("html");
        QTest::newRow("the site comes first")
            << "<title>灯笼书屋 - 夜行记 - 目录</title><h1><a href=/>灯笼书屋</a></h1><h3>夜行记</h3>";
        // The heading is no link here, so only the title and the text below show that it is the
        // site's name.
        QTest::newRow("its logo leads nowhere") << "<title>夜行记-灯笼书屋</title><h1>灯笼书屋</h1><div><b>夜行记</b></div>";
        QTest::newRow("for other programs")
            << "<title>夜行记最新章节_灯笼书屋</title><meta property=og:title content=夜行记><h1>灯笼书屋</h1>";
        QTest::newRow("its author behind it") << "<title>夜行记(顾九)最新章节_夜行记小说免费阅读 - 灯笼书屋</title>"
                                                 "<h1>灯笼书屋</h1><h2>夜行记</h2><p>顾九 著</p>";
        // The book's name is only in the title, with other words right behind it.
        QTest::newRow("the site's name alone") << "<title>夜行记全文阅读_灯笼书屋</title><a href=/>灯笼书屋</a><h1>灯笼书屋</h1>";
    }
    void names()
    {
        QFETCH(QString, html);
        // The nine chapters make the page a table of contents.
        const Story story = read("b/7/", html + "<ul>" + links(1, 9, "<li><a href=#.html>第#章</a>"));
        QCOMPARE(story.book->name, u"夜行记"_qs);
    }

    // The label is spread with spaces that don't break, and the name follows outside the bold
    // part. It still has to be read as 作者.
    void spreadLabel()
    {
        const Story story = read("b/7/",
            "<title>夜行记</title><h1>夜行记</h1><p><b>作&nbsp;&nbsp;&nbsp;&nbsp;者</b>：顾九</p><ul>"
                + links(1, 9, "<li><a href=#.html>第#章</a>"));
        QCOMPARE(story.book->author, u"顾九"_qs);
    }

private:
    // For pages that are stories. Unlike in pages(), an answer of null isn't expected here.
    Story read(const QString& path, const QString& html)
    {
        const Json result = m_engine->eval(
            "parseStoryWithHtml(html, address)", {{"html", Json(html)}, {"address", Json("https://site.com/" + path)}});
        return Story::fromJson(parseJson(textOf(result).value()).value());
    }

    std::shared_ptr<JsEngine> m_engine;
};

QTEST_GUILESS_MAIN(StoryTest)
#include "story_test.moc"
