// What panels change in the theme that the pages are drawn with. In QML, where `editor` is the reader's:
//   value: editor.values.content.fontSize
//   onChanged: size => editor.set("content", "fontSize", size)
#pragma once

#include "reader/reader_part.h"
#include "reader/theme/reader_theme.h"

#include <QColor>
#include <QVariant>
#include <qqmlregistration.h>

namespace reader {

class ThemeEditor : public ReaderPart {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    // The attributes of each section, by their keys.
    Q_PROPERTY(QVariantMap values READ values NOTIFY changed)
    Q_PROPERTY(QString name READ name WRITE setName NOTIFY changed)
    Q_PROPERTY(bool pinned READ isPinned WRITE setPinned NOTIFY changed)
    Q_PROPERTY(bool preset READ isPreset NOTIFY changed)
    // The attribute that the font, picture or colour panel edits, and that panel's title.
    Q_PROPERTY(QString section MEMBER m_section NOTIFY targetChanged)
    Q_PROPERTY(QString attribute MEMBER m_attribute NOTIFY targetChanged)
    Q_PROPERTY(QString title READ title NOTIFY targetChanged)
    Q_PROPERTY(QVariant value READ value NOTIFY changed)
    // Transparent when the value is none.
    Q_PROPERTY(QColor color READ color NOTIFY changed)
    // As the panels were left: the tab of the attributes, that of the colours, and whether the list of themes edits them.
    Q_PROPERTY(int tab MEMBER m_tab NOTIFY viewChanged)
    Q_PROPERTY(int colorTab MEMBER m_colorTab NOTIFY viewChanged)
    Q_PROPERTY(bool editsList MEMBER m_editsList NOTIFY viewChanged)

public:
    explicit ThemeEditor(Reader3rdLogic& reader);
    void goOnFrom(const ThemeEditor& former) { m_tab = former.m_tab, m_colorTab = former.m_colorTab; }

    QVariantMap values() const;
    QString name() const;
    void setName(const QString& name);
    bool isPinned() const;
    void setPinned(bool pinned);
    bool isPreset() const;
    QString title() const;
    QVariant value() const;
    QColor color() const { return colorOf(value().toString()); }
    Q_INVOKABLE static QColor colorOf(const QString& text);

    // What can be edited in a section, in order, each with `key`, `label`, `type` ("number", "picker", "bool", "color", "font" or
    // "image") and, for some, `min`, `max`, `step`, `fallback` and `options` of `value` and `label`. `look`: what light and dark
    // sections differ in, else the rest.
    Q_INVOKABLE static QVariantList rows(const QString& section, bool look);

    // Without a value the attribute is cleared. Colours come as colours.
    Q_INVOKABLE void set(const QString& section, const QString& key, const QVariant& value);
    // Opens the panel for an attribute with a colour, a font or a picture.
    Q_INVOKABLE void edit(const QString& section, const QString& key);
    // Called by these panels. Choosing what is chosen already clears it.
    Q_INVOKABLE void choose(const QString& file);
    Q_INVOKABLE void chooseColor(const QVariant& color);

    // These change the preferences where the basic reader is used.
    Q_INVOKABLE void plusFont() { changeFont(1); }
    Q_INVOKABLE void minusFont() { changeFont(-1); }
    // "regular", "compact", "wide" or "ultra"; in the basic reader "plus" for "wide".
    Q_INVOKABLE void changeSpacing(const QString& preset);
    Q_INVOKABLE void copy();
    Q_INVOKABLE void share();
    // These ask first. Reset, a preset has its own look again; without the theme, its panel closes.
    Q_INVOKABLE void reset();
    Q_INVOKABLE void remove();

signals:
    void changed();
    void targetChanged();
    void viewChanged();

private:
    void set(const ReaderThemePtr& theme, const QString& section, const QString& key, const QVariant& value);
    void changeFont(int step);
    PageTask<> chooseFont(QString font);
    PageTask<> askAndReset();
    PageTask<> askAndRemove();

    QString m_section;
    QString m_attribute;
    int m_tab = 0;
    int m_colorTab = 0;
    bool m_editsList = false;
    PageTask<> m_choosing;
};

}
