// How the pages of a book look: a JSON object as its file holds it, with whatever else that file says.
//
// Sections ("global", "title", "content", …, and their dark twins "darkGlobal", …) hold attributes by their keys. The screen,
// the list of themes and the theme's editor share one object.
#pragma once

#include "base/json.h"

#include <memory>

namespace reader {

class ReaderTheme;
using ReaderThemePtr = std::shared_ptr<ReaderTheme>;

// No text is drawn larger.
constexpr double kLargestFont = 400;

class ReaderTheme {
public:
    explicit ReaderTheme(Json map = Json::object()) : map(std::move(map)) { }

    Json map;

    QString text(const char* key) const { return textOf(at(map, key)).value_or(QString()); }
    QString id() const { return text("id"); }
    // True until a theme was applied.
    bool isEmpty() const { return id() == u"empty"; }
    // As the user reads it: presets are named in the program's language.
    QString displayName() const;
    bool isPinned() const { return at(map, "pin") == Json(true); }

    // Null when it is absent.
    const Json& attribute(const QString& section, const char* key) const;
    void setAttribute(const QString& section, const QString& key, Json value);
    // Values of another kind count as absent: a book must open whatever its theme's file holds.
    std::optional<double> number(const QString& section, const char* key) const;
    double number(const QString& section, const char* key, double fallback) const
    {
        return number(section, key).value_or(fallback);
    }
    // Empty when it is absent.
    QString text(const QString& section, const char* key) const;
};

namespace ReaderThemeExt {

// In the order of the files.
const QStringList& sections();
// "content" gives "darkContent".
QString darkSection(const QString& section);

// Fills in what is absent. Throws for sections that are no objects.
void establish(ReaderTheme& theme);
// Moves what older versions wrote to where it is read now.
void compatibleWithOld(ReaderTheme& theme);

ReaderThemePtr factory(const QString& id, const QString& name);
// "default", "white", "eye" and "night".
const QStringList& presets();
ReaderThemePtr preset(const QString& id);
// The theme that the preferences of the basic reader make.
ReaderThemePtr basic();

ReaderThemePtr copy(const ReaderTheme& theme);
// Gives a preset its own look back; leaves others alone.
void reset(ReaderTheme& theme);

// All text larger or smaller by one.
void plusFont(ReaderTheme& theme);
void minusFont(ReaderTheme& theme);
// "compact", "wide", "ultra", and "regular" for everything else.
void changeSpacing(ReaderTheme& theme, const QString& preset);

}

}
