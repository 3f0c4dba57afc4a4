// One of the five places for pages around the page in view: which page it holds, and how it lies on the screen now.
// Its item stays for good; a turn only moves it.
#pragma once

#include "reader/pages/page_data.h"

#include <QPointer>
#include <QQuickItem>

namespace reader {

// Lengths are fractions of the view.
struct FlipData {
    // Whether the position lies before the current page (curl).
    bool backward = false;
    // Higher ones lie on top.
    int order = 0;
    double opacity = 1;
    double dx = 0;
    double dy = 0;
    // Hidden from each edge (erase).
    double eraseTop = 0;
    double eraseRight = 0;
    double eraseBottom = 0;
    double eraseLeft = 0;

    bool operator==(const FlipData&) const = default;
};

class FlipSlot : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool hasPage READ hasPage NOTIFY pageChanged)
    Q_PROPERTY(reader::ReaderPageData page READ page NOTIFY pageChanged)
    // The item that shows it.
    Q_PROPERTY(QQuickItem* view READ view WRITE setView NOTIFY viewChanged)
    // From -2 to 2; 0 is the page in view.
    Q_PROPERTY(int relative READ relative NOTIFY moved)
    // A page longer than the view is entered at its end: the reader comes back to it.
    Q_PROPERTY(bool atEnd READ isAtEnd NOTIFY atEndChanged)
    Q_PROPERTY(int order READ order NOTIFY moved)
    Q_PROPERTY(qreal opacity READ opacity NOTIFY moved)
    Q_PROPERTY(qreal dx READ dx NOTIFY moved)
    Q_PROPERTY(qreal dy READ dy NOTIFY moved)
    Q_PROPERTY(qreal eraseTop READ eraseTop NOTIFY moved)
    Q_PROPERTY(qreal eraseRight READ eraseRight NOTIFY moved)
    Q_PROPERTY(qreal eraseBottom READ eraseBottom NOTIFY moved)
    Q_PROPERTY(qreal eraseLeft READ eraseLeft NOTIFY moved)

public:
    using QObject::QObject;

    bool hasPage() const { return m_page.has_value(); }
    ReaderPageData page() const { return m_page.value_or(ReaderPageData()); }
    void setPage(std::optional<ReaderPageData> page);

    QQuickItem* view() const { return m_view; }
    void setView(QQuickItem* view)
    {
        m_view = view;
        emit viewChanged();
    }

    bool isAtEnd() const { return m_isAtEnd; }
    void setAtEnd(bool isAtEnd);

    int relative() const { return m_relative; }
    int order() const { return m_data.order; }
    qreal opacity() const { return m_data.opacity; }
    qreal dx() const { return m_data.dx; }
    qreal dy() const { return m_data.dy; }
    qreal eraseTop() const { return m_data.eraseTop; }
    qreal eraseRight() const { return m_data.eraseRight; }
    qreal eraseBottom() const { return m_data.eraseBottom; }
    qreal eraseLeft() const { return m_data.eraseLeft; }
    void place(int relative, const FlipData& data);

signals:
    void pageChanged();
    void moved();
    void atEndChanged();
    void viewChanged();

private:
    std::optional<ReaderPageData> m_page;
    QPointer<QQuickItem> m_view;
    bool m_isAtEnd = false;
    int m_relative = 0;
    FlipData m_data;
};

}
