/*
 * Writes chapters as JSON, picks the text to show, and converts between a flat table of contents
 * and a tree. fold links the given chapters themselves through `children` and `level`, and uses
 * expand, which lists a tree in reading order, to work out the depths.
 */
#include "model/chapter.h"

#include "base/network_utils.h"

#include <QHash>

namespace reader {

Json ChapterFields::toJson() const
{
    return {
        {"url", url},
        {"title", title},
        {"isVolume", isVolume},
        {"baseUrl", baseUrl},
        {"bookUrl", bookUrl},
        {"index", index},
        {"isVip", isVip},
        {"isPay", isPay},
        {"isRead", isRead},
        {"isGain", isGain},
        {"resourceUrl", resourceUrl},
        {"tag", tag},
        {"start", start},
        {"end", end},
        {"startFragmentId", startFragmentId},
        {"endFragmentId", endFragmentId},
        {"variable", variable},
    };
}

ChapterPtr Chapter::copyWith(qint64 index, const QString& title, const QString& url) const
{
    // Takes the stored fields alone: the copy starts without loaded text, processed title or
    // children.
    ChapterFields fields = *this;
    fields.index = index;
    fields.title = title;
    fields.url = url;
    return std::make_shared<Chapter>(std::move(fields));
}

// An empty processed title counts as none.
QString Chapter::showTitle() const { return pureTitle && !pureTitle->isEmpty() ? *pureTitle : title; }

QString Chapter::showContent() const
{
    return pureContent && !pureContent->isEmpty() ? *pureContent : content.value_or(QString());
}

QString Chapter::fullUrl() const { return NetworkUtils::getAbsoluteURL(bookUrl, url); }

QList<ChapterPtr> Chapter::fold(const QList<ChapterPtr>& chapters)
{
    QHash<QString, ChapterPtr> byUrl;
    for (const auto& chapter : chapters) {
        // Children from an earlier fold would otherwise be there twice.
        chapter->children.clear();
        // Of several entries with the same address, the last becomes the parent.
        byUrl[chapter->url] = chapter;
    }

    QList<ChapterPtr> top;
    for (const auto& chapter : chapters) {
        // A tag that names no entry gives null, which puts the chapter at the top level.
        const auto parent = chapter->tag.isEmpty() ? nullptr : byUrl.value(chapter->tag);
        (parent ? parent->children : top).append(chapter);
        // -1 marks a nested entry as not yet reached from the top.
        chapter->level = parent ? -1 : 0;
    }

    // Parents come before their children here, so a level is final when it is read: 0 at the top,
    // then 1, then 2.
    for (const auto& chapter : expand(top)) {
        for (const auto& child : std::as_const(chapter->children))
            child->level = chapter->level + 1;
    }
    // What no top-level entry leads to lies in a ring, whose entries would hold each other for ever.
    for (const auto& chapter : chapters) {
        // If A's tag names B and B's names A, both still have -1. Clearing their children breaks
        // the ring of shared pointers, and neither is in the result.
        if (chapter->level < 0) {
            chapter->children.clear();
            chapter->level = 0;
        }
    }
    return top;
}

QList<ChapterPtr> Chapter::expand(const QList<ChapterPtr>& chapters)
{
    QList<ChapterPtr> result;
    // A list of its own instead of calls within calls: a tree may be as deep as it is long.
    QList<ChapterPtr> waiting(chapters.rbegin(), chapters.rend());
    while (!waiting.isEmpty()) {
        const auto chapter = waiting.takeLast();
        result.append(chapter);
        // Reversed, because takeLast takes from the end. With A holding B and C, and D after A,
        // the list goes from D, A to D, C, B, and the result is A, B, C, D.
        waiting.append(QList<ChapterPtr>(chapter->children.rbegin(), chapter->children.rend()));
    }
    return result;
}

QList<ChapterFields> fieldsOf(const QList<ChapterPtr>& chapters)
{
    QList<ChapterFields> fields;
    fields.reserve(chapters.size());
    for (const ChapterPtr& chapter : chapters)
        fields += *chapter;
    return fields;
}

}
