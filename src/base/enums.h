// Enumerations that events and preferences carry through the whole program.
#pragma once

namespace reader {

enum class AppLifecycleState { detached, resumed, inactive, hidden, paused };

enum class ThemeMode { system, light, dark };

// How a colour scheme grows from its seed. Stored by position in older preferences: keep the order.
enum class PksAlgorithm {
    system,
    tonalSpot,
    fidelity,
    monochrome,
    neutral,
    vibrant,
    expressive,
    content,
    rainbow,
    fruitSalad,
    material,
    material3Legacy,
    soft,
    vivid,
    vividSurfaces,
    vividBackground,
    highContrast,
    ultraContrast,
    jolly,
    oneHue,
    candyPop,
    chroma,
};

// How the reader turns its pages, in the order in which the modes are offered and stored.
enum class FlipMode { simulation, erase, cover, pan, scroll, fade, direct };

// The kinds of file that can be imported.
enum class ImportType {
    book,
    source,
    rule,
    txtTocRule,
    rssSource,
    font,
    image,
    music,
    tts,
    role,
    onnx,
    theme,
    bookList,
    zip,
    other
};

// The three lists of saved sites.
enum class SiteType { favorite, history, engine };

}
