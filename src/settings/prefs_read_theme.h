// Preferences of the colours and pictures behind a book's text.
#pragma once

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

namespace PrefsReadTheme {

inline const Pref<Color> lightForegroundColor {"lightForegroundColor", Color::fromArgb(0xFF2C2C2C), Pkr::pages};
inline const Pref<Color> lightBackgroundColor {"lightBackgroundColor", Color::fromArgb(0xFFC2C2C2), Pkr::pages};
inline const Pref<Color> darkForegroundColor {"darkForegroundColor", Color::fromArgb(0xFFC2C2C2), Pkr::pages};
inline const Pref<Color> darkBackgroundColor {"darkBackgroundColor", Color::fromArgb(0xFF565454), Pkr::pages};

// Behind a chapter's first page, and behind the others; empty for none.
inline const Pref<QString> lightChapterImage {"lightFirstBackdrop", QString(), Pkr::pages};
inline const Pref<QString> darkChapterImage {"darkFirstBackdrop", QString(), Pkr::pages};
inline const Pref<QString> lightBackgroundImage {"lightContentBackdrop", QString(), Pkr::pages};
inline const Pref<QString> darkBackgroundImage {"darkContentBackdrop", QString(), Pkr::pages};

// A page's colour, once chosen, takes the pictures over it away.
inline void showLightColor()
{
    lightChapterImage.set({});
    lightBackgroundImage.set({});
}
inline void showDarkColor()
{
    darkChapterImage.set({});
    darkBackgroundImage.set({});
}

inline const CombinedPref<ColorPair> lightColorPair {[] { return ColorPair {lightForegroundColor(), lightBackgroundColor()}; },
    [](const ColorPair& pair) {
        lightForegroundColor.set(pair.foreground);
        lightBackgroundColor.set(pair.background);
        showLightColor();
    }};
inline const CombinedPref<ColorPair> darkColorPair {[] { return ColorPair {darkForegroundColor(), darkBackgroundColor()}; },
    [](const ColorPair& pair) {
        darkForegroundColor.set(pair.foreground);
        darkBackgroundColor.set(pair.background);
        showDarkColor();
    }};
inline const CombinedPref<ColorPairTuple> readColorTuple {[] { return ColorPairTuple {lightColorPair(), darkColorPair()}; },
    [](const ColorPairTuple& tuple) {
        lightColorPair.set(tuple.light);
        darkColorPair.set(tuple.dark);
    }};

}

}
