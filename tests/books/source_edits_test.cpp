// An edit of a source reaches its books and the preferences that name it, and nothing else.
#include "base/events.h"
#include "books/import/source_edits.h"
#include "rules/source_hosts.h"
#include "rules/source_rights.h"
#include "settings/prefs_other.h"
#include "store/book_dbm.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "store/rss_source_dbm.h"
#include "support/fake_screen.h"
#include "support/program.h"

#include <QTest>

using namespace reader;

namespace {

BookSourceFields source(const QString& url, const QString& group = {})
{
    BookSourceFields source;
    source.bookSourceUrl = url;
    source.bookSourceName = "源 " + url;
    source.bookSourceGroup = group;
    return source;
}

// A source that isn't there comes back as empty fields, so its address compares equal to an empty
// string.
BookSourceFields stored(const QString& url)
{
    const auto found = await(Dbm::bookSource().get(url));
    return found ? *found : BookSourceFields();
}

}

class SourceEditsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { startProgram(); }
    void init()
    {
        // Only book sources are cleared. Books, feeds and preferences stay from one test to the
        // next.
        for (const auto& each : await(Dbm::bookSource().gets()))
            await(Dbm::bookSource().remove(each->bookSourceUrl));
    }

    // What the user changes keeps its logins. What a list brings under the same address doesn't.
    void logins()
    {
        // Takes the base class, so that it serves book sources and feeds alike.
        const auto isSignedIn = [](const BaseSource& source) { return !SourceHosts(&source).cookies().sharedSites.isEmpty(); };
        const QString url = "http://member.cn";
        FakeScreen::install().answer = 1;
        await(Dbm::bookSource().add(source(url)));
        // The login page is on another host than the source, and that is what sharedSites has to
        // remember.
        await(SourceRights::signIn(std::make_shared<BookSource>(stored(url)), "http://passport.cn/login"));
        BookSourceFields edited = stored(url);
        edited.ruleToc.chapterList = "li";
        await(SourceEdits::save(edited, stored(url)));
        // This brings the rules just saved, so nothing differs and the login stays. Pinning
        // doesn't end it either.
        await(Dbm::bookSource().mergeAll({edited}));
        await(Dbm::bookSource().pin(url, true));
        QVERIFY(isSignedIn(BookSource(stored(url))));
        BookSourceFields imported = edited;
        // Same address, but another rule: these rules aren't the ones the user signed in with.
        imported.ruleToc.chapterList = "@js:result";
        await(Dbm::bookSource().mergeAll({imported}));
        QVERIFY(!isSignedIn(BookSource(stored(url))));

        RssSourceFields feed;
        feed.sourceUrl = url;
        await(Dbm::rssSource().add(feed));
        await(SourceRights::signIn(std::make_shared<RssSource>(feed), "http://passport.cn/login"));
        RssSourceFields changed = feed;
        changed.ruleTitle = "a";
        await(SourceEdits::saveFeed(changed, feed));
        QVERIFY(isSignedIn(RssSource(changed)));
        // The feed as it was before the edit differs from the stored one, so for a list this is a
        // change and the login goes.
        await(Dbm::rssSource().upsertAll({feed}));
        QVERIFY(!isSignedIn(*await(Dbm::rssSource().gets()).first()));
        // init() leaves feeds alone, and feeds() expects to find just its own.
        await(Dbm::rssSource().remove(url));
    }

    void addressAndName()
    {
        // Without a former state this is a new source. The slash at the end is dropped, so the
        // address to go by is the one returned.
        const auto first = await(SourceEdits::save(source("http://a.cn/", "甲"), std::nullopt));
        QCOMPARE(first.bookSourceUrl, "http://a.cn");
        await(SourceEdits::save(source("http://b.cn"), std::nullopt));
        const auto book = std::make_shared<Book>();
        book->bookUrl = "http://a.cn/1";
        book->origin = first.bookSourceUrl;
        // A book carries its own copy of the source as text, which an edit has to renew as well.
        book->bookSource = toText(first.toJson());
        await(Dbm::book().add(book));
        const auto old = std::make_shared<Book>();
        old->bookUrl = "http://a.cn/2";
        // Here the slash is still at the end. The edit has to find this book too.
        old->origin = "http://a.cn/";
        await(Dbm::book().add(old));
        // The first has nothing to do with the edit and must keep its place in the list.
        PrefsOther::selectedSources.set({"http://x.cn", "http://a.cn"});
        PrefsOther::discovery.set("http://a.cn");

        // Meanwhile a check has marked it, and the user has switched it off in the list.
        await(Dbm::bookSource().updateWeight(first.bookSourceUrl, 2, 700));
        await(Dbm::bookSource().toggle(first.bookSourceUrl, false));
        BookSourceFields edited = first;
        edited.bookSourceUrl = "http://new.cn/";
        edited.bookSourceName = "新";
        edited.ruleToc.chapterList = "li";
        // first still has the values from before the check and the switch. Only what differs
        // between first and edited may be written, or those two changes would be lost.
        const auto saved = await(SourceEdits::save(edited, first));
        QCOMPARE(stored("http://a.cn").bookSourceUrl, QString());
        const auto now = stored("http://new.cn");
        QCOMPARE(now.bookSourceName + now.ruleToc.chapterList, "新li");
        // Weight and time are from the check, and 0 is the switch turned off. None of them was
        // part of the edit.
        QCOMPARE(QList<qint64>({now.weight, now.respondTime, now.enabled}), QList<qint64>({2, 700, 0}));
        const BookPtr moved = await(Dbm::book().get(book->bookUrl));
        QCOMPARE(moved->origin + moved->originName, "http://new.cn新");
        QCOMPARE(await(Dbm::book().get(old->bookUrl))->origin, "http://new.cn");
        // The copy within the book has the new rule too.
        QCOMPARE(BookSource::fromString(moved->bookSource)->ruleToc.chapterList, "li");
        QCOMPARE(PrefsOther::selectedSources(), QStringList({"http://x.cn", "http://new.cn"}));
        QCOMPARE(PrefsOther::discovery(), "http://new.cn");

        // Another source's address is refused, and the books stay.
        edited.bookSourceUrl = "http://b.cn/";
        // Without its slash this is the address of the second source. The save has to fail before
        // any book or preference is moved.
        QVERIFY_THROWS_EXCEPTION(SourceEdits::TakenError, await(SourceEdits::save(edited, saved)));
        QCOMPARE(await(Dbm::book().get(book->bookUrl))->origin, "http://new.cn");
        QCOMPARE(PrefsOther::discovery(), "http://new.cn");

        // Typed with two slashes it keeps one, and is found by it.
        edited.bookSourceUrl = "http://new.cn//";
        edited = await(SourceEdits::save(edited, saved));
        edited.bookSourceName = "再";
        const auto again = await(SourceEdits::save(edited, edited));
        // These are b.cn and the edited source: each save has to replace the row of the one before
        // instead of adding another.
        QCOMPARE(await(Dbm::bookSource().count()), 2);
        QCOMPARE(await(Dbm::book().get(book->bookUrl))->origin, again.bookSourceUrl);
        // Back to the address without slashes, which the next step starts from.
        await(SourceEdits::save(saved, again));

        // One that was deleted meanwhile is there again.
        await(Dbm::bookSource().remove(saved.bookSourceUrl));
        // Both arguments are equal, so there is no difference to write. The whole source has to be
        // added again.
        await(SourceEdits::save(saved, saved));
        QCOMPARE(stored("http://new.cn").bookSourceName, "新");
    }

    void groups()
    {
        // Stands for a list somewhere in the program that follows the events. The empty entry
        // isn't the name of a group.
        QStringList filter {"", "甲", "乙", "丙"};
        const auto follow = Event::bus().on<SourceGroupEvent>([&](const SourceGroupEvent& event) {
            if (!event.areFeeds)
                filter = event.renamedIn(filter);
        });
        const auto first = await(SourceEdits::save(source("1", "甲"), std::nullopt));
        await(SourceEdits::save(source("2", "乙"), std::nullopt));
        const auto third = await(SourceEdits::save(source("3", "丙"), std::nullopt));
        await(SourceEdits::save(source("4", "丙"), std::nullopt));
        PrefsOther::selectedSourceGroups.set(filter);

        // The only one of its group takes that along, one of several doesn't.
        BookSourceFields edited = first;
        edited.bookSourceGroup = "丁";
        // No other source is in 甲, so the filter changes to 丁.
        await(SourceEdits::save(edited, first));
        edited = third;
        edited.bookSourceGroup = "戊";
        // The fourth source is still in 丙, so the filter keeps it, and 戊 isn't added.
        await(SourceEdits::save(edited, third));
        QCOMPARE(filter, QStringList({"", "丁", "乙", "丙"}));
        // 乙 is already in the filter. The two become one entry instead of standing there twice.
        await(SourceEdits::renameGroup("丙", "乙"));
        QCOMPARE(filter, QStringList({"", "丁", "乙"}));
        await(SourceEdits::removeGroups({"", "丁"}));
        // Feeds have groups of their own, so 乙 stays in the filter for book sources.
        await(SourceEdits::removeFeedGroups({"乙"}));
        QCOMPARE(filter, QStringList({"", "乙"}));
        // The stored preference and the list that followed the events have to end up the same.
        QCOMPARE(PrefsOther::selectedSourceGroups(), filter);
        // The first source has lost 丁 and has no group now, the fourth went from 丙 to 乙.
        QCOMPARE(stored("1").bookSourceGroup + stored("4").bookSourceGroup, "乙");
    }

    void feeds()
    {
        RssSourceFields feed;
        feed.sourceUrl = "http://f.cn/";
        await(SourceEdits::saveFeed(feed, std::nullopt));
        // Happens after feed was filled, so feed still has the state from before the switch.
        await(Dbm::rssSource().toggle(feed.sourceUrl, false));
        RssSourceFields edited = feed;
        edited.sourceName = "订阅";
        edited.sourceUrl = "http://g.cn/";
        await(SourceEdits::saveFeed(edited, feed));
        const auto all = await(Dbm::rssSource().gets());
        // A new address moves the feed; the old one must not stay beside it.
        QCOMPARE(all.size(), 1);
        // Unlike the address of a book source, this one keeps the slash at its end.
        QCOMPARE(all.first()->sourceUrl + all.first()->sourceName, "http://g.cn/订阅");
        QVERIFY(!all.first()->enabled);
    }
};

QTEST_GUILESS_MAIN(SourceEditsTest)
#include "source_edits_test.moc"
