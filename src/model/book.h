// One book: on the shelf, found by a search, read from a file or made from a web page.
#pragma once

#include "base/task.h"
#include "model/book_source.h"
#include "model/bookmark.h"
#include "model/chapter.h"
#include "model/replace_rule.h"

#include <QList>
#include <QProperty>
#include <QSet>

#include <memory>

namespace reader {

class Book;
struct TaobaokeGoods;
using BookPtr = std::shared_ptr<Book>;

// What a book consists of.
namespace BookType {
enum : qint64 { novel, audio, comic, file };
}

// What is stored and exchanged. Times are milliseconds since 1970.
struct BookFields {
    // Names the book.
    QString bookUrl;
    // The address under which it was first known, before changes of source.
    QString firstBookUrl;
    // For a plain-text book the id of its table-of-contents rule.
    QString tocUrl;
    // The source's address, or the path of a local file.
    QString origin;
    QString originName;
    QString name;
    QString author;
    QString kind;
    QString customTag;
    QString coverUrl;
    QString customCoverUrl;
    QString intro;
    QString customIntro;
    QString charset;
    // A BookType.
    qint64 type = BookType::novel;
    // The id of its one shelf group.
    qint64 group = 0;
    QString latestChapterTitle;
    qint64 latestChapterTime = 0;
    qint64 lastCheckTime = 0;
    // The text hash of the latest chapter's title that the reader has seen.
    qint64 lastCheckCount = 0;
    qint64 totalChapterNum = 0;
    QString durChapterTitle;
    qint64 durChapterIndex = 0;
    qint64 durChapterPos = 0;
    qint64 durChapterTime = 0;
    QString wordCount;
    // 0: complete.
    qint64 canUpdate = 1;
    // Above 0: pinned, in this order.
    qint64 order = 0;
    qint64 originOrder = 0;
    QString variable;
    QString readConfig;
    QString replaceRuleIds;
    QString opencc;
    QString theme;
    QString ttsDices;
    QString usedDice;
    // The source as JSON text, so that the book can be read without the source list.
    QString bookSource;
    bool renamed = false;
    bool shelf = false;
    qint64 createTime = 0;

    // Whether the book was read to its end, or marked as finished.
    bool isRead() const { return canUpdate == 0 || (totalChapterNum > 0 && durChapterIndex >= totalChapterNum); }

    Json toJson() const;
    // What a shared list of books holds.
    Json toShareJson() const;
    Json toShortJson() const;
    QString toShortString() const { return toText(toShortJson()); }

    bool operator==(const BookFields&) const = default;
};

class Book : public BookFields, public RuleDataInterface {
public:
    explicit Book(BookFields fields = {}) : BookFields(std::move(fields)) { }

    // From an object or a text that holds one. Never fails: it stops at a value of a wrong kind and keeps what it read.
    static BookPtr fromJson(const Json& json);
    Json toJson() const override { return BookFields::toJson(); }
    // The same stored fields; everything else starts afresh.
    BookPtr copyWith(
        const std::optional<QString>& bookUrl = std::nullopt, const std::optional<QString>& name = std::nullopt) const;
    // Takes over all that belongs to the person who reads it, from another edition.
    void renewStatusFrom(const BookFields& other);

    QString key() const override { return bookUrl; }
    QString fullUrl() const;

    static const QList<qint64>& supportedTypes();

    // The parsed source, once it was needed.
    BookSourcePtr source;
    // The whole text of a plain-text book, kept after the first chapter.
    std::optional<QString> txtContent;
    // The load of the table of contents under way.
    std::optional<Deferred<>> chaptersTask;
    QProperty<bool> chaptersLoading {false};
    QList<ChapterPtr> chapters;
    QList<Bookmark> bookmarks;
    // The addresses that this book had or was to have while its source was changed. The books on both sides of a change share
    // them.
    std::shared_ptr<QSet<QString>> triedUrls = std::make_shared<QSet<QString>>();
    // The source's; -1 when unknown.
    qint64 respondTime = -1;
    qint64 sourceWeight = 0;
    bool selected = false;
    // Set by the reading statistics.
    bool isInHiddenGroup = false;
    // The name after Chinese conversion, and the replace rules that apply to this book. Dropped when either changes.
    std::optional<QString> pureName;
    std::optional<QList<ReplaceRule>> enabledRules;
    // Only on the entries that advertise something.
    std::shared_ptr<const TaobaokeGoods> goods;
};

// The stored mark of a chapter title. Files and backups hold it: it must stay the same.
qint64 textHash(QStringView text);

}
