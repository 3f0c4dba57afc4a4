// One screen of the reader: a page of a chapter, a cover, or what stands in for a page that isn't there yet.
#pragma once

#include "model/chapter.h"
#include "reader/pages/page_layout.h"

#include <qqmlregistration.h>
#include <QObject>
#include <QVariant>

#include <memory>

namespace reader {

enum class ReaderPageState { normal, loading, error };
enum class BookFabric { cover, content, backCover };

struct ReaderImage {
    QString url;
    QList<std::pair<QString, QString>> headers;
};

// Stands for the last page of a chapter whose pages aren't known yet.
inline constexpr qint64 kLastPage = std::numeric_limits<qint32>::max();

struct ReaderPageData {
    Q_GADGET
    QML_ANONYMOUS
    // Which view shows it: "cover", "backCover", "loading", "error", "text", "html" or "images".
    Q_PROPERTY(QString view READ view)
    Q_PROPERTY(QString chUrl MEMBER chUrl)
    Q_PROPERTY(QString chTitle MEMBER chTitle)
    Q_PROPERTY(QString progress READ progress)
    // Each with `url` and `headers`.
    Q_PROPERTY(QVariantList images READ images)

public:
    QString chUrl;
    QString chTitle;
    // -1 for the front cover, the number of chapters for the back cover.
    qint64 chIdx = 0;
    qint64 pageIdx = 0;
    qint64 chTotal = 1;
    qint64 pageTotal = 1;
    // What the page holds of the chapter's text. `total` is that text's length, 0 for pages without text.
    qint64 start = 0;
    qint64 end = 0;
    qint64 total = 0;
    // Compared by identity: each layout makes new ones. None for pages of another kind.
    std::shared_ptr<const QList<TextColumn>> columns;
    // What they were laid out for.
    QSizeF columnSize;
    std::shared_ptr<const QStringList> htmlColumns;
    std::shared_ptr<const QList<ReaderImage>> imageColumns;
    ReaderPageState state = ReaderPageState::normal;
    BookFabric fabric = BookFabric::content;
    // Which page a placeholder stands for.
    qint64 wantedPage = 0;

    bool operator==(const ReaderPageData&) const = default;
    bool isNormal() const { return state == ReaderPageState::normal; }
    // "3/8 22.50%": the page in its chapter, the place in the book.
    QString progress() const;
    QString view() const;
    QVariantList images() const;
    QString toString() const;
};

using ReaderPages = QList<ReaderPageData>;

// The last of a chapter's pages that begins at or before the place: breaks between pages belong to none.
qint64 pageAt(const ReaderPages& pages, qint64 place);
// The number of the page that lies so far into the chapter, 0 to 1; none while it has no pages.
std::optional<qint64> pageIdxAtProgress(const ReaderPages& pages, double progress);

}

Q_DECLARE_METATYPE(reader::ReaderPageData)
