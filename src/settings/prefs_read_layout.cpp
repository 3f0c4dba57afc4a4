/*
 * Applies typography presets by setting the preferences of the basic reading theme one after
 * another. Each set() is a write of its own, and what a preset doesn't name, such as textIndent,
 * stays as the user left it.
 */
#include "settings/prefs_read_layout.h"

namespace reader {

namespace {

// The presets fill these fields by position, so a change of order here changes what their numbers
// mean.
struct Typography {
    qint64 fontSize, letterSpacing, lineSpacing, titleSpacing, paragraphSpacing, columnSpacing, margin;
};

void apply(const Typography& typography)
{
    using namespace PrefsReadLayoutOld;
    fontSize.set(typography.fontSize);
    letterSpacing.set(typography.letterSpacing);
    lineSpacing.set(typography.lineSpacing);
    titleSpacing.set(typography.titleSpacing);
    paragraphSpacing.set(typography.paragraphSpacing);
    columnSpacing.set(typography.columnSpacing);
    marginLeft.set(typography.margin);
    marginTop.set(typography.margin);
    marginRight.set(typography.margin);
    marginBottom.set(typography.margin);
}

}

void PrefsReadLayoutOld::layoutUltra() { apply({28, 1, 28, 50, 40, 50, 40}); }

void PrefsReadLayoutOld::layoutPlus() { apply({24, 1, 20, 40, 30, 40, 24}); }

// The same numbers as the fallbacks of these preferences in the header.
void PrefsReadLayoutOld::layoutRegular() { apply({18, 0, 12, 30, 18, 30, 16}); }

void PrefsReadLayoutOld::layoutCompact() { apply({18, 0, 6, 12, 12, 20, 12}); }

}
