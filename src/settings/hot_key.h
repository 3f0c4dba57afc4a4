// A key combination that the program listens to.
#pragma once

#include "settings/stored.h"

#include <QList>

namespace reader {

enum class HotKeyModifier { alt, capsLock, control, fn, meta, shift };
// Everywhere, or only while the program has the focus.
enum class HotKeyScope { system, inapp };

struct HotKey {
    QString identifier;
    // The key by what it writes (Unicode, in lower case), or by its place on the keyboard (USB HID usage).
    std::optional<qint64> keyId;
    std::optional<qint64> usageCode;
    QList<HotKeyModifier> modifiers;
    HotKeyScope scope = HotKeyScope::system;

    // Whether nobody presses it while writing: it has Ctrl, Alt or Super, or is an F-key with Shift.
    bool isShortcut() const;

    // None for what is no hot key.
    static std::optional<HotKey> fromJson(const Json& json);
    Json toJson() const;

    bool operator==(const HotKey&) const = default;
};

// As JSON text.
template <> struct Stored<HotKey> {
    static std::optional<HotKey> read(const Json& json);
    static Json write(const HotKey& hotKey);
};

}
