// The look of a page's text, worked out once from a theme. Plain values: layouts take a copy along to other threads.
#pragma once

#include "books/reader_line.h"
#include "reader/pages/punctuation.h"
#include "reader/theme/reader_theme.h"

#include <QColor>
#include <QFont>
#include <QMarginsF>
#include <QSizeF>

#include <array>

namespace reader {

enum class TextAlign { left, right, center, justify, start, end };
enum class TextLine { none, underline, overline, lineThrough };
enum class TextLineStyle { solid, double_, dotted, dashed, wavy };

struct TextStyle {
    std::optional<QColor> color;
    double fontSize = 16;
    // 100 to 900.
    std::optional<int> weight;
    double letterSpacing = 0;
    // Of a line, as a multiple of the font's size.
    double height = 1;
    TextLine decoration = TextLine::none;
    TextLineStyle decorationStyle = TextLineStyle::solid;
    std::optional<QColor> decorationColor;
    std::optional<double> decorationThickness;
    // The font as the theme names it, and as the font system does.
    QString fontFamily;
    QString family;

    bool operator==(const TextStyle&) const = default;
    double lineHeight() const { return fontSize * height; }
    QFont font() const;
};

struct ScopeStyle {
    TextStyle text;
    TextAlign align = TextAlign::justify;
    double indent = 0;
    double marginTop = 0;
    double marginBottom = 0;
    Punctuation punctuation;

    bool operator==(const ScopeStyle&) const = default;
};

struct PageStyle {
    // No theme was applied yet.
    bool isEmpty = true;
    // In the order of TextScope.
    std::array<ScopeStyle, 3> scopes;
    // Quoted speech takes only these two from its section.
    QColor talkColor;
    QString talkFamily;
    double columnSpacing = 16;
    // Around the text and the status bars, as the theme names it.
    QMarginsF padding;

    bool operator==(const PageStyle&) const = default;
    const ScopeStyle& of(TextScope scope) const { return scopes[std::size_t(scope)]; }
    int columns(const QSizeF& content) const;
    QSizeF columnSize(const QSizeF& content) const;
    // From this width on a page has two columns.
    double widestColumn() const { return m_autoColumn ? m_autoColumnWidth : std::numeric_limits<double>::infinity(); }
    QMarginsF paddingIn(const QSizeF& page) const;

    // On the interface thread: it asks for the fonts.
    static PageStyle from(const ReaderTheme& theme, bool dark);

private:
    bool m_autoColumn = false;
    double m_autoColumnWidth = 1200;
    int m_columns = 1;
};

namespace ReaderThemeExt {

TextStyle getTextStyle(const ReaderTheme& theme, const QString& section, bool dark);
TextAlign getTextAlign(const ReaderTheme& theme, const QString& section);
// The width of so many characters of the section.
double getLeadingWidth(const ReaderTheme& theme, const QString& section, double characters);

}

}
