// Preferences of how a book's pages are laid out and turned.
#pragma once

#include "base/enums.h"
#include "settings/prefs.h"

namespace reader {

extern template class Pref<FlipMode>;

namespace FlipModeExt {
// The modes offered to the user, in their order.
inline QList<FlipMode> supports() { return enumValues<FlipMode>(); }
}

namespace PrefsReadLayout {

inline const Pref<FlipMode> flip {"flip", FlipMode::simulation, Pkr::flip};
inline const Pref<bool> flipVertical {"flipVertical", false, Pkr::flip};
inline const Pref<bool> flipReverse {"flipReverse", false, Pkr::flip};
// The mode and speed step of automatic reading. Another version may have stored a step above 9.
inline const Pref<FlipMode> flipAutoMode {"flipAutoMode", FlipMode::scroll, Pkr::autoFlip};
inline const Pref<qint64> flipAutoSpeed {"flipAutoSpeed", 4, {0, 9, ClampOn::writing}, Pkr::autoFlip};
// The chapter's title in two lines.
inline const Pref<bool> splitChTitle {"splitChTitle", true, Pkr::pages};
inline const Pref<bool> highlightTalk {"highlightTalk", false, Pkr::pages};
// Hides the status lines.
inline const Pref<bool> cleanMode {"cleanMode", false, Pkr::pages};
inline const Pref<bool> cleanUseFullscreen {"cleanUseFullscreen", false, Pkr::pages};
inline const Pref<bool> systemStatusBar {"systemStatusBar", false, Pkr::pages};
// For screens with a cut-out at the top.
inline const Pref<bool> lingdongIsland {"lingdongIsland", false, Pkr::pages};
// No menu on selected text.
inline const Pref<bool> disableMenu {"disableMenu", false, Pkr::pages};
inline const Pref<bool> leftHandMode {"leftHandMode", false, Pkr::pages};
// The large buttons for users of a screen reader.
inline const Pref<bool> narrationButton {"narrationButton", true, Pkr::pages};
// The reading theme's name.
inline const Pref<QString> theme {"theme", QString()};

}

// The typography of the basic reading theme.
namespace PrefsReadLayoutOld {

// A preset font or a file of the font folder.
inline const Pref<QString> fontName {"fontName", QStringLiteral("system"), Pkr::pages};
inline const Pref<qint64> fontSize {"fontSize", 18, {6, 50}, Pkr::pages};
inline const Pref<qint64> fontWeight {"fontWeight", 3, {0, 8}, Pkr::pages};
inline const Pref<qint64> letterSpacing {"letterSpacing", 0, {0, 10}, Pkr::pages};
inline const Pref<qint64> lineSpacing {"lineSpacing", 12, {0, 100}, Pkr::pages};
inline const Pref<qint64> textIndent {"textIndent", 2, {0, 10}, Pkr::pages};
inline const Pref<qint64> titleSpacing {"titleSpacing", 30, {0, 100}, Pkr::pages};
inline const Pref<qint64> paragraphSpacing {"paragraphSpacing", 18, {0, 100}, Pkr::pages};
inline const Pref<qint64> column {"column", 0, {0, 5}, Pkr::pages};
inline const Pref<qint64> columnSpacing {"columnSpacing", 30, {0, 100}, Pkr::pages};
inline const Pref<qint64> marginLeft {"marginLeft", 16, {0, 200}, Pkr::pages};
inline const Pref<qint64> marginTop {"marginTop", 16, {0, 200}, Pkr::pages};
inline const Pref<qint64> marginRight {"marginRight", 16, {0, 200}, Pkr::pages};
inline const Pref<qint64> marginBottom {"marginBottom", 16, {0, 200}, Pkr::pages};
inline const Pref<qint64> statusTop {"statusTop", 0, {0, 200}, Pkr::pages};
inline const Pref<qint64> statusBottom {"statusBottom", 0, {0, 200}, Pkr::pages};

// Presets of size, spacing and margins, from the most generous to the densest.
void layoutUltra();
void layoutPlus();
void layoutRegular();
void layoutCompact();

}

}
