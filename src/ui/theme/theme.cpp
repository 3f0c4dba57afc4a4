#include "ui/theme/theme.h"

#include <QGuiApplication>
#include <QPalette>
#include <QPointer>
#include <QQuickItem>

namespace reader {

namespace {

// The root of the tree of themes: the application's.
struct Root {
    std::shared_ptr<const ThemeData> data = std::make_shared<const ThemeData>();
    std::vector<Theme*> children;
};

Root& root()
{
    static Root root;
    return root;
}

// Animations, gradient stops and the like lie in the theme of the item that they belong to.
QQuickItem* itemAround(QObject* object)
{
    while (object && !qobject_cast<QQuickItem*>(object))
        object = object->parent();
    return static_cast<QQuickItem*>(object);
}

}

Theme* Theme::of(QObject* item) { return qobject_cast<Theme*>(qmlAttachedPropertiesObject<Theme>(item)); }

Theme::Theme(QObject* attachee) : QObject(attachee), m_item(qobject_cast<QQuickItem*>(attachee)), m_data(root().data)
{
    if (m_item)
        connect(m_item, &QQuickItem::parentChanged, this, &Theme::inherit);
    m_place = root().children.size();
    root().children.push_back(this);
    if (QQuickItem* around = m_item ? m_item->parentItem() : itemAround(attachee))
        moveTo(of(around));
}

Theme::~Theme()
{
    for (Theme* child : m_children) {
        child->m_parent = nullptr;
        child->m_place = root().children.size();
        root().children.push_back(child);
    }
    m_children.clear();
    std::vector<Theme*>& siblings = m_parent ? m_parent->m_children : root().children;
    siblings[m_place] = siblings.back();
    siblings[m_place]->m_place = m_place;
    siblings.pop_back();
}

void Theme::inherit()
{
    // An item that was taken out of the tree is on its way elsewhere or to its end: it keeps its colours.
    if (m_item->parentItem())
        moveTo(of(m_item->parentItem()));
}

void Theme::moveTo(Theme* parent)
{
    if (parent != m_parent) {
        std::vector<Theme*>& from = m_parent ? m_parent->m_children : root().children;
        from[m_place] = from.back();
        from[m_place]->m_place = m_place;
        from.pop_back();
        m_parent = parent;
        m_place = parent->m_children.size();
        parent->m_children.push_back(this);
    }
    if (!m_own)
        apply(parent->m_data);
}

void Theme::apply(const Data& data)
{
    if (data == m_data)
        return;
    m_data = data;
    // Bindings may make and destroy items meanwhile.
    std::vector<QPointer<Theme>> children(m_children.begin(), m_children.end());
    const QPointer<Theme> self(this);
    emit changed();
    for (const QPointer<Theme>& child : children) {
        if (self && child && child->m_parent == this && !child->m_own)
            child->apply(m_data);
    }
}

void Theme::setData(const ThemeData& data)
{
    m_own = true;
    if (data != *m_data)
        apply(std::make_shared<const ThemeData>(data));
}

void Theme::resetData()
{
    m_own = false;
    apply(m_parent ? m_parent->m_data : root().data);
}

const ThemeData& Theme::application() { return *root().data; }

void Theme::setApplication(const ThemeData& data)
{
    if (data == *root().data)
        return;
    root().data = std::make_shared<const ThemeData>(data);
    // Documents in Markdown have the colour of their links from there.
    QPalette palette;
    palette.setColor(QPalette::Link, data.primary);
    QGuiApplication::setPalette(palette);
    const std::vector<QPointer<Theme>> children(root().children.begin(), root().children.end());
    for (const QPointer<Theme>& child : children) {
        if (child && !child->m_parent && !child->m_own)
            child->apply(root().data);
    }
}

}
