// One entry of the navigator's stack: a page, dialog, sheet or popover with what it was opened with and its logic.
//
// Inside any of them QML reaches its own entry: `Route.close(result)`, `Route.anchor` (of a popover, in window
// coordinates), `Route.shown` (0 to 1 while it comes and goes), `Route.back()` (what Escape does).
#pragma once

#include "base/task.h"
#include "ui/navigation/logic.h"

#include <QPointer>
#include <QQmlComponent>
#include <QQuickItem>
#include <QRectF>
#include <QVariant>
#include <qqmlregistration.h>

namespace reader {

// What is shown over a page. Its view is a QML file as in routes.h, or a component with the context it comes from.
struct Overlay {
    QString view;
    // Of the view's root item.
    QVariantMap properties;
    QPointer<QQmlComponent> component = nullptr;
    std::unique_ptr<Logic> logic = nullptr;
    // What a popover points at, whose colours it has, and where that is.
    QPointer<QQuickItem> opener = nullptr;
    QRectF anchor = {};
};

class Route : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    QML_ATTACHED(reader::Route)
    Q_PROPERTY(Kind kind READ kind CONSTANT)
    Q_PROPERTY(QRectF anchor READ anchor CONSTANT)
    Q_PROPERTY(bool closable READ isClosable CONSTANT)
    Q_PROPERTY(bool open READ isOpen NOTIFY changed)
    Q_PROPERTY(bool top READ isTop NOTIFY changed)
    Q_PROPERTY(bool covered READ isCovered NOTIFY changed)
    Q_PROPERTY(qreal shown READ shown WRITE setShown NOTIFY shownChanged)

public:
    enum Kind { Page, Dialog, Sheet, Popover };
    Q_ENUM(Kind)

    // A page by its name.
    Route(QString name, QVariant argument);
    Route(Kind kind, Overlay overlay);
    ~Route() override;
    static Route* qmlAttachedProperties(QObject* attachee);

    Kind kind() const { return m_kind; }
    // With its parameters; empty for everything but pages.
    const QString& name() const { return m_name; }
    const QVariant& argument() const { return m_argument; }
    std::optional<QString> parameter(const QString& name) const;
    const QRectF& anchor() const { return m_overlay.anchor; }
    Logic* logic() const { return m_logic.get(); }
    const Deferred<QVariant>& result() const { return m_result; }
    // The route whose place this one has taken; null for most, and once that has left.
    Route* former() const { return m_former; }

    // Neither the first page nor one inside another.
    bool isClosable() const;
    // False from the moment of closing; the view then still takes its leave.
    bool isOpen() const { return m_open; }
    // No more once it has closed, though its view is still on its way out.
    bool isTop() const { return m_top && m_open; }
    // Nothing of it can be seen.
    bool isCovered() const { return m_covered; }
    qreal shown() const { return m_shown; }
    void setShown(qreal shown);
    // A question that has taken no press yet: a dialog, unless its `property bool asks` is false, or
    // another view where that is true.
    bool isUnread() const { return m_isUnread; }
    void setRead() { m_isUnread = false; }
    // The page shows a panel of its own: what floats over all pages would hide its controls.
    bool hasPanel() const { return m_hasPanel; }
    void setHasPanel(bool has);

    Q_INVOKABLE void close(const QVariant& result = {});
    // The user wants to leave. The logic may refuse.
    Q_INVOKABLE void back();

    // Makes the view; called once, by the frame that holds it.
    Q_INVOKABLE QQuickItem* createItem(QQuickItem* parent);
    // Whoever shows it, or parts of it, holds it until its view has left; a closed one that nobody holds is deleted.
    void hold() { ++m_held; }
    // What shows it.
    QQuickItem* frame() const { return m_frame; }
    void setFrame(QQuickItem* frame) { m_frame = frame; }
    void release();

signals:
    void changed();
    void shownChanged();

private:
    friend class Navigator;
    friend class RouteView;
    // The logic begins before the view is made and is ready after it.
    void begin();
    void end(const QVariant& result);
    void setPlace(bool top, bool covered);
    QQuickItem* create(QQmlComponent& component, QQuickItem* parent, const QVariantMap& properties);

    Kind m_kind;
    QString m_name;
    QVariant m_argument;
    Overlay m_overlay;
    std::unique_ptr<Logic> m_logic;
    Deferred<QVariant> m_result;
    bool m_open = true;
    QPointer<QQuickItem> m_frame;
    QPointer<Route> m_former;
    int m_held = 0;
    bool m_top = false;
    bool m_covered = false;
    bool m_hasPanel = false;
    bool m_isUnread = false;
    qreal m_shown = 0;
};

}
