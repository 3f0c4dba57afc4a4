// What the library's screens and assorted features remember between runs.
#pragma once

#include "settings/prefs.h"
#include "settings/prefs_read_control.h"

namespace reader {

// The shelf's sort orders.
enum class Collation { readFirst, updateFirst, name };

// By position, -1 for none.
template <> struct Stored<std::optional<Collation>> {
    static std::optional<std::optional<Collation>> read(const Json& json) { return enumFromPosition<Collation>(json); }
    static Json write(const std::optional<Collation>& collation) { return Json(collation ? qint64(*collation) : -1); }
};

extern template class Pref<std::optional<bool>>;
extern template class Pref<std::optional<qint64>>;
extern template class Pref<std::optional<Collation>>;

// A list of texts without repetitions.
struct TextSetPref : Pref<QStringList> {
    explicit TextSetPref(const char* key) : Pref(key, {}) { }
    QStringList operator()() const override;
    Deferred<> set(const QStringList& texts) const override;
};

namespace PrefsOther {

// The id of the default group, -1 for none.
inline const Pref<qint64> shelfGroup {"shelfGroup", -1};
// The group last shown becomes the default one.
inline const Pref<bool> defaultLastGroup {"defaultLastGroup", false};
// Books added to the shelf go into the default group.
inline const Pref<std::optional<bool>> addToGroup {"addToGroup", std::nullopt};
inline const Pref<bool> shelfGrid {"shelfGrid", false};
// Another version may have stored any number.
inline const Pref<qint64> shelfGridCount {"shelfGridCount", 3, {3, 8, ClampOn::writing}};
inline const Pref<bool> searchGrid {"searchGrid", true};
inline const Pref<bool> onlySearchShelf {"onlySearchShelf", false};
inline const Pref<bool> bookHideSource {"bookHideSource", false};
inline const Pref<std::optional<Collation>> collation {"collation", std::nullopt};

// Where books are searched.
inline const TextSetPref selectedSources {"selectedSources"};
inline const TextSetPref selectedSourceGroups {"selectedSourceGroups"};
inline const Pref<QString> discovery {"discovery", QString()};
inline const Pref<QString> discoveryChild {"discoveryChild", QString()};

// The pages of the home screen, and whether they are reached by a drawer instead of a tab bar.
inline const Pref<bool> feed {"feed", true};
struct DiscoverPref : Pref<bool> {
    DiscoverPref() : Pref("discover", true) { }
    // An older version stored the same value under another name.
    bool operator()() const override;
    bool follows(const QString& key) const override;
};
inline const DiscoverPref discover;
inline const Pref<bool> drawer {"drawer", false};

// Whether a start reopens the book last read or read aloud, and the URLs of these books. The first is emptied when
// the reader closes.
inline const Pref<bool> bootReadLast {"bootReadLast", false};
inline const Pref<bool> bootListenLast {"bootListenLast", false};
inline const Pref<QString> lastRead {"lastRead", QString()};
inline const Pref<QString> lastListen {"lastListen", QString()};

// The rule for the headings of plain text that names none; -1 for none.
inline const Pref<qint64> txtRuleId {"txtRuleId", -1};
// Empty: the built-in one.
inline const Pref<QString> defaultCover {"defaultCover", QString()};
// The id of the web search engine.
inline const Pref<QString> defaultEngine {"defaultEngine", QString()};
inline const Pref<bool> interception {"interception", false};

// Milliseconds since 1970. A backup is this computer's, whichever library comes here.
inline const Pref<std::optional<qint64>> lastBackup {"lastBackup", std::nullopt, Prefs::trustedBox};
inline const Pref<qint64> lastSync {"lastSync", 0};
inline const Pref<qint64> lastAdClick {"lastAdClick", 0};
// The page to which the program's own advert leads.
inline const Pref<QString> advertPage {"advertPage", QStringLiteral("https://example.com/"), Prefs::trustedBox};
inline const ShownPref sponsorDialogShown {"sponsorDialogShown"};

// Speech models on trial: noted before they load and taken out after, so that one that ends the program is known at
// the next start. Wait for what set() returns before loading.
inline const TextSetPref mayCrashOnnx {"mayCrashOnnx"};

}

}
