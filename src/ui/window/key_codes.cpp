#include "ui/window/key_codes.h"

#include <algorithm>
#include <iterator>

namespace reader {

namespace {
constexpr qint64 firstUsage = 0x70004;
constexpr quint32 offset = 8;
// From the key A on, in the order of the USB table: letters, digits, the keys around them, F1 to F12, the middle block, the
// number pad, and what lies on few keyboards.
constexpr quint8 keys[] = {
    30, 48, 46, 32, 18, 33, 34, 35, 23, 36, 37, 38, 50, 49, 24, 25, 16, 19, 31, 20, 22, 47, 17, 45, 21, 44, // a to z
    2, 3, 4, 5, 6, 7, 8, 9, 10, 11, // 1 to 0
    28, 1, 14, 15, 57, 12, 13, 26, 27, 43, 43, 39, 40, 41, 51, 52, 53, 58, // Enter, Escape, … Caps Lock
    59, 60, 61, 62, 63, 64, 65, 66, 67, 68, 87, 88, // F1 to F12
    99, 70, 119, 110, 102, 104, 111, 107, 109, 106, 105, 108, 103, // Print, … Up
    69, 98, 55, 74, 78, 96, 79, 80, 81, 75, 76, 77, 71, 72, 73, 82, 83, // Num Lock, / * - + Enter, 1 to 9, 0, the point
    86, 127, 116, 117, // beside the left Shift, Menu, Power, = on the number pad
    183, 184, 185, 186, 187, 188, 189, 190, 191, 192, 193, 194, // F13 to F24
};
constexpr qint64 firstModifier = 0x700e0;
// Control, Shift, Alt and Super, on the left and on the right.
constexpr quint8 modifiers[] = {29, 42, 56, 125, 97, 54, 100, 126};

// What stands on the keys after the letters and digits, and on the modifiers.
const char* const caps[] = {"Enter", "Esc", "Backspace", "Tab", "Space", "-", "=", "[", "]", "\\", "\\", ";", "'", "`", ",", ".",
    "/", "Caps Lock", "F1", "F2", "F3", "F4", "F5", "F6", "F7", "F8", "F9", "F10", "F11", "F12", "Print", "Scroll Lock", "Pause",
    "Insert", "Home", "Page Up", "Delete", "End", "Page Down", "→", "←", "↓", "↑", "Num Lock", "Num /", "Num *", "Num -", "Num +",
    "Num Enter", "Num 1", "Num 2", "Num 3", "Num 4", "Num 5", "Num 6", "Num 7", "Num 8", "Num 9", "Num 0", "Num .", "<", "Menu",
    "Power", "Num =", "F13", "F14", "F15", "F16", "F17", "F18", "F19", "F20", "F21", "F22", "F23", "F24"};
const char* const modifierCaps[] = {"Ctrl", "Shift", "Alt", "Super"};
}

quint32 KeyCodes::scanCodeOfUsage(qint64 usage)
{
    if (usage >= firstModifier && usage < firstModifier + qint64(std::size(modifiers)))
        return modifiers[usage - firstModifier] + offset;
    const qint64 place = usage - firstUsage;
    return place >= 0 && place < qint64(std::size(keys)) ? keys[place] + offset : 0;
}

qint64 KeyCodes::usageOfScanCode(quint32 scanCode)
{
    const auto* modifier = std::find(std::begin(modifiers), std::end(modifiers), scanCode - offset);
    if (modifier != std::end(modifiers))
        return firstModifier + (modifier - std::begin(modifiers));
    const auto* key = std::find(std::begin(keys), std::end(keys), scanCode - offset);
    return key == std::end(keys) ? 0 : firstUsage + (key - std::begin(keys));
}

QString KeyCodes::capOfUsage(qint64 usage)
{
    if (usage >= firstModifier && usage < firstModifier + qint64(std::size(modifiers)))
        return QString::fromUtf8(modifierCaps[(usage - firstModifier) % qint64(std::size(modifierCaps))]);
    constexpr qint64 letters = 26;
    constexpr qint64 digits = 10;
    const qint64 place = usage - firstUsage;
    if (place < 0 || place >= qint64(std::size(keys)))
        return {};
    if (place < letters)
        return QChar(char16_t(u'A' + place));
    if (place < letters + digits)
        return QString::number((place - letters + 1) % digits);
    return QString::fromUtf8(caps[place - letters - digits]);
}

}
