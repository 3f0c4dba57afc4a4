/*
 * Paints a page, or the background beneath the pages, into an image that the scene graph then
 * shows as a texture. Changes of page, theme, frame or marks first bring the columns, ground and
 * marks up to date, and `repaint` then discards the picture; it is drawn anew only when the window
 * next asks for the node. Columns must be there before the marks, which are looked up in them.
 * While a new pagination is due, the current page shows a preview laid out from its own start, and
 * so does the next one when scrolling.
 */
#include "reader/pages/page_paper.h"

#include "base/string_ext.h"
#include "books/simple_open_cc.h"
#include "reader/theme/ground_pictures.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"

#include <QPainter>
#include <QQuickWindow>
#include <QSGImageNode>

namespace reader {

namespace {

// Kept for the next change: a slider makes many.
const QList<ReaderLine>& paragraphsOf(const Chapter& chapter)
{
    const QString title = chapter.showTitle(), text = chapter.showContent();
    const bool highlightsTalk = PrefsReadLayout::highlightTalk(), splitsTitle = PrefsReadLayout::splitChTitle();
    const std::tuple source(title, text, highlightsTalk, splitsTitle);
    static std::optional<std::tuple<QString, QString, bool, bool>> known;
    static QList<ReaderLine> paragraphs;
    // The new key is stored even as the old one is compared. The list returned is the kept one, so
    // a call with another chapter or setting replaces what an earlier reference shows.
    if (std::exchange(known, source) != source)
        paragraphs = ReaderUtils::generateLines(title, text, highlightsTalk, splitsTitle);
    return paragraphs;
}

}

PagePaper::PagePaper(QQuickItem* parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
    // A picture may finish loading after the page was painted.
    connect(&GroundPictures::shared(), &GroundPictures::loaded, this, [this] {
        if (!m_ground.image.isEmpty())
            repaint();
    });
}

void PagePaper::setLogic(Reader3rdLogic* logic)
{
    if (logic == m_logic)
        return;
    m_logic = logic;
    connect(&logic->theme, &Read3rdTheme::changed, this, &PagePaper::restyle);
    connect(&logic->flip, &FlipController::wayChanged, this, &PagePaper::setText);
    connect(&logic->frame, &Read3rdFrame::changed, this, &PagePaper::setGround);
    connect(logic, &Reader3rdLogic::marksChanged, this, &PagePaper::remark);
    // The text comes first: `setGround` ends with `remark`, which needs the new columns.
    connect(this, &PagePaper::pageChanged, this, [this] {
        setText();
        setGround();
    });
    // A page set before the logic had nobody to listen, so it is taken up now.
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

// When scrolling, a page stays transparent and the background shows through.
bool PagePaper::hasGround() const { return m_isBackground || m_logic->flip.way().mode != FlipMode::scroll; }

bool PagePaper::isShown() const
{
    // While a new pagination is due, other pages are left as they are, which spares work on what
    // can't be seen.
    if (m_isBackground || !m_logic->theme.isRepaginateDue())
        return true;
    const ReaderPageData& current = m_logic->curPage();
    const bool isNext = m_page.chIdx == current.chIdx && m_page.pageIdx == current.pageIdx + 1;
    return m_page == current || (isNext && m_logic->flip.scrolls());
}

// Many changes are of colours behind the text.
void PagePaper::restyle()
{
    if (isShown() && !(m_logic->theme.pageStyle() == m_style))
        setText();
}

void PagePaper::setGround()
{
    if (!isShown())
        return;
    const PageGround ground = m_logic->frame.decorationOf(m_logic->flip.scrolls(), m_page.pageIdx);
    // A page is painted again even on the same ground, because the frame also decides where its
    // columns stand.
    if (std::exchange(m_ground, ground) != ground || !m_isBackground)
        repaint();
    remark();
}

void PagePaper::setText()
{
    m_columns.clear();
    if (m_isBackground)
        return;
    m_style = m_logic->theme.pageStyle();
    if (m_page.columns) {
        // The page's own columns were made for the old style, so they can't be shown in the new
        // one.
        if (m_logic->theme.isRepaginateDue())
            setPreview();
        else
            setColumns(*m_page.columns, m_page.columnSize);
    }
    m_marks = marks();
    repaint();
}

void PagePaper::setColumns(const QList<TextColumn>& columns, const QSizeF& size)
{
    m_columnSize = size;
    // Only adds: `setText` has emptied the list before.
    for (const TextColumn& column : columns)
        m_columns.emplace_back(column, m_logic->theme.pageStyle(), size, m_logic->flip.scrolls());
}

void PagePaper::setPreview()
{
    const ReaderPageData& current = m_logic->curPage();
    const qint64 later = m_page.pageIdx - current.pageIdx;
    const ChapterPtr chapter = m_logic->content.chapterAt(m_page.chIdx);
    if (!chapter || current.chUrl != m_page.chUrl || later < 0 || later > 1)
        return setColumns(*m_page.columns, m_page.columnSize);
    const QSizeF size = m_logic->frame.columnSize();
    const int count = m_logic->frame.columns();
    // Both pages are laid out from the current page's start, so that the next follows on without a
    // gap, and no further than needed. With two columns a page, the next page asks for four and
    // keeps the last two.
    const auto columns
        = ReaderUtils::paginate(paragraphsOf(*chapter), m_style, size, current.start, (later + 1) * count).mid(later * count);
    setColumns(columns, size);
}

void PagePaper::remark()
{
    if (const TextMarks now = marks(); now != m_marks) {
        m_marks = now;
        repaint();
        emit m_logic->flip.remarked(m_page);
    }
}

TextMarks PagePaper::marks() const
{
    TextMarks marks;
    if (m_columns.empty())
        return marks;
    marks.ground = m_ground.color;
    marks.found = foundWords();
    // The line's start: within it nothing changes.
    if (const auto spoken = m_logic->speech.placeIn(m_page.chUrl, m_page.total)) {
        for (const ColumnPainter& column : m_columns) {
            if (const auto start = column.lineAt(*spoken))
                marks.spoken = start;
        }
    }
    // The selection is a span of the chapter, which may reach beyond this page.
    if (m_logic->selection.chapter() == m_page.chUrl) {
        marks.selection = m_logic->selection.span();
        marks.selectionColor = m_logic->theme.data().primary;
        marks.selectionColor.setAlphaF(0.3F);
    }
    return marks;
}

// A word may begin on one line, or page, and end on the next. It is found in converted texts, too.
QList<TextSpan> PagePaper::foundWords() const
{
    const QString& word = m_logic->ftsKeyword();
    const ChapterPtr chapter = m_logic->content.chapterAt(m_page.chIdx);
    if (word.isEmpty() || !chapter || chapter->url != m_page.chUrl)
        return {};
    const QString text = ReaderUtils::textOfLines(m_logic->content.splitChapter(*chapter));
    // The piece searched reaches a word's length beyond the page at both ends: for a page from
    // 1000 to 1500 and a word of 4, it runs from 996 to 1504.
    qint64 offset = std::max<qint64>(m_page.start - word.size(), 0);
    QList<TextSpan> words;
    // Places are counted in the converted text, so they fit the page only as long as the
    // conversion keeps lengths and the pieces join up without gaps.
    for (const auto& [piece, isWord] : StringExt::splitTextWithHighlightWords(
             SimpleOpenCC::comparable(text.mid(offset, m_page.end + word.size() - offset)), {SimpleOpenCC::comparable(word)})) {
        if (isWord)
            words.append({offset, offset + piece.size()});
        offset += piece.size();
    }
    return words;
}

QPointF PagePaper::originOf(std::size_t column) const
{
    const double step = m_columnSize.width() + m_logic->theme.pageStyle().columnSpacing;
    return m_logic->frame.textArea().topLeft() + QPointF(double(column) * step, 0);
}

void PagePaper::repaint()
{
    // Without this, `update` would only put the old picture up again.
    m_isPainted = false;
    update();
}

void PagePaper::itemChange(ItemChange change, const ItemChangeData& data)
{
    QQuickItem::itemChange(change, data);
    if (change == ItemDevicePixelRatioHasChanged)
        repaint();
    else if (change == ItemVisibleHasChanged)
        update();
}

void PagePaper::geometryChange(const QRectF& geometry, const QRectF& old)
{
    QQuickItem::geometryChange(geometry, old);
    if (geometry.size() != old.size())
        repaint();
}

QSGNode* PagePaper::updatePaintNode(QSGNode* old, UpdatePaintNodeData*)
{
    const double ratio = window()->effectiveDevicePixelRatio();
    const QSize size = (this->size() * ratio).toSize();
    if (!m_isKept || !m_logic || size.isEmpty()) {
        // The node owns its texture, so this frees the picture's memory too.
        delete old;
        return nullptr;
    }
    // `m_isPainted` is left alone, so a picture that is out of date is still drawn once the item
    // is visible.
    if (!isVisible())
        return old;
    auto* node = static_cast<QSGImageNode*>(old);
    if (!node) {
        node = window()->createImageNode();
        node->setOwnsTexture(true);
    }
    // The flag has to be set in either case. A new node needs a picture even if the last one was
    // up to date, as that went with the old node.
    if (!std::exchange(m_isPainted, true) || !old) {
        // Whatever lies below needn't be drawn.
        const auto kind = hasGround() ? QQuickWindow::TextureIsOpaque : QQuickWindow::TextureHasAlphaChannel;
        node->setTexture(window()->createTextureFromImage(picture(size), kind));
        node->setFiltering(QSGTexture::Linear);
    }
    // Pixel for pixel: stretched by a part of one, its letters would blur.
    node->setRect({QPointF(), QSizeF(size) / ratio});
    return node;
}

QImage PagePaper::picture(const QSize& size) const
{
    QImage picture(size, hasGround() ? QImage::Format_RGB32 : QImage::Format_ARGB32_Premultiplied);
    // A new image holds arbitrary pixels. With a ground, `paint` covers them all.
    if (!hasGround())
        picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.scale(size.width() / width(), size.height() / height());
    paint(painter);
    return picture;
}

void PagePaper::paint(QPainter& painter) const
{
    if (hasGround()) {
        painter.fillRect(boundingRect(), m_ground.color);
        const double ratio = window()->effectiveDevicePixelRatio();
        if (!m_ground.image.isEmpty())
            painter.drawImage(boundingRect(), GroundPictures::shared().picture(m_ground.image, (size() * ratio).toSize()));
    }
    for (std::size_t i = 0; i < m_columns.size(); ++i) {
        painter.save();
        painter.translate(originOf(i));
        // Some fonts make a column higher than it was measured.
        const double room = m_columnSize.height() + m_logic->theme.pageStyle().of(TextScope::content).text.fontSize;
        // Squeezed in height only: 900 in a room of 820 is scaled by 0.91, and the letters keep
        // their width.
        if (PrefsReadControl::overlap() && m_columns[i].height() > room)
            painter.scale(1, room / m_columns[i].height());
        m_columns[i].paint(painter, m_marks);
        painter.restore();
    }
}

int PagePaper::placeAt(const QPointF& point, QTextLine::CursorPosition kind) const
{
    if (m_columns.empty())
        return -1;
    std::size_t column = 0;
    // The blank between two columns counts as part of the left one, and a point left of all
    // belongs to the first.
    while (column + 1 < m_columns.size() && point.x() >= originOf(column + 1).x())
        ++column;
    return int(m_columns[column].offsetAt(point - originOf(column), kind));
}

QRectF PagePaper::selectionRect() const
{
    QRectF rect;
    for (std::size_t i = 0; i < m_columns.size(); ++i) {
        // Uses the marks last taken over, in the item's coordinates. The union ignores the null
        // rectangle it starts from.
        for (const QRectF& line : m_columns[i].rectsOf(m_marks.selection))
            rect |= line.translated(originOf(i));
    }
    return rect;
}

}
