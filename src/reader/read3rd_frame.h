// What surrounds the text of a page: its margins, the status bars above and below it, and the ground behind it.
#pragma once

#include <QColor>
#include <QMarginsF>
#include <QObject>
#include <QRectF>
#include <qqmlregistration.h>

namespace reader {

class FlipController;
class Read3rdTheme;

// What is shown behind a page.
struct PageGround {
    QColor color;
    // A file; empty for none.
    QString image;

    bool operator==(const PageGround&) const = default;
};

class Read3rdFrame : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    // Where the text stands within its page.
    Q_PROPERTY(QRectF textArea READ textArea NOTIFY areaChanged)
    // The room between the bars and the text.
    Q_PROPERTY(qreal marginAbove READ marginAbove NOTIFY changed)
    Q_PROPERTY(qreal marginBelow READ marginBelow NOTIFY changed)
    // The heights of the bars.
    Q_PROPERTY(qreal headHeight READ headHeight NOTIFY changed)
    Q_PROPERTY(qreal footHeight READ footHeight NOTIFY changed)
    // What the corners of the bars show, as numbers of ReadStatus: head left and right, foot left and right.
    Q_PROPERTY(QList<int> corners READ corners NOTIFY changed)
    Q_PROPERTY(bool showsBatteryValue READ showsBatteryValue NOTIFY changed)
    // The colour of the texts in the bars.
    Q_PROPERTY(QColor statusColor READ statusColor NOTIFY changed)
    // The colour behind the pages.
    Q_PROPERTY(QColor backdrop READ backdrop NOTIFY changed)

public:
    Read3rdFrame(const FlipController& flip, const Read3rdTheme& theme);

    QSizeF calcContentSize() const;
    // The columns of a page's text.
    int columns() const;
    QSizeF columnSize() const;
    QMarginsF calcBarPadding(bool isFoot) const;
    double calcBarHeight(bool isFoot, bool isEmpty) const;
    bool barIsEmpty(bool isFoot) const;
    PageGround decorationOf(bool isScroll, qint64 page) const;

    QRectF textArea() const;
    qreal marginAbove() const { return calcBarPadding(false).bottom(); }
    qreal marginBelow() const { return calcBarPadding(true).top(); }
    qreal headHeight() const { return calcBarHeight(false, barIsEmpty(false)); }
    qreal footHeight() const { return calcBarHeight(true, barIsEmpty(true)); }
    QList<int> corners() const;
    bool showsBatteryValue() const;
    QColor statusColor() const;
    QColor backdrop() const;

signals:
    void changed();
    void areaChanged();

private:
    const FlipController& m_flip;
    const Read3rdTheme& m_theme;
};

}
