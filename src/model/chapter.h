// One entry of a book's table of contents, with its text once that is loaded.
#pragma once

#include "base/task.h"
#include "model/rule_data.h"

#include <QList>
#include <QProperty>

#include <functional>
#include <memory>

namespace reader {

class Chapter;
using ChapterPtr = std::shared_ptr<Chapter>;
// Gets all chapters that a load has found so far.
using OnChapters = std::function<void(const QList<ChapterPtr>&)>;

// What is stored and exchanged. The flags are 0 or 1.
struct ChapterFields {
    // With `bookUrl` it names the chapter.
    QString url;
    QString title;
    // A heading without a text of its own.
    qint64 isVolume = 0;
    QString baseUrl;
    QString bookUrl;
    qint64 index = 0;
    qint64 isVip = 0;
    qint64 isPay = 0;
    qint64 isRead = 0;
    // The text lies in the content cache.
    qint64 isGain = 0;
    QString resourceUrl;
    // The `url` of the parent in a nested table of contents.
    QString tag;
    // Where the text begins and ends in that of the whole file.
    qint64 start = 0;
    qint64 end = 0;
    // Where the text of an EPUB's chapter begins, and where the next one does.
    QString startFragmentId;
    QString endFragmentId;
    QString variable;

    Json toJson() const;
};

class Chapter : public ChapterFields, public RuleDataInterface {
public:
    explicit Chapter(ChapterFields fields = {}) : ChapterFields(std::move(fields)) { }

    Json toJson() const override { return ChapterFields::toJson(); }
    ChapterPtr copyWith(qint64 index, const QString& title, const QString& url) const;

    QString key() const override { return bookUrl + '-' + url; }
    // The processed title and text where there are any, else the raw ones.
    QString showTitle() const;
    QString showContent() const;
    QString fullUrl() const;

    // Nests the entries under those that their tags name, and gives the top level. An entry that no top-level one
    // leads to is missing.
    static QList<ChapterPtr> fold(const QList<ChapterPtr>& chapters);
    // The entries of a tree, each before its children.
    static QList<ChapterPtr> expand(const QList<ChapterPtr>& chapters);

    QString bookName;
    std::optional<QString> content;
    // After Chinese conversion and the replace rules.
    std::optional<QString> pureTitle;
    std::optional<QString> pureContent;
    // The load under way.
    std::optional<Deferred<>> contentTask;
    QProperty<bool> contentLoading {false};
    // The user wants it anew. The stored text serves until that has come.
    bool isOutdated = false;
    // As the reader lays it out.
    qint64 textLength = 0;
    // The depth in a folded tree.
    qint64 level = 0;
    QList<ChapterPtr> children;
};

// As jobs take them.
QList<ChapterFields> fieldsOf(const QList<ChapterPtr>& chapters);

}

// Lists of thousands grow without touching each entry.
Q_DECLARE_TYPEINFO(reader::ChapterFields, Q_RELOCATABLE_TYPE);
