// Preferences of the colours and pictures behind a book's text.
#pragma once

#include "base/get_ext.h"
#include "settings/prefs.h"

namespace reader {

// Text and page colour. Pairs are equal when their colours are, to eight bits a channel.
struct ColorPair {
    Color foreground;
    Color background;

    static ColorPair value(quint32 foreground, quint32 background)
    {
        return {Color::fromArgb(foreground), Color::fromArgb(background)};
    }
    static const QList<ColorPair>& lights();
    static const QList<ColorPair>& darks();

    bool operator==(const ColorPair& other) const;
};

struct ColorPairTuple {
    ColorPair light;
    ColorPair dark;

    // The presets.
    static const QList<ColorPairTuple>& values();

    bool operator==(const ColorPairTuple&) const = default;
};

size_t qHash(const ColorPair& pair, size_t seed = 0);
size_t qHash(const ColorPairTuple& tuple, size_t seed = 0);

// Which backdrops a page of pictures edits: the application's or the reader's.
enum class BackDropType { global, read };

// A page's colour. Chosen, it takes the picture away that would hide it.
class PageColor : public Pref<Color> {
public:
    PageColor(const char* key, quint32 fallback, const Pref<QString>& picture)
        : Pref(key, Color::fromArgb(fallback), Pkr::pages)
        , m_picture(picture)
    {
    }
    Deferred<> set(const Color& color) const override
    {
        m_picture.set({});
        return Pref::set(color);
    }

private:
    const Pref<QString>& m_picture;
};

namespace PrefsReadTheme {

// Behind a chapter's first page, and behind the others; empty for none.
inline const Pref<QString> lightChapterImage {"lightFirstBackdrop", QString(), Pkr::pages};
inline const Pref<QString> darkChapterImage {"darkFirstBackdrop", QString(), Pkr::pages};
inline const Pref<QString> lightBackgroundImage {"lightContentBackdrop", QString(), Pkr::pages};
inline const Pref<QString> darkBackgroundImage {"darkContentBackdrop", QString(), Pkr::pages};

inline const Pref<Color> lightForegroundColor {"lightForegroundColor", Color::fromArgb(0xFF2C2C2C), Pkr::pages};
inline const PageColor lightBackgroundColor {"lightBackgroundColor", 0xFFC2C2C2, lightBackgroundImage};
inline const Pref<Color> darkForegroundColor {"darkForegroundColor", Color::fromArgb(0xFFC2C2C2), Pkr::pages};
inline const PageColor darkBackgroundColor {"darkBackgroundColor", 0xFF565454, darkBackgroundImage};

inline const CombinedPref<ColorPair> lightColorPair {[] { return ColorPair {lightForegroundColor(), lightBackgroundColor()}; },
    [](const ColorPair& pair) {
        lightForegroundColor.set(pair.foreground);
        lightBackgroundColor.set(pair.background);
    }};
inline const CombinedPref<ColorPair> darkColorPair {[] { return ColorPair {darkForegroundColor(), darkBackgroundColor()}; },
    [](const ColorPair& pair) {
        darkForegroundColor.set(pair.foreground);
        darkBackgroundColor.set(pair.background);
    }};
inline const CombinedPref<ColorPairTuple> readColorTuple {[] { return ColorPairTuple {lightColorPair(), darkColorPair()}; },
    [](const ColorPairTuple& tuple) {
        lightForegroundColor.set(tuple.light.foreground);
        darkForegroundColor.set(tuple.dark.foreground);
        // The colour in sight is the one that was chosen: by day the night's picture stays, by night the day's.
        if (GetExt::isDarkMode()) {
            lightBackgroundColor.Pref::set(tuple.light.background);
            darkBackgroundColor.set(tuple.dark.background);
        } else {
            lightBackgroundColor.set(tuple.light.background);
            darkBackgroundColor.Pref::set(tuple.dark.background);
        }
    }};

}

}
