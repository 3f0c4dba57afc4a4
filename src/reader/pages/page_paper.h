// A page as it is printed: its ground and its text, painted once and then only moved. The renderer has the only picture of it.
// The bars and whatever can be pressed lie over it.
#pragma once

#include "reader/pages/column_painter.h"
#include "reader/reader3rd_logic.h"

#include <qqmlregistration.h>
#include <QQuickItem>

#include <vector>

namespace reader {

class PagePaper : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::Reader3rdLogic* logic READ logic WRITE setLogic NOTIFY logicChanged REQUIRED)
    Q_PROPERTY(reader::ReaderPageData page READ page WRITE setPage NOTIFY pageChanged)
    // The page's text as it is read out.
    Q_PROPERTY(QString text READ text NOTIFY pageChanged)
    // Paints only the ground, for all pages.
    Q_PROPERTY(bool background MEMBER m_isBackground NOTIFY pageChanged)
    // The page's picture stays while another screen covers it.
    Q_PROPERTY(bool kept MEMBER m_isKept)

public:
    explicit PagePaper(QQuickItem* parent = nullptr);

    Reader3rdLogic* logic() const { return m_logic; }
    void setLogic(Reader3rdLogic* logic);
    const ReaderPageData& page() const { return m_page; }
    void setPage(const ReaderPageData& page);

    QString text() const;
    // The place in the chapter's text nearest to a point of the page; -1 without text.
    Q_INVOKABLE int offsetAt(const QPointF& point) const { return placeAt(point, QTextLine::CursorBetweenCharacters); }
    // The place of the character at the point.
    Q_INVOKABLE int characterAt(const QPointF& point) const { return placeAt(point, QTextLine::CursorOnCharacter); }
    // Around what is selected.
    Q_INVOKABLE QRectF selectionRect() const;

signals:
    void logicChanged();
    void pageChanged();

protected:
    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;
    void itemChange(ItemChange change, const ItemChangeData& data) override;
    void geometryChange(const QRectF& geometry, const QRectF& old) override;

private:
    void repaint();
    QImage picture(const QSize& size) const;
    void paint(QPainter& painter) const;
    // While a theme is being changed, the pages beside the one in view keep their look until they are laid out anew.
    bool isShown() const;
    void restyle();
    void setText();
    void setColumns(const QList<TextColumn>& columns, const QSizeF& size);
    // The text in view as it will be then.
    void setPreview();
    void setGround();
    void remark();
    TextMarks marks() const;
    QList<TextSpan> foundWords() const;
    int placeAt(const QPointF& point, QTextLine::CursorPosition kind) const;
    bool hasGround() const;
    QPointF originOf(std::size_t column) const;

    QPointer<Reader3rdLogic> m_logic;
    ReaderPageData m_page;
    bool m_isBackground = false;
    bool m_isKept = true;
    bool m_isPainted = false;
    PageGround m_ground;
    std::vector<ColumnPainter> m_columns;
    QSizeF m_columnSize;
    // The style with which the columns were set.
    PageStyle m_style;
    TextMarks m_marks;
};

}
