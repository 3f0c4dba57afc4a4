// A shelf as people have them, for pictures, walks and benchmarks: titles of all lengths in several languages, some
// pinned, some read to the end, some with news, in a few groups.
#pragma once

#include "settings/prefs_other.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/cache_book_dbm.h"
#include "store/dbm.h"
#include "store/down_task_dbm.h"
#include "support/reading_records.h"

#include <QDateTime>

namespace reader {

// Makes the book for a number: apart from the times, which count back from now, the same number
// gives the same book. Remainders of the number pick its title, progress and group, so the variety
// is repeatable. fillSampleLibrary() stores such books with cache jobs and downloads for the first
// twelve, and fillSampleReading() makes them again to get matching addresses for reading records.
inline BookPtr sampleBook(int i)
{
    struct Sample {
        const char* name;
        const char* author;
        const char* latest;
    };
    static constexpr Sample samples[] {
        {"三体", "刘慈欣", "第三十六章 尾声"},
        {"平凡的世界", "路遥", "第五十四章"},
        {"The Hitchhiker's Guide to the Galaxy: The Complete and Unabridged Trilogy in Five Parts", "Douglas Adams",
            "Chapter 35: So Long"},
        {"我在人间凑数的那些日子里遇见了一只会说话的猫并且和它一起开了一家面馆", "一个名字特别特别长的作者",
            "第一千二百三十四章 猫与面馆的最后一个夜晚（大结局）"},
        {"诡秘之主", "爱潜水的乌贼", "第一千三百九十四章 旧日支配者"},
        {"Re:从零开始的异世界生活 Re:ZERO -Starting Life in Another World-", "長月達平", "第九章 12『名もなき星の輝き』"},
        {"Dune", "Frank Herbert", "Appendix"},
        {"活着", "余华", ""},
        {"百年孤独", "加西亚·马尔克斯", "第二十章"},
        {"凡人修仙传", "忘语", "第二千四百四十六章 飞升仙界"},
        {"Pride and Prejudice", "Jane Austen", "Chapter 61"},
        {"雪中悍刀行", "烽火戏诸侯", "第三百零一章"},
    };
    const Sample& sample = samples[std::size_t(i) % std::size(samples)];
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    BookFields book;
    book.bookUrl = QStringLiteral("https://books.example/%1").arg(i);
    book.origin = QStringLiteral("https://books.example");
    book.originName = i % 3 == 0 ? QStringLiteral("晨光书库") : QStringLiteral("Gutenberg");
    // From the second round on the number tells equal titles apart: book 12 is "三体 12".
    book.name = QString::fromUtf8(sample.name) + (i < int(std::size(samples)) ? QString() : QStringLiteral(" %1").arg(i));
    book.author = QString::fromUtf8(sample.author);
    book.latestChapterTitle = QString::fromUtf8(sample.latest);
    // Every fourth has a chapter that wasn't seen.
    book.lastCheckCount = i % 4 == 1 ? 1 : textHash(book.latestChapterTitle);
    book.lastCheckTime = now - i * 3'000'000;
    book.latestChapterTime = now - i * 9'000'000;
    book.durChapterTime = now - i * 7'000'000;
    book.createTime = now;
    // Book 6 has no chapters, book 5 has 520.
    book.totalChapterNum = i % 7 == 6 ? 0 : 20 + i % 12 * 100;
    // Book 4 stands at 420 of 420, past the last index, which counts as read to the end. The
    // others stay below 20, the smallest total that isn't zero.
    book.durChapterIndex = i % 5 == 4 ? book.totalChapterNum : i % 20;
    book.order = i == 4;
    // Book 5 goes to group 1, book 3 to group 2. These numbers are fixed here, not taken from the
    // groups that fillSampleLibrary() adds.
    book.group = i % 6 == 5 ? 1 : i % 6 == 3 ? 2 : 0;
    book.shelf = true;
    return std::make_shared<Book>(book);
}

inline Task<> fillSampleLibrary(int count)
{
    for (const char* name : {"科幻", "Classics & 经典文学"})
        co_await Dbm::group().add(QString::fromUtf8(name));
    QList<BookPtr> books;
    for (int i = 0; i < count; ++i)
        books.append(sampleBook(i));
    co_await Dbm::book().upsertAll(books);
    // The smaller of the two keeps books[i] in range when fewer than twelve are asked for.
    for (int i = 0; i < std::min(count, 12); ++i) {
        // The gaps widen: today, 4, 16, 36 days ago, up to 484 for the last.
        const qint64 time = QDateTime::currentDateTime().addDays(-i * i * 4).toMSecsSinceEpoch();
        const auto job = CacheBookExt::toCacheBook(*books[i]);
        job->updateAt = time;
        // None, a third, two thirds or all, in turn. Multiplying first matters, since 1 / 3 alone
        // would be 0: book 1 gets 120 * 1 / 3 = 40.
        job->cachedChapterNum = job->totalChapterNum * (i % 4) / 3;
        co_await Dbm::cacheBook().add(job);
        const auto task
            = DownTask::fromUrl(QStringLiteral("https://books.example/%1.%2").arg(books[i]->name, i % 2 ? "zip" : "txt"));
        // Runs through the values 0 to 7, then starts again with book 8.
        task->status = DownStatus(i % 8);
        task->createAt = time;
        task->totalUnitCount = i % 5 * 1'234'567;
        // Task 1 has 411'522 of 1'234'567; tasks 0, 5 and 10 have a total of 0.
        task->completedUnitCount = task->totalUnitCount * (i % 4) / 3;
        co_await Dbm::downTask().add(task);
    }
}

// Days of reading in the first of these books.
inline Task<> fillSampleReading(int days)
{
    QList<std::pair<QString, QString>> books;
    for (int i = 0; i < 12; ++i)
        books.append({sampleBook(i)->bookUrl, sampleBook(i)->name});
    // The list is handed over by value, so the task may run after this function has returned.
    return fillReadRecords(days, books);
}

}
