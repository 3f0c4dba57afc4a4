/*
 * Makes Tab follow what the user sees in list views. The focus chain goes by the order of sibling
 * items, so arrange restacks the cells by position, and next then walks the chain and passes over
 * cells that are no stop. As next takes the order as it finds it, arrange has to run first when
 * rows have changed.
 */
#include "ui/navigation/tab_order.h"

#include <QQuickItem>

#include <algorithm>

namespace reader {

namespace {

bool isList(const QQuickItem* item) { return item->inherits("QQuickItemView"); }

QQuickItem* contentOf(const QQuickItem* list) { return list->property("contentItem").value<QQuickItem*>(); }

// False for a cell that waits to be used again.
bool isInUse(QQuickItem* list, QQuickItem* cell)
{
    // Headings, header and footer are accepted here, as itemAt finds only the cells of rows.
    const bool isHeading = cell->metaObject()->indexOfProperty("section") >= 0;
    if (isHeading || cell == list->property("headerItem").value<QQuickItem*>()
        || cell == list->property("footerItem").value<QQuickItem*>())
        return true;
    // Both the cell's position and itemAt count in the content's coordinates. For a cell kept for
    // later, itemAt gives null or the cell that now lies there.
    QQuickItem* there = nullptr;
    const QPointF middle = cell->position() + cell->boundingRect().center();
    QMetaObject::invokeMethod(
        list, "itemAt", Q_RETURN_ARG(QQuickItem*, there), Q_ARG(qreal, middle.x()), Q_ARG(qreal, middle.y()));
    return there == cell;
}

// Whoever comes to a list begins with what it shows.
bool isStop(QQuickItem* item, const QQuickItem* focus)
{
    // Goes up through all ancestors, since a list may lie in a cell of another list.
    for (QQuickItem* cell = item; cell->parentItem(); cell = cell->parentItem()) {
        QQuickItem* list = cell->parentItem()->parentItem();
        if (!list || !isList(list) || contentOf(list) != cell->parentItem())
            continue;
        const QPointF middle = cell->mapToItem(list, cell->boundingRect().center());
        if (!isInUse(list, cell) || (!list->isAncestorOf(focus) && !list->contains(middle)))
            return false;
    }
    return true;
}

}

void TabOrder::arrange(QQuickItem* page)
{
    const QList<QQuickItem*> children = page->childItems();
    for (QQuickItem* child : children)
        arrange(child);
    if (!isList(page))
        return;
    QList<QQuickItem*> cells = contentOf(page)->childItems();
    // By row, then within it: in a grid, (100, 0) comes before (0, 50).
    const auto place = [](const QQuickItem* cell) { return std::pair(cell->y(), cell->x()); };
    if (std::ranges::is_sorted(cells, {}, place))
        return;
    std::ranges::sort(cells, {}, place);
    for (qsizetype i = 1; i < cells.size(); ++i)
        cells[i]->stackAfter(cells[i - 1]);
}

QQuickItem* TabOrder::next(QQuickItem* focus, bool forward)
{
    QQuickItem* const first = focus->nextItemInFocusChain(forward);
    QQuickItem* next = first;
    while (next && next != focus && !isStop(next, focus)) {
        next = next->nextItemInFocusChain(forward);
        // The chain is a ring that need not lead through the starting item. Back at the first
        // candidate, all have been tried.
        if (next == first)
            return nullptr;
    }
    return next;
}

}
