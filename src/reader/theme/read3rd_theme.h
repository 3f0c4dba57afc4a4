// The themes of the reading screen: which there are, which one is in force, and what follows from it.
#pragma once

#include "base/enums.h"
#include "base/reload.h"
#include "reader/pages/page_style.h"
#include "reader/reader_part.h"
#include "ui/theme/theme_data.h"

#include <QHash>
#include <QTimer>

#include <memory>

namespace reader {

class Read3rdTheme : public ReaderPart {
    Q_OBJECT
    // Of the bars and panels: grown from the page's colour.
    Q_PROPERTY(reader::ThemeData data READ data NOTIFY changed)
    Q_PROPERTY(bool dark READ isDark NOTIFY changed)
    Q_PROPERTY(QColor textColor READ textColor NOTIFY changed)
    Q_PROPERTY(QColor backColor READ backColor NOTIFY changed)

public:
    explicit Read3rdTheme(Reader3rdLogic& reader);

    // Reads the files, and applies what is in force.
    PageTask<> loadThemes();
    // Those of the program first, then the user's.
    const QList<ReaderThemePtr>& themes() const { return m_themes; }
    // The one that the pages are drawn with; one without an id until the first was applied.
    const ReaderThemePtr& current() const { return m_theme; }
    bool isReady() const { return m_isReady; }
    bool isDark() const { return m_isDark; }
    const PageStyle& pageStyle() const { return m_style; }
    const ThemeData& data() const { return m_data; }
    QColor textColor() const;
    // Of a turning page.
    QColor backColor() const { return m_backColor; }
    // The page's colour when the text names none.
    QColor colorOf(const QString& css) const;

    // The theme that belongs to the open book.
    ReaderThemePtr currTheme() const;
    void setTheme(bool debounce = false);
    void changeTheme(const ReaderThemePtr& theme);
    void changeThemeMode(ThemeMode mode);
    // The open book keeps the theme for itself, or gives it up.
    void setExclusiveTheme();

    // Writes the theme a second after the last change.
    void saveTheme(const ReaderThemePtr& theme);
    // Writes at once what waits to be written.
    void saveAll();
    // Whether the pages have to be laid out anew when the panels are closed.
    bool takeRepaginateDue() { return std::exchange(m_repaginateDue, false); }

signals:
    void changed();
    void listChanged();

private:
    PageTask<> apply();
    static Task<> loadFonts(ReaderThemePtr theme);
    void updateAbilityAndGlobal();
    static void write(const ReaderThemePtr& theme);

    QList<ReaderThemePtr> m_themes;
    ReaderThemePtr m_theme;
    PageStyle m_style;
    ThemeData m_data;
    QColor m_backColor;
    bool m_isReady = false;
    bool m_isDark = false;
    bool m_repaginateDue = false;
    Reload m_applying {this, &Read3rdTheme::apply, QStringLiteral("applying a theme"), std::chrono::milliseconds(100)};
    struct Saving {
        ReaderThemePtr theme;
        std::shared_ptr<QTimer> timer;
    };
    QHash<QString, Saving> m_saving;
};

}
