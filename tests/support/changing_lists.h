// Lists of chapters that change as those of real sites do, in a short notation:
// - "7" is the chapter "第7章 名7" at the address /c/7.html; "1-8" are eight of them, "8-1" the same counting down;
// - "7@x" lies at /c/x.html, "1-8@n*" at n1 to n8, "3-6+0@p+1" at p4 to p7;
// - "2.7" is "第7章 卷2名2-7", "#7" is "第7章" alone, "=7" is "第七章：名7", "7'" has another title at the same address, and
// "7【新】"
//   a word more in it;
// - "3-6+1" are chapters 3 to 6, now called 第4章 to 第7章, with their names and addresses;
// - other words are titles, in which "·" is a blank; "书1–书60" are sixty of them;
// - "│" begins a further page of the contents, "!" is one that answers 503, "?" one that doesn't exist;
// - behind a comma: the heading of the page, or another server, to which the old one leads on.
#pragma once

#include "books/book_on_read.h"
#include "model/chapter_content.h"
#include "store/book_dbm.h"
#include "store/book_source_dbm.h"
#include "store/bookmark_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"
#include "store/speech_record_dbm.h"
#include "support/outcome.h"
#include "support/test_site.h"

#include <QRegularExpression>

namespace reader {

// QList compares these with ==, so two lists are equal when ids, titles, addresses and order all
// agree. The id ties a chapter to its former self: "4'" and "4@n4" both keep the id 4, so the
// checks can follow a chapter through a new title or address.
struct ListedChapter {
    // What it is, whatever it is called and wherever it lies.
    QString id;
    QString title;
    QString path;

    bool operator==(const ListedChapter&) const = default;
};
using ListedChapters = QList<ListedChapter>;

// What the site shows, and what the library should hold then.
struct ChangedList {
    QString list;
    // Outcomes joined by " or ", of which one has to come true. "as listed" is the list itself
    // without its repeated addresses, "the old list" is what the library held before this look,
    // and anything else is read in the notation.
    QString expected;
};

// Who reads the book.
struct Person {
    QString read = "1-3";
    // One chapter. Empty means that nobody is in the book: no place, no listening record and no
    // bookmark are written, and none is checked.
    QString at = "4";
    // Where nothing is said, the ones read and the one where the person is.
    QString cached = {};
    // Where the person is afterwards, if not there.
    QString place = {};
};

// The looks are taken one after the other in the same library, so each starts from what the one
// before has left. A list that is broken for a day and whole on the next needs two of them.
struct ChangingList {
    const char* name;
    QString before;
    QList<ChangedList> looks;
    Person person = {};
};

// The list one leaves, the chapter one was at, the list of the new source, and where one should
// come out in it. Each place is written as in its own list, so 160 on one side can be "#160" on
// the other.
struct AnotherSource {
    const char* name;
    QString left;
    QString at;
    QString now;
    QString expected;
};

// Built at the first call and kept until the program ends. ChangingListRun holds a reference to
// its row, so the rows mustn't become temporaries.
inline const QList<ChangingList>& changingLists()
{
    // An example is "the newest on top, too": the site shows 6 5 4 and then 1 to 6, later 8 7 6
    // and then 1 to 8. The copies on top have the addresses of the chapters below, and the library
    // should hold 1 to 8 once, with the person still in 4. Rows whose titles have no numbers must
    // name the person's chapters, as the default goes by number.
    static const QList<ChangingList> lists {
        {"new chapters at the end", "1-6", {{"1-8", "as listed"}}},
        {"nothing new", "1-6", {{"1-6", "as listed"}}},
        {"counts down, two new on top", "6-1", {{"8-1", "as listed"}}},
        {"no numbers, one new", "相遇 离别 重逢 归来", {{"相遇 离别 重逢 归来 远行", "as listed"}},
            {.read = "相遇 离别", .at = "重逢"}},
        {"no numbers, counts down, one new", "归来 重逢 离别 相遇", {{"远行 归来 重逢 离别 相遇", "as listed"}},
            {.read = "相遇 离别", .at = "重逢"}},
        {"a second volume that counts from 1", "1.1-4", {{"1.1-4 2.1-2", "as listed"}}, {.read = "1.1-2", .at = "1.3"}},
        {"a second volume as long as the first, titles are numbers alone", "#1.1-3", {{"#1.1-3 #2.1-3", "as listed"}},
            {.read = "#1.1-2", .at = "#1.3"}},
        {"half chapters", "1-6", {{"1-6 第6.5章 7", "as listed"}}},
        {"the site turns its list round, two new", "1-6", {{"8-1", "as listed"}}},
        {"the site turns its list round, nothing new", "1-6", {{"6-1", "the old list"}}},
        {"the newest three on top, too", "6 5 4 1-6", {{"8 7 6 1-8", "1-8"}}},
        {"plain before, the newest on top from now on", "1-6", {{"8 7 6 1-8", "1-8"}}},
        {"the newest on top before, plain from now on", "6 5 4 1-6", {{"1-8", "as listed"}}},
        {"the same without numbers", "重逢 归来 相遇 离别 重逢 归来",
            {{"远行 归来 相遇 离别 重逢 归来 远行", "相遇 离别 重逢 归来 远行"}}, {.read = "相遇 离别", .at = "重逢"}},
        {"newest volume first, two new", "7-9 4-6 1-3", {{"7-11 4-6 1-3", "as listed"}}},
        {"newest volume first, each counts down from its last", "2.8-1 1.4-1", {{"2.10-1 1.4-1", "as listed"}},
            {.read = "1.1-3", .at = "1.4"}},
        {"a new volume on top, each counts from 1", "2.1-4 1.1-4", {{"3.1-2 2.1-4 1.1-4", "as listed"}},
            {.read = "1.1-3", .at = "1.4"}},
        {"extras 100 to 102 stand first", "100-102 1-6", {{"100-102 1-8", "as listed"}}},
        {"the newest on top, whose page doesn't come", "1-6", {{"8 7 6 1-4", "the old list"}, {"1-8", "as listed"}}},
        {"the same where the list counted down", "6-1", {{"8 7 6 1-4", "the old list"}, {"8-1", "as listed"}}},
        {"a new volume stands first", "1-6", {{"7-9 1-6", "as listed"}}},
        {"a prologue comes first", "1-6", {{"序章 1-6", "as listed"}}},
        {"a notice on top, one new", "1-6", {{"公告 1-7", "as listed"}}},
        {"a notice among the newest, one new", "1-6", {{"1-6 请假条 7", "as listed"}}},
        {"a volume of extras in the middle", "1-6", {{"1-3 番外一 番外二 番外三 4-6", "as listed"}}, {.read = "1-3", .at = "5"}},
        {"a chapter is put in, all later numbers move", "1-6", {{"1-2 新章 3-6+1", "as listed"}}},
        {"one notice removed, one new", "1-3 请假条 4-6", {{"1-7", "as listed"}}, {.read = "1-3", .at = "5"}},
        {"two notices removed, one new", "1-3 请假条 4-5 请假条二 6", {{"1-7", "the old list or 1-7"}},
            {.read = "1-3", .at = "5"}},
        {"five notices removed, one new a day", "1-10 请假条一 11-15 请假条二 请假条三 16-30 感言 公告 31-40",
            {{"1-41", "the old list or 1-41"}, {"1-42", "the old list or 1-42"}, {"1-43", "the old list or 1-43"},
                {"1-44", "the old list or 1-44"}, {"1-45", "the old list or 1-45"}},
            {.read = "1-10", .at = "20"}},
        {"a notice at the end gives way to the chapter", "1-6 请假条", {{"1-7", "as listed"}}},
        {"all notices removed, nothing new", "1-3 请假条 4-6", {{"1-6", "the old list or 1-6"}}},
        {"the chapter where one is was removed", "1-6", {{"1-3 5-8", "as listed"}}, {.place = "3 or 5"}},
        {"the last one removed for a day", "1-6", {{"1-5", "the old list"}, {"1-7", "as listed"}}},
        {"the last one written anew: other address, other title", "1-6", {{"1-5 幕间", "as listed"}}},
        {"half a list for a day, then one new", "1-8", {{"1-4", "the old list"}, {"1-9", "as listed"}}},
        {"all but the last two, then one new", "1-40", {{"1-38", "the old list"}, {"1-41", "as listed"}},
            {.read = "1-10", .at = "20"}},
        {"only the newest are listed from now on", "1-12", {{"8-14", "the old list or 1-14"}, {"10-16", "the old list or 1-16"}},
            {.read = "1-8", .at = "9"}},
        {"the second page fails for a day", "1-4│5-8", {{"1-4│!", "1-8"}, {"1-4│5-9", "as listed"}}},
        {"the second page fails while notices are new", "1-4│5-8",
            {{"公告 感言 序章 请假条 1-4│!", "1-8"}, {"公告 感言 序章 请假条 1-4│5-9", "as listed"}}, {.read = "1-6", .at = "7"}},
        {"a page that comes twice", "1-4│1-4│5-8", {{"1-4│5-8│5-8│9 10", "as listed"}}},
        {"a page about maintenance", "1-6", {{"首页 登录 帮助", "the old list"}, {"1-7", "as listed"}}},
        {"the front page for a day, 60 links; it names the site", "1-40",
            {{"书1–书60, heading \"晨光书屋\"", "the old list"}, {"1-41", "as listed"}}, {.read = "1-10", .at = "20"}},
        {"the same, but the source reads no name there", "1-40",
            {{"书1–书60, no heading", "the old list"}, {"1-41", "as listed"}}, {.read = "1-10", .at = "20"}},
        {"another novel under its own name", "1-40", {{"山1–山60, heading \"Other\"", "the old list"}, {"1-41", "as listed"}},
            {.read = "1-10", .at = "20"}},
        {"a list of the newest 12 stood there when the book was added", "30-41", {{"1-41", "as listed"}},
            {.read = {}, .at = {}, .cached = {}}},
        {"the chapter where one is renamed, one new", "1-6", {{"1-3 4' 5-7", "as listed"}}},
        {"all renamed, one new", "1-6", {{"1' 2' 3' 4' 5' 6' 7'", "as listed"}}},
        {"all addresses new, two new", "1-40", {{"1-42@n*", "as listed"}}, {.read = "1-10", .at = "20"}},
        {"all addresses new, titles written otherwise, one new", "1-40", {{"=1-41@n*", "as listed"}},
            {.read = "1-10", .at = "20"}},
        {"all addresses new, the newest on top", "40 39 1-40", {{"41@n41 40@n40 1-41@n*", "1-41@n*"}},
            {.read = "1-10", .at = "20"}},
        {"all addresses new, counts down now", "1-40", {{"41-1@n*", "as listed"}}, {.read = "1-10", .at = "20"}},
        {"all addresses new, ten notices of forty gone, one new",
            "1-3 请假条0 4-6 请假条1 7-9 请假条2 10-12 请假条3 13-15 请假条4 16-18 请假条5 19-21 请假条6 22-24 请假条7 25-27 "
            "请假条8 28-30 请假条9",
            {{"1-31@n*", "as listed"}}, {.read = "1-10", .at = "20"}},
        {"all addresses new, a prologue counts as the first", "1-40", {{"序章@n0 1-40+1@n*", "as listed"}},
            {.read = "1-10", .at = "20"}},
        {"another server: the old one leads on", "1-40", {{"1-41, other server", "as listed"}}, {.read = "1-10", .at = "20"}},
        // What the reader asks for before it has the new list would be another chapter's text: all texts are there.
        {"a notice put in (addresses count places)", "1-6@p*", {{"1-2@p* 请假条@p3 3-6+0@p+1", "as listed"}}, {.cached = "1-6"}},
        {"a notice removed, nothing else (addresses count places)", "1-2@p* 请假条@p3 3-6+0@p+1", {{"1-6@p*", "as listed"}},
            {.cached = "1-6 请假条"}},
        {"a notice removed, two new (addresses count places)", "1-2@p* 请假条@p3 3-6+0@p+1", {{"1-8@p*", "as listed"}},
            {.cached = "1-6 请假条"}},
        {"locked chapters share one address until they open", "1-5 6@vip 7@vip 8@vip", {{"1-6 7@vip 8@vip 9@vip", "1-6 9@vip"}}},
        {"dead next link on the last page, two new", "1-6│!", {{"1-8│!", "as listed"}}},
        {"one page, 5-8 missing for a day, one new", "1-12", {{"1-4 9-13", "the old list or 1-13"}, {"1-13", "as listed"}},
            {.read = "1-7", .at = "6"}},
        {"nothing marked read, at 20, cached 1-30; front page for a day", "1-40",
            {{"书1–书60, no heading", "the old list"}, {"1-41", "as listed"}}, {.read = {}, .at = "20", .cached = "1-30"}},
        {"one chapter missing for a day, one new", "1-12", {{"1-6 8-13", "as listed"}, {"1-13", "as listed"}},
            {.read = "1-7", .at = "7", .place = "6 or 8"}},
        {"three closing notices removed, four new", "1-20 请假条 感言 公告", {{"1-24", "as listed"}, {"1-25", "as listed"}},
            {.read = "1-7", .at = "8"}},
        {"site mends two swapped titles (texts stay at their addresses)", "1-2 4@3 3@4 5-6", {{"1-7", "as listed"}},
            {.read = "1-2", .at = "5", .cached = "1-2 4@3 3@4"}},
    };
    return lists;
}

inline const QList<AnotherSource>& otherSources()
{
    // With two volumes of 50 that both count from 1, "#2.10" is the tenth of the second and so 50
    // + 10 = the 60th in all, which is "#60" in a source that counts on. Where the new source ends
    // at 150, somebody at 160 comes out in its last chapter.
    static const QList<AnotherSource> sources {
        {"第160章 / 第一百六十章", "1-200", "160", "=1-200", "160"},
        {"five notices between", "1-200", "160", "公告 1-40 请假0 41-80 请假1 81-120 请假2 121-160 请假3 161-200 请假4", "160"},
        {"numbers alone here", "1-200", "160", "#1-200", "#160"},
        {"numbers alone there", "#1-200", "#160", "1-200", "160"},
        {"numbers alone here, notices between", "1-200", "160",
            "公告 #1-40 请假0 #41-80 请假1 #81-120 请假2 #121-160 请假3 #161-200 请假4", "#160"},
        {"volumes count from 1 there, on and on here, with names", "第1章·甲 第2章·乙 第3章·丙 第1章·丁 第2章·戊 第3章·己",
            "第2章·戊", "第1章·甲 第2章·乙 第3章·丙 第4章·丁 第5章·戊 第6章·己", "第5章·戊"},
        {"volumes count from 1 there, on and on here, numbers alone", "#1.1-50 #2.1-50", "#2.10", "#1-100", "#60"},
        {"volumes on both sides", "1.1-50 2.1-50", "2.10", "1.1-50 2.1-50", "2.10"},
        {"counts down here", "1-200", "160", "200-1", "160"},
        {"counts down here, numbers alone", "1-200", "160", "#200-1", "#160"},
        {"ends at 150 here", "1-200", "160", "1-150", "150"},
        {"ends at 100 here", "1-200", "160", "1-100", "100"},
        {"ends at 199 here, with a link to a page that doesn't exist", "1-200", "200", "1-199│?", "199"},
        {"ends at 150 here, counts down", "1-200", "160", "150-1", "150"},
        {"ends at 150 here, counts down there", "200-1", "160", "1-150", "149 or 150"},
        {"lacks the chapter, counts down", "1-200", "160", "200-161 159-1", "159 or 161"},
        {"lacks the chapter, counts down there", "200-1", "160", "1-159 161-200", "159 or 161"},
        {"no numbers here", "第1章·甲 第2章·乙 第3章·丙 第4章·丁 第5章·戊", "第4章·丁", "甲 乙 丙 丁 戊", "丁"},
        {"in traditional characters", "第1章·云门 第2章·龙 第3章·风 第4章·马", "第3章·风",
            "第1章·雲門 第2章·龍 第3章·風 第4章·馬", "第3章·風"},
        {"a notice where one was", "1-100 请假条 101-200", "请假条", "1-200", "100 or 101"},
        {"another word in the name: 第5章 名5【VIP】", "1-200", "160", "1-200【VIP】", "160【VIP】"},
    };
    return sources;
}

// Writes 1 to 999 in Chinese words by going through hundreds, tens and ones: 160 becomes 一百六十, 105
// becomes 一百零五. Zero gives an empty text, and thousands have no unit here.
inline QString inWords(int number)
{
    static const QString digits = "零一二三四五六七八九";
    QString text;
    // The 零 is held back until another digit follows, so 105 gets one and 110 ends without. Before
    // the first digit a zero is no gap, or 7 would come out as 零七.
    bool hasGap = false;
    for (const auto& [unit, name] : {std::pair(100, "百"), std::pair(10, "十"), std::pair(1, "")}) {
        const int digit = number / unit % 10;
        // The 一 before 十 is dropped below 20 alone: 12 is 十二, but 112 is 一百一十二.
        if (digit > 0)
            text += (hasGap ? "零" : "") + (number < 20 && unit == 10 ? QString() : QString(digits[digit])) + name;
        hasGap = digit == 0 && !text.isEmpty();
    }
    return text;
}

// Makes one chapter from a matched token and one number of its range. For "3-6+1" and the number
// 3, the id stays 3 and the path /c/3.html, while the title becomes 第4章 名3: the shift touches the
// number shown and nothing else.
inline ListedChapter listedChapter(const QRegularExpressionMatch& token, int number)
{
    const QString volume = token.captured("volume"), mark = token.captured("mark"), place = token.captured("place");
    const QString id = volume + QString::number(number);
    const int shown = number + token.captured("shift").toInt();
    // The volume is captured with its dot, which the id keeps ("2." and 7 give "2.7") and the name
    // loses (卷2名2-7). Equal numbers in two volumes thus differ in id and address, even where "#"
    // gives both the same title.
    QString name = volume.isEmpty() ? u"名%1"_qs.arg(number) : u"卷%1名%1-%2"_qs.arg(volume.chopped(1)).arg(number);
    if (!token.captured("renamed").isEmpty())
        name = u"改%1"_qs.arg(number);
    const QString heading = mark == "=" ? u"第%1章："_qs.arg(inWords(shown)) : u"第%1章 "_qs.arg(shown);
    QString path = place.isEmpty() ? id : place;
    // The star takes the chapter's own number, not the one shown: in "1-40+1@n*" the first is
    // called 第2章 and lies at n1.
    if (path.endsWith('*'))
        path = path.chopped(1) + QString::number(number);
    // Counts the places on from the number: "3-6+0@p+1" puts 3 at p4 and 6 at p7, as if something
    // had been pushed in before them.
    if (const qsizetype plus = path.indexOf('+'); plus > 0)
        path = path.first(plus) + QString::number(number + path.mid(plus + 1).toInt());
    return {id, (mark == "#" ? heading.trimmed() : heading + name) + token.captured("word"), "/c/" + path + ".html"};
}

// All pages in one.
inline ListedChapters listedChapters(const QString& list)
{
    // Anchored at both ends, so a token fits wholly or not at all; 第6.5章 begins with another sign
    // and becomes a plain title. In "2.8-1" the volume is "2.", and 8 and 1 are the ends of the
    // range.
    static const QRegularExpression numbers("^(?<mark>[#=]?)(?<volume>\\d+\\.)?(?<first>\\d+)(?:-(?<last>\\d+))?(?<renamed>')?"
                                            "(?<shift>\\+\\d+)?(?<word>【.*】)?(?:@(?<place>.+))?$");
    static const QRegularExpression words("^([^\\d@]+)1–\\1(\\d+)$");
    ListedChapters chapters;
    // A title is its own id. So a chapter in words can be moved with "@" but not renamed; under
    // another title it counts as another chapter.
    const auto addWord = [&](const QString& word) {
        const QString title = word.section('@', 0, 0).replace(u'·', ' ');
        // Without a place, the hex digits of the title's UTF-8 bytes make a plain ASCII address.
        // Equal titles get equal addresses, so 重逢 on top and 重逢 further down are two links to one
        // chapter.
        const QString place = word.section('@', 1);
        chapters.append({title, title, "/c/" + (place.isEmpty() ? QString(title.toUtf8().toHex()) : place) + ".html"});
    };
    // The part behind the comma goes first, or its words would be taken for titles. A bar is as
    // good as a blank here, since show() splits the pages before it calls this.
    for (const QString& text : QString(list).section(',', 0, 0).replace("│", " ").split(' ', Qt::SkipEmptyParts)) {
        if (const auto token = numbers.match(text); token.hasMatch()) {
            const int first = token.captured("first").toInt();
            const int last = token.captured("last").isEmpty() ? first : token.captured("last").toInt();
            // Stops short of the last one, which is added below. So one loop serves "1-8", "8-1"
            // and a lone 7, for which it doesn't run at all.
            for (int i = first; i != last; i += first < last ? 1 : -1)
                chapters += listedChapter(token, i);
            chapters += listedChapter(token, last);
        } else if (const auto range = words.match(text); range.hasMatch()) {
            for (int i = 1; i <= range.captured(2).toInt(); ++i)
                addWord(range.captured(1) + QString::number(i));
        } else if (text != "!" && text != "?") {
            addWord(text);
        }
    }
    return chapters;
}

// Of a repeated address the last place counts.
inline ListedChapters asListed(const QString& list)
{
    // From "8 7 6 1-8" the three on top go, as their addresses come again below. Titles don't
    // matter for this: of "6@vip 7@vip 8@vip" only 8 is left.
    ListedChapters all = listedChapters(list), chapters;
    for (qsizetype i = 0; i < all.size(); ++i) {
        const auto isRepeated = [&](const ListedChapter& later) { return later.path == all[i].path; };
        if (std::none_of(all.cbegin() + i + 1, all.cend(), isRepeated))
            chapters += all[i];
    }
    return chapters;
}

inline QStringList idsOf(const ListedChapters& chapters)
{
    QStringList ids;
    for (const ListedChapter& chapter : chapters)
        ids += chapter.id;
    return ids;
}

// A site with one book, whose source reads its lists.
class ChangingSite {
public:
    // The rules fit the markup that show() writes: h1 for the name, li with a link for a chapter,
    // the class next for the further page, p for the text. Whoever changes one side has to change
    // the other.
    ChangingSite()
    {
        BookSourceFields source;
        source.bookSourceUrl = m_site.url();
        source.bookSourceName = "site";
        source.ruleBookInfo.name = "h1@text";
        source.ruleToc = {.chapterList = "li", .chapterName = "a@text", .chapterUrl = "a@href", .nextTocUrl = ".next@href"};
        source.ruleContent.content = "p@text";
        await(Dbm::bookSource().upsertAll({source}));
    }

    QString bookUrl() const { return m_site.url("/book/1.html"); }
    QString sourceUrl() const { return m_site.url(); }
    TestSite& site() { return m_site; }
    BookPtr newBook() const
    {
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = bookUrl(), .origin = m_site.url(), .name = "Name"});
        await(Dbm::book().add(book));
        return book;
    }

    // Puts up the pages of the contents and the texts of the chapters in them. It shuts no address
    // that the new list leaves out; move() does that.
    void show(const QString& list)
    {
        const QString heading = list.section(", ", 1);
        // "no heading" leaves h1 empty, so the source reads no name; quotes give the name between
        // them; anything else, "other server" included, gives the name that newBook() uses.
        const QByteArray name = heading == "no heading" ? ""
            : heading.contains('"')                     ? heading.section('"', 1, 1).toUtf8()
                                                        : "Name";
        QStringList pages = list.section(", ", 0, 0).split("│");
        QByteArray path = "/book/1.html";
        if (heading == "other server") {
            const QString moved = m_site.url("/moved").replace("127.0.0.1", "localhost");
            m_site.on(path, TestSite::Answer::redirect(moved.toUtf8()));
            path = "/moved";
        }
        for (int i = 0; i < pages.size(); ++i) {
            QByteArray page = "<h1>" + name + "</h1>";
            for (const ListedChapter& chapter : listedChapters(pages[i])) {
                page += ("<li><a href='" + chapter.path + "'>" + chapter.title + "</a></li>").toUtf8();
                // The text follows from the id and not from title or address, so one that ends up
                // with the wrong chapter gives itself away in StoredBook.
                m_site.on(chapter.path.toUtf8(), TestSite::Answer(("<p>" + textOf(chapter.id) + "</p>").toUtf8()));
            }
            const QByteArray next = "/book/1_" + QByteArray::number(i + 2) + ".html";
            // The link is there even if the next page fails: in "1-4│!" the first page leads on to
            // /book/1_2.html, which answers 503.
            if (i + 1 < pages.size())
                page += "<a class=next href=" + next + ">next</a>";
            const QString text = pages[i].trimmed();
            m_site.on(path,
                text == "!"       ? TestSite::Answer::error(503, "Busy")
                    : text == "?" ? TestSite::Answer::error(404, "Not found")
                                  : TestSite::Answer(page));
            path = next;
        }
    }

    // All chapters lie elsewhere, and the former pages are gone.
    void move(const QString& former, const QString& now)
    {
        // The old addresses have to be shut first. If the new list uses one of them again, show()
        // then gives it a text; the other way round that text would be lost.
        for (const ListedChapter& chapter : listedChapters(former))
            m_site.on(chapter.path.toUtf8(), TestSite::Answer::error(404, "Not found"));
        show(now);
    }

    static QString textOf(const QString& id) { return u"这是“%1”的正文。"_qs.arg(id); }

private:
    TestSite m_site;
};

// What the library has of a book, by what the chapters are.
class StoredBook {
public:
    // Takes a snapshot, so later changes in the library don't show. The known chapters should
    // cover the former and the new list, since a stored one that is in neither gets the id "?".
    StoredBook(const QString& bookUrl, const ListedChapters& known)
    {
        for (const ChapterPtr& chapter : await(Dbm::chapter().gets(bookUrl))) {
            const QString path = QUrl(chapter->url).path();
            // The address alone wouldn't do, as another chapter may have come to lie there: where
            // addresses count places, p3 can be 请假条 in one list and chapter 3 in the next. A title
            // at the wrong address gives "?", which makes the list unequal to the expected ones.
            const auto same = std::ranges::find_if(
                known, [&](const ListedChapter& each) { return each.path == path && each.title == chapter->title; });
            list.append({same == known.end() ? "?" : same->id, chapter->title, path});
            if (chapter->isRead)
                read += list.last().id;
            if (const auto text = await(Dbm::content().get(chapter->url, bookUrl)); text && !text->content.isEmpty()) {
                cached += list.last().id;
                if (text->content != ChangingSite::textOf(list.last().id))
                    mixedUp += list.last().id + " shows " + text->content;
            }
        }
        // The library keeps places as indexes, which mean another chapter once the list has grown
        // at the top or turned round. As ids they can be compared. An index outside of the list
        // gives an empty text.
        const auto place = [&](qint64 index) { return index < 0 || index >= list.size() ? QString() : list[index].id; };
        // A place behind the end waits for its chapter; the reader shows the last one meanwhile.
        reader = place(std::min<qint64>(await(Dbm::book().get(bookUrl))->durChapterIndex, list.size() - 1));
        if (const auto record = await(Dbm::speechRecord().get(bookUrl)))
            listener = place(record->chapterIdx);
        for (const Bookmark& bookmark : await(Dbm::bookmark().gets(bookUrl)))
            bookmarks += place(bookmark.chapterIndex);
    }

    ListedChapters list;
    QStringList read, cached, mixedUp, bookmarks;
    QString reader, listener;
};

// Follows one book through its lists. `look` has the program look for new chapters.
class ChangingListRun {
public:
    // The site needs its list before the chapters are fetched, and use() goes by the chapters, ids
    // and place set before it. m_known is at first what the library should hold; the first
    // comparison in faults() shows whether it does.
    explicit ChangingListRun(const ChangingList& row) : m_row(row)
    {
        m_site.show(row.before);
        m_book = m_site.newBook();
        await(BookOnRead::api_getChapters(m_book));
        m_known = asListed(row.before);
        m_at = idsOf(listedChapters(row.person.at)).value(0);
        use();
    }

    const BookPtr& book() const { return m_book; }
    // What went wrong; nothing if all is well.
    QStringList faults(const std::function<void(const BookPtr&)>& look)
    {
        QStringList faults = compare(m_row.before, "as listed", m_known);
        for (const ChangedList& change : m_row.looks) {
            // A copy, because compare() replaces m_known.
            const ListedChapters before = m_known;
            m_site.show(change.list);
            // Has to be done with all its work when it returns, since the library is read right
            // afterwards.
            look(m_book);
            faults += compare(change.list, change.expected, before);
        }
        return faults;
    }

private:
    // As somebody who has read and listened in it.
    void use()
    {
        // ids runs parallel to the chapters of the book. In "6-1" chapter 4 has the index 2, so
        // places are looked up by id and not worked out from the number.
        const QStringList read = idsOf(listedChapters(m_row.person.read)), ids = idsOf(m_known);
        const QStringList cached
            = m_row.person.cached.isEmpty() ? read + QStringList(m_at) : idsOf(listedChapters(m_row.person.cached));
        for (qsizetype i = 0; i < m_book->chapters.size(); ++i) {
            const ChapterPtr& chapter = m_book->chapters[i];
            if (read.contains(ids.value(i)))
                await(Dbm::chapter().read(chapter));
            if (cached.contains(ids.value(i))) {
                await(Dbm::content().upsert({.url = chapter->url,
                    .bookUrl = chapter->bookUrl,
                    .title = chapter->title,
                    .content = ChangingSite::textOf(ids[i])}));
                await(Dbm::chapter().gain(chapter));
            }
        }
        m_read = read;
        m_cached = cached;
        // Reader, listener and bookmark start in the same chapter, so that compare() can hold all
        // three against m_at.
        if (const qsizetype place = ids.indexOf(m_at); place >= 0 && !m_at.isEmpty()) {
            const QString title = m_book->chapters[place]->title;
            await(Dbm::book().read(m_book, place, 0, BookProps::Place {.chapterUrl = m_book->chapters[place]->url}));
            await(Dbm::speechRecord().record(m_book->bookUrl, m_book->name, place, 1000, 0.25));
            await(Dbm::bookmark().add({.bookUrl = m_book->bookUrl, .chapterIndex = place, .chapterName = title}));
        }
    }

    // Holds the library against the expectation, then makes what it found the start for the next
    // look. Faults are gathered and don't end the comparison.
    QStringList compare(const QString& shown, const QString& expected, const ListedChapters& before)
    {
        QList<ListedChapters> lists;
        for (const QString& each : expected.split(" or "))
            lists += each == "as listed" ? asListed(shown) : each == "the old list" ? before : asListed(each);
        // Stored chapters get their ids from the first expected list, the last one and the former
        // one. That covers two outcomes; of three, the middle one could be left with "?".
        const StoredBook stored(m_book->bookUrl, lists.first() + lists.last() + before);
        QStringList faults;
        const auto check = [&](bool isRight, const QString& what) {
            if (!isRight)
                faults += shown.left(40) + ": " + what;
        };
        check(lists.contains(stored.list), "list " + idsOf(stored.list).join(' '));
        // What is there, not what was expected: where two outcomes are allowed, "the old list" of
        // the next look has to mean the one that came about.
        m_known = stored.list;
        const QStringList ids = idsOf(stored.list);
        for (const QString& id : std::as_const(m_read))
            check(!ids.contains(id) || stored.read.contains(id), id + " isn't read any more");
        // A new mark is allowed in the chapter where the reader is and nowhere else.
        for (const QString& id : stored.read)
            check(m_read.contains(id) || id == stored.reader, id + " was never read");
        check(stored.mixedUp.isEmpty(), stored.mixedUp.join(' '));
        for (const QString& id : std::as_const(m_cached)) {
            const auto place = [&](const ListedChapters& list) { return std::ranges::find(list, id, &ListedChapter::id); };
            const auto now = place(stored.list), old = place(before);
            if (now == stored.list.end() || old == before.end())
                continue;
            // A text may be lost if the chapter has moved and its old address now belongs to
            // another. With 请假条 taken from p3, chapter 3 goes from p4 to p3, and p4 is now chapter
            // 4. With all addresses new, /c/3.html is in the list no more, so the text of 3 must
            // have come along.
            const bool isFree = std::ranges::find(stored.list, old->path, &ListedChapter::path) == stored.list.end();
            check(stored.cached.contains(id) || (now->path != old->path && !isFree), id + " has lost its text");
        }
        m_cached = stored.cached;
        // A chapter that the site takes away is gone, and so are its marks. Who was there is in the next one.
        m_read.removeIf([&](const QString& id) { return !ids.contains(id); });
        // With "3 or 5" either neighbour will do, and the person is there from now on. Listener
        // and bookmark are then held against that same neighbour, so the three have to move
        // together.
        if (!ids.contains(m_at) && m_row.person.place.split(" or ").contains(stored.reader))
            m_at = stored.reader;
        check(m_at.isEmpty() || stored.reader == m_at, "reader in " + stored.reader);
        check(m_at.isEmpty() || !ids.contains(m_at) || stored.listener == m_at, "listener in " + stored.listener);
        check(m_at.isEmpty() || !ids.contains(m_at) || stored.bookmarks == QStringList(m_at),
            "bookmark in " + stored.bookmarks.join(' '));
        return faults;
    }

    const ChangingList& m_row;
    ChangingSite m_site;
    BookPtr m_book;
    QString m_at;
    ListedChapters m_known;
    QStringList m_read, m_cached;
};

}
