/*
 * Builds the places in pairs under one title, the light one before the dark. The page's argument
 * picks the set: two places for the program, four for the reader.
 */
#include "screens/settings/reader_image_logic.h"

#include "settings/prefs_read_theme.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"

namespace reader {

QVariantList ReaderImageLogic::places() const
{
    QVariantList places;
    const auto add = [&](const char* title, const Pref<QString>& light, const Pref<QString>& dark) {
        // Comparing the addresses tells which of the two is at hand, so the second entry gets dark
        // = true.
        for (const Pref<QString>* pref : {&light, &dark})
            places.append(QVariantMap {{"title", Trans::tr(title)}, {"dark", pref == &dark}, {"pref", pref->key()}});
    };
    // A page opened without an argument falls to the reader's places.
    if (argument<BackDropType>() == BackDropType::global) {
        add("pref_personalise_backdrop_global", PrefsSystem::lightGlobalBackdrop, PrefsSystem::darkGlobalBackdrop);
    } else {
        add("pref_personalise_backdrop_content", PrefsReadTheme::lightBackgroundImage, PrefsReadTheme::darkBackgroundImage);
        add("pref_personalise_backdrop_first", PrefsReadTheme::lightChapterImage, PrefsReadTheme::darkChapterImage);
    }
    return places;
}

}
