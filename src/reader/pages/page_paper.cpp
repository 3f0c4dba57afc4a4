#include "reader/pages/page_paper.h"

#include "reader/theme/ground_pictures.h"
#include "settings/prefs_read_control.h"

#include <QPainter>
#include <QQuickWindow>

namespace reader {

PagePaper::PagePaper(QQuickItem* parent) : QQuickPaintedItem(parent)
{
    connect(&GroundPictures::shared(), &GroundPictures::loaded, this, [this] {
        if (!m_ground.image.isEmpty())
            update();
    });
}

void PagePaper::setLogic(Reader3rdLogic* logic)
{
    if (logic == m_logic)
        return;
    m_logic = logic;
    connect(&logic->theme, &Read3rdTheme::changed, this, &PagePaper::setText);
    connect(&logic->flip, &FlipController::wayChanged, this, &PagePaper::setText);
    connect(&logic->frame, &Read3rdFrame::changed, this, &PagePaper::setGround);
    connect(logic, &Reader3rdLogic::marksChanged, this, &PagePaper::remark);
    connect(this, &PagePaper::pageChanged, this, [this] {
        setText();
        setGround();
    });
    emit pageChanged();
}

void PagePaper::setPage(const ReaderPageData& page)
{
    if (page == m_page)
        return;
    m_page = page;
    emit pageChanged();
}

QString PagePaper::text() const
{
    QString text;
    for (const TextColumn& column : m_page.columns ? *m_page.columns : QList<TextColumn>())
        text += ReaderUtils::textOfLines(column);
    return text;
}

bool PagePaper::hasGround() const { return m_isBackground || m_logic->flip.way().mode != FlipMode::scroll; }

void PagePaper::setGround()
{
    m_ground = m_logic->frame.decorationOf(m_isBackground, m_page.pageIdx);
    // Whatever lies below needn't be drawn.
    setOpaquePainting(hasGround());
    update();
}

void PagePaper::setText()
{
    m_columns.clear();
    if (m_page.columns && !m_isBackground) {
        for (const TextColumn& column : *m_page.columns)
            m_columns.emplace_back(column, m_logic->theme.pageStyle(), m_page.columnSize, m_logic->flip.scrolls());
    }
    m_marks = marks();
}

void PagePaper::remark()
{
    if (const TextMarks now = marks(); now != m_marks) {
        m_marks = now;
        update();
    }
}

TextMarks PagePaper::marks() const
{
    TextMarks marks;
    if (m_columns.empty())
        return marks;
    marks.keyword = m_logic->ftsKeyword();
    if (m_logic->selection.chapter() == m_page.chUrl) {
        marks.selection = m_logic->selection.span();
        marks.selectionColor = m_logic->theme.data().primary;
        marks.selectionColor.setAlphaF(0.3F);
    }
    return marks;
}

QPointF PagePaper::originOf(std::size_t column) const
{
    const double step = m_page.columnSize.width() + m_logic->theme.pageStyle().columnSpacing;
    return m_logic->frame.textArea().topLeft() + QPointF(double(column) * step, 0);
}

void PagePaper::paint(QPainter* painter)
{
    if (!m_logic)
        return;
    if (hasGround()) {
        painter->fillRect(boundingRect(), m_ground.color);
        const double ratio = window() ? window()->effectiveDevicePixelRatio() : 1;
        if (!m_ground.image.isEmpty())
            painter->drawImage(boundingRect(), GroundPictures::shared().picture(m_ground.image, (size() * ratio).toSize()));
    }
    for (std::size_t i = 0; i < m_columns.size(); ++i) {
        painter->save();
        painter->translate(originOf(i));
        // Some fonts make a column higher than it was measured.
        const double room = m_page.columnSize.height() + m_logic->theme.pageStyle().of(TextScope::content).text.fontSize;
        if (PrefsReadControl::overlap() && m_columns[i].height() > room)
            painter->scale(1, room / m_columns[i].height());
        m_columns[i].paint(*painter, m_marks);
        painter->restore();
    }
}

int PagePaper::offsetAt(const QPointF& point) const
{
    if (m_columns.empty())
        return -1;
    std::size_t column = 0;
    while (column + 1 < m_columns.size() && point.x() >= originOf(column + 1).x())
        ++column;
    return int(m_columns[column].offsetAt(point - originOf(column)));
}

QRectF PagePaper::selectionRect() const
{
    QRectF rect;
    for (std::size_t i = 0; i < m_columns.size(); ++i) {
        for (const QRectF& line : m_columns[i].rectsOf(m_marks.selection))
            rect |= line.translated(originOf(i));
    }
    return rect;
}

}
