// The themes of the reading screen: which there are, which one is in force, and what follows from it.
#pragma once

#include "base/color.h"
#include "base/enums.h"
#include "base/reload.h"
#include "model/book.h"
#include "reader/pages/page_style.h"
#include "ui/navigation/logic.h"
#include "ui/theme/theme_data.h"

#include <QTimer>
#include <qqmlregistration.h>

namespace reader {

class Read3rdTheme : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    // The colours of the bars and panels: grown from the page's colour.
    Q_PROPERTY(reader::ThemeData data READ data NOTIFY changed)
    // The colours of what lies on the paper itself: made of that of the text, the only one known to be seen on it and its
    // picture.
    Q_PROPERTY(reader::ThemeData paperData READ paperData NOTIFY changed)
    Q_PROPERTY(bool dark READ isDark NOTIFY changed)
    Q_PROPERTY(QColor backColor READ backColor NOTIFY changed)
    // The themes as lists show them, with `id`, `name`, `pinned`, `preset`, `chosen`, and how a tile looks: `color`,
    // `backgroundColor`, `picture` (a file) and `font`, each perhaps empty. The basic reader's are pairs of colours.
    Q_PROPERTY(QVariantList tiles READ tiles NOTIFY listChanged)
    // The open book has a theme of its own.
    Q_PROPERTY(bool exclusive READ isExclusive NOTIFY listChanged)

public:
    Read3rdTheme(const Logic& screen, const BookPtr& book);
    // What it waits for ends with the screen.
    bool hasEnded() const { return m_screen.hasEnded(); }

    // Goes on with the themes that were read for the page before.
    void goOnFrom(const Read3rdTheme& former);
    // Reads the files, and applies what is in force.
    PageTask<> loadThemes();
    // Those that are known may be in use, and stay.
    PageTask<> takeImported();
    // The program's themes first, then the user's.
    const QList<ReaderThemePtr>& themes() const { return m_themes; }
    // The theme that the pages are drawn with; one without an id until the first was applied.
    const ReaderThemePtr& current() const { return m_theme; }
    bool isReady() const { return m_isReady; }
    bool isDark() const { return m_isDark; }
    const PageStyle& pageStyle() const { return m_style; }
    const ThemeData& data() const { return m_data; }
    ThemeData paperData() const;
    QColor textColor() const;
    // The back of a turning page.
    QColor backColor() const { return m_backColor; }
    // The page's colour when the text names none.
    QColor colorOf(const QString& css) const;
    // What a theme's pages lie on, by day or by night: a colour, and a picture's file, perhaps none.
    QColor groundColor(const ReaderTheme& theme) const;
    QString groundPicture(const ReaderTheme& theme, const QString& section = QStringLiteral("global")) const;

    // The theme that belongs to the open book. Another one is drawn while it is being edited, until the menu, the layout panel or
    // no panel is shown. Then it is the book's, if it was made or changed there.
    ReaderThemePtr currTheme() const;
    void setTheme(bool debounce = false);
    void changeTheme(ReaderThemePtr theme);
    Q_INVOKABLE void changeTheme(const QString& id);
    void changeThemeMode(ThemeMode mode);
    // The open book keeps the theme for itself, or gives it up.
    Q_INVOKABLE void setExclusiveTheme();
    bool isExclusive() const;
    QVariantList tiles() const;

    void editTheme(ReaderThemePtr theme);
    Q_INVOKABLE void editTheme(const QString& id) { withTheme(id, &Read3rdTheme::editTheme); }
    // The menu, the layout panel or no panel is shown.
    void endEditing();
    // A copy is edited at once.
    void copyTheme(ReaderThemePtr theme);
    Q_INVOKABLE void addTheme() { copyTheme(m_theme); }
    void removeTheme(ReaderThemePtr theme);
    // This one asks first.
    Q_INVOKABLE void removeTheme(const QString& id);
    // Gives a preset its own look back.
    void resetTheme(ReaderThemePtr theme);
    void togglePinTheme(ReaderThemePtr theme);
    Q_INVOKABLE void togglePinTheme(const QString& id) { withTheme(id, &Read3rdTheme::togglePinTheme); }
    // Saves it, with its fonts and pictures, to a file that the user names.
    static Task<> shareTheme(ReaderThemePtr theme);
    // Offers the reader with themes, once a month.
    PageTask<> checkReader3rd();

    // After each change of a theme: shows it at once, and writes it when the changes rest.
    void saveTheme(ReaderThemePtr theme);
    // At the end: writes at once what waits to be written.
    void saveAll();
    // Whether the pages have yet to be laid out anew. Until then they show their text as it will be set.
    bool isRepaginateDue() const { return m_repaginateDue; }
    // Whether the pages have to be laid out anew when the panels are closed.
    bool takeRepaginateDue() { return std::exchange(m_repaginateDue, false); }

signals:
    void changed();
    void listChanged();
    // The pages get another look, and then have to be laid out for it.
    void aboutToApply();
    void applied();
    // The user wants to edit the theme that is drawn from now on.
    void editing();

private:
    // What panels grow from.
    struct Seed {
        std::optional<Color> color;
        QString font;

        bool operator==(const Seed&) const = default;
    };

    PageTask<> askAndRemove(ReaderThemePtr theme);
    PageTask<> apply();
    static Task<> loadFonts(ReaderThemePtr theme);
    static Seed seed(const ReaderTheme& theme);
    // Making new colours takes longer than a frame.
    static Task<> prepare(Color color);
    // The pages' look, and that of panels.
    void restyle();
    void updateAbilityAndGlobal();
    PageTask<> recolor();
    void choose(const ReaderThemePtr& theme);
    // What was drawn before comes back.
    void dropEdited();
    QVariantList basicTiles() const;
    void withTheme(const QString& id, void (Read3rdTheme::*use)(ReaderThemePtr));

    const Logic& m_screen;
    const BookPtr& m_book;
    QList<ReaderThemePtr> m_themes;
    ReaderThemePtr m_theme;
    // Null while the book's own theme is drawn.
    ReaderThemePtr m_edited;
    // What was made or changed last, unless that is the book's own theme.
    ReaderThemePtr m_changed;
    PageStyle m_style;
    ThemeData m_data;
    QColor m_backColor;
    bool m_isReady = false;
    bool m_isDark = false;
    bool m_repaginateDue = false;
    Reload m_applying {this, &Read3rdTheme::apply, QStringLiteral("applying a theme"), std::chrono::milliseconds(100)};
    QTimer m_rest;
};

}
