// The theme of the part of the screen in which an item lies. In QML:
//
//   Rectangle { color: Theme.surfaceContainer; radius: Theme.radius }
//   Item { Theme.data: logic.themeData }      // another theme for this item and all below it
//
// Without a theme of their own, items take that of the nearest ancestor that has one, at last the application's. All
// roles of color_roles.h are there, and the measures below. Bindings follow when the theme changes or the item moves.
#pragma once

#include "ui/theme/theme_data.h"

#include <qqmlregistration.h>
#include <QtQml/qqml.h>

#include <memory>
#include <vector>

class QQuickItem;

namespace reader {

class Theme : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    QML_ATTACHED(reader::Theme)
    Q_PROPERTY(reader::ThemeData data READ data WRITE setData RESET resetData NOTIFY changed)
    Q_PROPERTY(bool dark READ dark NOTIFY changed)
    Q_PROPERTY(QString fontFamily READ fontFamily NOTIFY changed)
#define X(role) Q_PROPERTY(QColor role READ role NOTIFY changed)
    READER_COLOR_ROLES(X)
#undef X
    // Corners of buttons; of dialogs, sheets and cards.
    Q_PROPERTY(int radius MEMBER radius CONSTANT)
    Q_PROPERTY(int dialogRadius MEMBER dialogRadius CONSTANT)
    // Symbols in icon buttons; in menus and on small round buttons.
    Q_PROPERTY(int iconSize MEMBER iconSize CONSTANT)
    Q_PROPERTY(int menuIconSize MEMBER menuIconSize CONSTANT)
    // Between a title and its neighbours in a title bar.
    Q_PROPERTY(int titleSpacing MEMBER titleSpacing CONSTANT)
    // Of a slider.
    Q_PROPERTY(int trackHeight MEMBER trackHeight CONSTANT)
    Q_PROPERTY(int thumbRadius MEMBER thumbRadius CONSTANT)

public:
    explicit Theme(QObject* attachee);
    ~Theme() override;
    static Theme* qmlAttachedProperties(QObject* attachee) { return new Theme(attachee); }
    // The theme in which the item lies.
    static Theme* of(QObject* item);

    // The theme of items that lie in no other.
    static const ThemeData& application();
    static void setApplication(const ThemeData& data);

    const ThemeData& data() const { return *m_data; }
    void setData(const ThemeData& data);
    void resetData();

    bool dark() const { return m_data->dark; }
    QString fontFamily() const { return m_data->fontFamily; }
#define X(role)                                                                                                                  \
    QColor role() const { return m_data->role; }
    READER_COLOR_ROLES(X)
#undef X

    int radius = 8;
    int dialogRadius = 12;
    int iconSize = 20;
    int menuIconSize = 16;
    int titleSpacing = 8;
    int trackHeight = 20;
    int thumbRadius = 12;

signals:
    void changed();

private:
    using Data = std::shared_ptr<const ThemeData>;

    void inherit();
    void moveTo(Theme* parent);
    void apply(const Data& data);

    // Themes lie in a tree of their own, so that each item listens only to its own changes of place.
    Theme* m_parent = nullptr;
    std::size_t m_place = 0;
    std::vector<Theme*> m_children;
    QQuickItem* m_item = nullptr;
    Data m_data;
    bool m_own = false;
};

}

QML_DECLARE_TYPEINFO(reader::Theme, QML_HAS_ATTACHED_PROPERTIES)
