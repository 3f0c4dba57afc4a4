// The slider of the reader's menu: through the pages of the chapter in view, or through the chapters, as the user prefers.
// Its values are the numbers of pages or chapters, from 1; what lies between two belongs to the lower one.
#pragma once

#include "base/subscription.h"
#include "reader/pages/page_data.h"
#include "reader/reader_part.h"

#include <qqmlregistration.h>

namespace reader {

class ChapterSlider : public ReaderPart {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(int count READ count NOTIFY changed)
    Q_PROPERTY(int value READ value NOTIFY changed)
    // Of the chapter in view; while the slider is dragged, what it is at.
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(bool dragged MEMBER m_isDragged NOTIFY changed)
    Q_PROPERTY(bool hasPrevChapter READ hasPrevChapter NOTIFY changed)
    Q_PROPERTY(bool hasNextChapter READ hasNextChapter NOTIFY changed)

public:
    explicit ChapterSlider(Reader3rdLogic& reader);

    int count() const;
    int value() const;
    QString title() const;
    bool hasPrevChapter() const;
    bool hasNextChapter() const;

    Q_INVOKABLE void drag(double value);
    // Turns to where it was let go.
    Q_INVOKABLE void drop(double value);
    // "3/20".
    Q_INVOKABLE QString label(double value) const;
    // What a screen reader says: a chapter by its title.
    Q_INVOKABLE QString spokenValue(double value) const;

signals:
    void changed();

private:
    PageTask<> turn(qint64 chapter, std::optional<qint64> page);
    ReaderPageData page() const;
    QString chapterTitle(double value) const;

    bool m_isDragged = false;
    // Where the user has put it, until the page has turned.
    std::optional<double> m_value;
    Subscription m_slidePage;
    Subscription m_cover;
};

}
