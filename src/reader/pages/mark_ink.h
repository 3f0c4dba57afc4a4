// The colour of words that are marked with their own colour: what stands out against the page stands out less against a mark.
#pragma once

#include <QColor>

#include <algorithm>
#include <cmath>

namespace reader {

inline double luminanceOf(const QColor& color)
{
    const auto linear = [](double part) { return part <= 0.04045 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4); };
    return 0.2126 * linear(color.redF()) + 0.7152 * linear(color.greenF()) + 0.0722 * linear(color.blueF());
}

inline double contrastOf(const QColor& a, const QColor& b)
{
    const auto [dark, light] = std::minmax({luminanceOf(a), luminanceOf(b)});
    return (light + 0.05) / (dark + 0.05);
}

// The text's own colour where it can be read on the mark, otherwise black or white.
inline QColor inkOnMark(const QColor& text, const QColor& ground, float opacity)
{
    const auto mixed = [=](float above, float below) { return above * opacity + below * (1 - opacity); };
    const QColor mark = QColor::fromRgbF(
        mixed(text.redF(), ground.redF()), mixed(text.greenF(), ground.greenF()), mixed(text.blueF(), ground.blueF()));
    if (contrastOf(text, mark) >= 4.5)
        return text;
    return contrastOf(Qt::black, mark) > contrastOf(Qt::white, mark) ? Qt::black : Qt::white;
}

}
