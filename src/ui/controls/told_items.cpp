/*
 * Installs a factory that gives Qt accessibility interfaces for press areas, item views and items
 * with a `silent` property, and null for other objects. ItemInterface makes a tree of the items
 * that `Accessible` describes: upwards and downwards it passes over those without it.
 * PressInterface adds the states and actions of something that can be pressed. Neither stores
 * anything, so every answer comes from the properties that the item has at that moment.
 */
#include "ui/controls/told_items.h"

#include <QAccessible>
#include <QAccessibleObject>
#include <QQuickItem>
#include <QQuickWindow>

#include <algorithm>

namespace reader {

namespace {

constexpr auto silent = "silent";

// What QML says about the item with `Accessible`; null where it says nothing.
QObject* wordsOf(const QQuickItem* item)
{
    // The class of the attached object is private to Qt, so it is sought by name among the
    // children of the item.
    for (QObject* child : item->children()) {
        if (qstrcmp(child->metaObject()->className(), "QQuickAccessibleAttached") == 0)
            return child;
    }
    return nullptr;
}

// An item that is ignored is only passed over itself: collect() still looks for told items within
// it.
bool isTold(const QQuickItem* item)
{
    const QObject* words = wordsOf(item);
    return words && !words->property("ignored").toBool();
}

// Call it only for items that are told: wordsOf() must not be null here.
bool isText(const QQuickItem* item)
{
    return item->inherits("QQuickText") || wordsOf(item)->property("role").toInt() == QAccessible::StaticText;
}

// Cells that a list keeps look like the others. It doesn't find them where they lie.
bool isKeptCell(const QQuickItem* item)
{
    QQuickItem* content = item->parentItem();
    QQuickItem* view = content ? content->parentItem() : nullptr;
    // Only direct children of a view's content item can be cells; what lies deeper in a cell gives
    // false.
    if (!view || !view->inherits("QQuickItemView") || view->property("contentItem").value<QQuickItem*>() != content)
        return false;
    // Sections, header, footer and highlight lie among the cells but have no index, so the
    // comparison at the end would take them for kept ones.
    if (item->property("section").isValid())
        return false;
    for (const char* part : {"headerItem", "footerItem", "highlightItem"}) {
        if (view->property(part).value<QQuickItem*>() == item)
            return false;
    }
    int index = -1;
    QQuickItem* shown = nullptr;
    // Asks the view which row lies at the middle of the cell, and which item shows that row. Where
    // there is no row the index is -1 and the item null, which counts as kept, too.
    const QPointF place = item->position() + QPointF(item->width() / 2, item->height() / 2);
    QMetaObject::invokeMethod(view, "indexAt", Q_RETURN_ARG(int, index), Q_ARG(qreal, place.x()), Q_ARG(qreal, place.y()));
    QMetaObject::invokeMethod(view, "itemAtIndex", Q_RETURN_ARG(QQuickItem*, shown), Q_ARG(int, index));
    return shown != item;
}

class ItemInterface : public QAccessibleObject {
public:
    using QAccessibleObject::QAccessibleObject;

    // Has to skip the same items as collect(), or parents and children would contradict each
    // other. The topmost item has no parent itself; the window answers in its place.
    QAccessibleInterface* parent() const override
    {
        QQuickItem* parent = item()->parentItem();
        while (parent && parent->parentItem() && !isTold(parent))
            parent = parent->parentItem();
        if (parent && parent->parentItem())
            return QAccessible::queryAccessibleInterface(parent);
        return QAccessible::queryAccessibleInterface(item()->window());
    }
    int childCount() const override { return int(children().size()); }
    QAccessibleInterface* child(int index) const override
    {
        // An index out of range gives a null item and thus no interface.
        return QAccessible::queryAccessibleInterface(children().value(index));
    }
    int indexOfChild(const QAccessibleInterface* child) const override
    {
        // Gives -1 for an interface whose object is not among the children, or is no item at all.
        return int(children().indexOf(qobject_cast<QQuickItem*>(child->object())));
    }

    QWindow* window() const override { return item()->window(); }
    QRect rect() const override
    {
        const QRectF place = item()->mapRectToScene({0, 0, item()->width(), item()->height()});
        return window() ? place.toRect().translated(window()->mapToGlobal(QPoint())) : QRect();
    }
    QString text(QAccessible::Text kind) const override
    {
        if (kind == QAccessible::Name)
            return word("name").toString();
        return kind == QAccessible::Description ? word("description").toString() : QString();
    }
    QAccessible::Role role() const override { return QAccessible::Role(word("role").toInt()); }
    QAccessible::State state() const override
    {
        QAccessible::State state;
        state.disabled = !item()->isEnabled();
        state.invisible = !window() || !window()->isVisible() || !item()->isVisible() || qFuzzyIsNull(item()->opacity());
        // Both rectangles are in screen coordinates, as rect() has already translated its own.
        state.offscreen = !window() || !window()->geometry().intersects(rect());
        return state;
    }

protected:
    QQuickItem* item() const { return static_cast<QQuickItem*>(object()); }
    QVariant word(const char* name) const
    {
        const QObject* words = wordsOf(item());
        return words ? words->property(name) : QVariant();
    }

private:
    QList<QQuickItem*> children() const
    {
        QList<QQuickItem*> found;
        if (item()->property(silent).toBool())
            return found;
        // A button's own name says its texts.
        collect(item(), !text(QAccessible::Name).isEmpty(), found);
        // Cells that serve again stand in any order.
        if (item()->inherits("QQuickItemView")) {
            // Sorted by y and then by x in the scene, as one reads: of two cells in a row, the one
            // at x = 0 comes before the one at x = 100.
            const auto place = [](const QQuickItem* child) {
                const QPointF place = child->mapToScene({});
                return std::pair(place.y(), place.x());
            };
            std::ranges::stable_sort(found, {}, place);
        }
        return found;
    }
    // Descends through items that aren't told and stops at the first told one on each branch,
    // which answers for its own children. So one level of the tree may come from several levels of
    // items. `named` is handed down, so that a text is left out however deeply it is wrapped.
    static void collect(const QQuickItem* item, bool named, QList<QQuickItem*>& found)
    {
        for (QQuickItem* child : item->childItems()) {
            if (isKeptCell(child))
                continue;
            if (!isTold(child))
                collect(child, named, found);
            else if (!named || !isText(child))
                found << child;
        }
    }
};

// Reads the item's properties by name, without knowing its type. One that doesn't exist reads as
// false or 0.
class PressInterface final : public ItemInterface, public QAccessibleActionInterface {
public:
    using ItemInterface::ItemInterface;

    // From the item's own property, while the base class takes the role from `Accessible`.
    QAccessible::Role role() const override { return QAccessible::Role(item()->property("role").toInt()); }
    QAccessible::State state() const override
    {
        QAccessible::State state = ItemInterface::state();
        state.checkable = item()->property("choosable").toBool();
        state.checked = state.checkable && item()->property("chosen").toBool();
        state.selectable = role() == QAccessible::PageTab;
        state.selected = word("selected").toBool();
        state.focusable = item()->property("focusPolicy").toInt() != Qt::NoFocus;
        state.focused = item()->hasActiveFocus();
        state.pressed = item()->property("pressed").toBool();
        return state;
    }

    void* interface_cast(QAccessible::InterfaceType type) override
    {
        // Must be cast before it becomes a void pointer: the second base class doesn't lie at the
        // address where the object begins.
        return type == QAccessible::ActionInterface ? static_cast<QAccessibleActionInterface*>(this) : nullptr;
    }
    QStringList actionNames() const override
    {
        QStringList names;
        // doAction() accepts only what is listed here, so leaving an action out also forbids it.
        if (role() != QAccessible::StaticText)
            names << pressAction();
        if (state().checkable)
            names << toggleAction();
        if (state().focusable)
            names << setFocusAction();
        return names;
    }
    void doAction(const QString& name) override
    {
        if (!item()->isEnabled() || !item()->isVisible() || !actionNames().contains(name))
            return;
        // Whoever held on to a row that has left its list would act on another one.
        for (const QQuickItem* each = item(); each; each = each->parentItem()) {
            // The press area may lie deep inside a cell, so each of its ancestors is tried as
            // well.
            if (isKeptCell(each))
                return;
        }
        // Pressing and toggling both emit clicked(); what this changes is left to whoever handles
        // the signal.
        if (name == setFocusAction())
            item()->forceActiveFocus(Qt::TabFocusReason);
        else
            QMetaObject::invokeMethod(item(), "clicked");
    }
    QStringList keyBindingsForAction(const QString& /*name*/) const override { return {}; }
};

// Qt asks for each class that the object derives from, its own first.
QAccessibleInterface* makeInterface(const QString& className, QObject* object)
{
    // The property tells a PressArea from other buttons, which get null here.
    if (className == QLatin1String("QQuickAbstractButton") && object->metaObject()->indexOfProperty("choosable") >= 0)
        return new PressInterface(object);
    // It is enough that `silent` is declared; its value only matters in children(), so it may
    // change later.
    const bool isSpecial = className == QLatin1String("QQuickItemView")
        || (className == QLatin1String("QQuickItem") && object->metaObject()->indexOfProperty(silent) >= 0);
    return isSpecial ? new ItemInterface(object) : nullptr;
}

}

void toldItems::install() { QAccessible::installFactory(makeInterface); }

}
